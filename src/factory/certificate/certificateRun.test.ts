// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FiberDeviceType } from '../../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { store } from '../../core/store'
import { ToastService } from '../../core/toastService'
import { createDemoTesters } from '../../demo/createDemoTesters'
import { setSimulatedTesters } from '../../drivers/deviceManager'
import type { DocumentStore, Foreign } from '../../platform/documentStore'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { PdfConverter } from '../../reports/pdf/writePdf'
import { forgetTester } from '../../tester/forgetTester'
import { connectCalibrated } from '../../testing/setReference/setReferenceFixture'
import { consumePendingAutoTestCompletion } from '../../testRun/whoseAnswer'
import { CertificateRun } from './certificateRun'
import { setCertificateDocuments } from './cloudDocuments'

/**
 * Used for all three calls by default, so a run keeps the texts it has, finds no reference and has
 * to ask for the cord.
 */
const noCloud = () => Promise.reject(new Error('offline'))
/**
 * One level is a number and the other a text, since both forms have to be readable.
 */
const stored = { NearMeasurement: { Loss_LongWaveLength: -21, Loss_ShortWaveLength: '-20' } }

let phone: MemoryPlatform
let fiber: ReturnType<typeof createDemoTesters>['fiber']
let run: CertificateRun
let toasts: string[]
const convert = vi.spyOn(PdfConverter, 'convert')

const stateOf = () => run.state.read().run
const isSuppressed = () =>
  store.getState().fiberDeviceWireMap.suppressCertificateSetReferenceNavigation
/**
 * Moves the fake clock and lets promises settle on the way; without an argument it does only the
 * latter.
 */
const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
/**
 * The converter is replaced by a spy, so the page is checked as the HTML that was last handed to
 * it.
 */
const html = () => convert.mock.lastCall![0].html

/** A cloud that holds these documents. */
function fillCloud({
  texts,
  devices = {},
}: {
  texts?: Foreign
  devices?: Record<string, Foreign>
}) {
  // The collection and the field are ignored here. A serial number that is not among the devices
  // gives undefined, as for a tester the cloud does not know.
  const find = vi.fn<DocumentStore['find']>(async (_, _field, serial) => devices[serial])
  setCertificateDocuments({ read: async () => texts, find, merge: noCloud })
  return find
}

// The demo testers, the store and the platform are built anew for each test. The order counts: the
// simulated testers must be in place before one of them is connected.
beforeEach(() => {
  vi.useFakeTimers()
  phone = useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ demoMode: true })
  const testers = createDemoTesters()
  fiber = testers.fiber
  setSimulatedTesters(testers)
  connectCalibrated(FiberDeviceType.MM)
  setCertificateDocuments({ read: noCloud, find: noCloud, merge: noCloud })
  convert.mockReset().mockResolvedValue({ filePath: 'Documents/A.pdf' })
  toasts = []
  ToastService.setToastRef(text => toasts.push(text))
  // A run of its own for each test, not the shared instance, so that state, draft and light start
  // empty.
  run = new CertificateRun()
})
afterEach(() => {
  fiber.clearDemoRuntimeState()
  ToastService.clearToastRef()
  vi.useRealTimers()
})

/** Up to the question for the cord. */
async function press() {
  run.press()
  // Waits until both passing states are over, wherever the run then stands. Under fake timers
  // `vi.waitFor` moves the clock itself, so this does not hang.
  await vi.waitFor(() => expect(stateOf()).not.toMatch(/checkingNetwork|gathering/))
}
const failed = 'Error in generating PDF report'

test('a tester that the cloud knows gets its certificate at once, with the latest texts', async () => {
  const find = fillCloud({
    texts: { countryOfManufacture: 'Norway' },
    devices: { M10201: { setRefData: stored } },
  })
  run.press()
  // The second press falls into `checkingNetwork`, which knows no such event. It must not start a
  // second certificate, hence the single conversion below.
  run.press()
  await vi.waitFor(() => expect(stateOf()).toBe('finished'))
  expect(convert).toHaveBeenCalledOnce()
  expect(convert.mock.lastCall![0].fileName).toBe('Calibration Certificate_M10201')
  expect(html()).toContain('-21.00')
  expect(html()).toContain('Norway')
  expect(store.getState().certificateReportConfigInfo.config.countryOfManufacture).toBe('Norway')
  // One call is enough: "M10201" is already in capitals and has no special prefix, so its
  // candidates collapse into one.
  expect(find).toHaveBeenCalledExactlyOnceWith('Devices', 'finalSerialNumber', 'M10201')
  await run.handOver('openFile')
  expect(phone.share.opened).toEqual(['Documents/A.pdf'])
})

