/*
 * Puts a printer in place whose prints end only when a test says so, which makes the moments
 * between two labels visible. `finishLabel` ends the newest print in `sent` and lets the queue
 * move on; the tests then compare the labels sent, the state of `printRun` and the toasts.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../../core/current'
import { ToastService } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { printRun, printSelectedLabels, stopPrinting } from './printLabels'

/** The labels at the printer, each with what ends its print. */
let sent: { label: string; end: (error?: Error) => void }[]
const toasts = vi.fn()
let phone: MemoryPlatform

beforeEach(() => {
  sent = []
  phone = useMemoryPlatform()
  phone.labelPrinter.printLabel = (_, label) =>
    new Promise((resolve, reject) => {
      // The promise stays open until `end` is called, as with a label that is still in the
      // printer.
      sent.push({ label, end: error => (error ? reject(error) : resolve()) })
    })
  toasts.mockClear()
  ToastService.setToastRef(toasts)
  const printer = { IsConnected: true, IpAdress: '10.0.0.2' }
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo: printer })
})

const labels = () => sent.map(({ label }) => label).join('')
const told = () => toasts.mock.calls.map(([text]) => text)

async function finishLabel(error?: Error): Promise<void> {
  // The first label may not have reached the printer yet when a test calls this.
  await vi.waitFor(() => expect(sent.length).toBeGreaterThan(0))
  sent.at(-1)!.end(error)
  // A timer runs after the promise callbacks that are waiting, so the next label has been sent by
  // the time the test looks.
  await new Promise(resolve => setTimeout(resolve))
}

test('labels are printed one after another, and the user sees how far it is', async () => {
  const run = printSelectedLabels(['A', 'B'])
  await finishLabel()
  expect([labels(), printRun.read()]).toEqual(['AB', { position: 2, count: 2 }])
  await finishLabel()
  await run
  expect([printRun.read(), told()]).toEqual([null, [strings.Toast.PRINTINGSUCCESSFULLY]])
})

test('a run that is stopped stays stopped when another one begins at once', async () => {
  const stopped = printSelectedLabels(['A', 'B', 'C'])
  await vi.waitFor(() => expect(labels()).toBe('A'))
  stopPrinting()
  const next = printSelectedLabels(['X', 'Y'])
  // A is still at the printer, while the progress shown already belongs to the new run.
  expect([labels(), printRun.read()]).toEqual(['A', { position: 1, count: 2 }])
  await finishLabel()
  // B was waiting for its turn and is skipped, so X comes right after A.
  expect(labels()).toBe('AX')
  await finishLabel()
  await finishLabel()
  await Promise.all([stopped, next])
  // One toast for two runs: the stopped one ends without a word.
  expect([labels(), told()]).toEqual(['AXY', [strings.Toast.PRINTINGSUCCESSFULLY]])
})

test('nothing is sent after a label that fails', async () => {
  const run = printSelectedLabels(['A', 'B', 'C'])
  await finishLabel()
  await finishLabel(new Error('no paper'))
  await run
  expect([labels(), printRun.read()]).toEqual(['AB', null])
  expect(told()).toEqual([strings.Toast.PRINTINGUNSUCCESSFULL])
})

test('without a printer, and without a way to one, the user is told so', async () => {
  // A printer that counts as connected but has no address is no printer either.
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo: { IsConnected: true, IpAdress: '' } })
  await printSelectedLabels(['A'])
  phone.labelPrinter.hasModule = false
  await printSelectedLabels(['A'])
  const texts = [strings.home_Autotest.PRINTERNOTCONNECTED, 'Label printing is not available yet.']
  expect([labels(), told()]).toEqual(['', texts])
})