test('a serial number is looked up in each form that the cloud may have', async () => {
  // The NUL at the end must be gone before the lookup. As no device is found, the candidates are
  // tried in turn up to the last.
  setCurrentDeviceInfo({ SerialNumber: 'nox12\0', IsConnected: true } as never)
  const find = fillCloud({})
  await press()
  expect(find.mock.calls.map(([, , serial]) => serial)).toEqual(['nox12', 'NOX12', 'NoX12'])
})

test('without a network the user is told so, and nothing else happens', async () => {
  phone.network.setOnline(false)
  const find = fillCloud({})
  await press()
  expect([stateOf(), find.mock.calls.length]).toEqual(['offline', 0])
  run.dismiss()
  expect(stateOf()).toBe('idle')
})

test('a tester that the cloud does not know measures its own light', async () => {
  await press()
  expect(stateOf()).toBe('askingForCord')
  run.confirm()
  // The tester's own report of the start must not open the screen for references.
  expect(isSuppressed()).toBe(true)
  // Gives the simulated tester time to answer the command, well within the limit of 45 seconds.
  await wait(3000)
  await vi.waitFor(() => expect(stateOf()).toBe('finished'))
  expect(isSuppressed()).toBe(false)
  expect(html()).toMatch(/850nm<\/td><td>-\d+\.\d\d<.*1300nm<\/td><td>-\d+\.\d\d</)
  expect(toasts).toEqual([])
  // No test takes it for its result or its reference.
  expect(consumePendingAutoTestCompletion('test')).toBeNull()
  expect(consumePendingAutoTestCompletion('reference')).toBeNull()
})

test('without the cord there is no certificate and no complaint', async () => {
  await press()
  run.dismiss()
  // Longer than the limit for measuring. Since `measure` did not start, there is no timer that
  // could still bring a failure.
  await wait(60_000)
  expect([stateOf(), toasts, convert.mock.calls.length]).toEqual(['idle', [], 0])
})

// The number is the moment at which the run has to end. The first row fails by the time limit
// itself, the other two by a change of tester long before it.
test.each<[string, number, () => void]>([
  ['stays silent', 45_000, () => {}],
  ['goes while it measures', 500, () => forgetTester()],
  [
    'has made way for another',
    500,
    () => {
      connectCalibrated(FiberDeviceType.SM)
      // The loss of a tester is noticed in a store subscription, so something has to be dispatched
      // after the other tester is connected.
      store.dispatch({ type: 'SET_BLECONNECT', payload: '' })
    },
  ],
])('a tester that %s ends the run with a message', async (_, milliseconds, happen) => {
  // The command is accepted but nothing is measured, which leaves the run waiting for an answer.
  vi.spyOn(fiber, 'writeSetReferneceLoopBack').mockResolvedValue(1)
  const stop = vi.spyOn(fiber, 'stopAutoTestLoopbackNotification')
  await press()
  run.confirm()
  // Stops one millisecond short, at 44,999 for the silent tester, to show that the run does not
  // give up early.
  await wait(milliseconds - 1)
  expect(stateOf()).toBe('measuring')
  happen()
  await wait(1)
  expect([stateOf(), isSuppressed(), toasts]).toEqual(['idle', false, [failed]])
  // Ending the run has to take back the listening too, and just once.
  expect(stop).toHaveBeenCalledOnce()
  // What still comes has no effect.
  await wait(60_000)
  expect(toasts).toHaveLength(1)
})

test('a tester that went before the cord was in place is not asked', async () => {
  const command = vi.spyOn(fiber, 'writeSetReferneceLoopBack')
  await press()
  // The draft already names a tester, so `measure` must notice the loss before it sends any
  // command.
  forgetTester()
  run.confirm()
  await wait()
  expect([stateOf(), toasts, command.mock.calls.length]).toEqual(['idle', [failed], 0])
})

test('a command that is refused, and a certificate that cannot be written, are told', async () => {
  vi.spyOn(fiber, 'writeSetReferneceLoopBack').mockRejectedValueOnce(new Error('refused'))
  await press()
  run.confirm()
  await wait()
  expect([stateOf(), toasts]).toEqual(['idle', [failed]])

  // With a reference in the cloud the second run skips the cord and gets as far as writing, where
  // the converter fails. The toast of the first run is still there, so two are expected.
  fillCloud({ devices: { M10201: { setRefData: stored } } })
  convert.mockRejectedValue(new Error('no room'))
  run.press()
  await vi.waitFor(() => expect(toasts).toHaveLength(2))
  expect(stateOf()).toBe('idle')
})
