// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ToastService } from '../../core/toastService'
import { phone, press, setUpPhone, showScreen, textOf, until } from '../../ui/testFrame'
import PreProdCSVExportScreen from './PreProdCSVExportScreen'

setUpPhone()

const LIST = 'https://files.example/list.csv?token=1'
/**
 * The quoted comma would show it if the list were parsed and written anew on its way.
 */
const list = 'Serial,Passed\nM1,"yes, all"\n'

/** A cloud that answers its function and the address of the list in this way. */
function serve(answer: () => Response, content: () => Response = () => new Response(list)) {
  // Filled as requests come in, so it has to be compared after the export.
  const asked: string[] = []
  phone.http.server = ({ url }) => {
    asked.push(url)
    // Both answers are functions, since the body of a `Response` can be read only once.
    return url === LIST ? content() : answer()
  }
  return asked
}

async function exportDevices(): Promise<string[]> {
  const toasts: string[] = []
  ToastService.setToastRef(text => toasts.push(text))
  await showScreen(PreProdCSVExportScreen)
  press('ExportDevices')
  // Once nothing is busy, files and messages can be checked without further waiting.
  await until(() => expect(document.querySelector('[aria-busy=true]')).toBeNull())
  return toasts
}
const textsOf = (files: readonly File[]) => Promise.all(files.map(file => file.text()))

test('the list of all devices gets among the downloads as it came, and a copy is shared', async () => {
  const asked = serve(() => Response.json({ url: LIST }))
  phone.share.isReadLater = true
  expect(await exportDevices()).toEqual([])
  expect(asked).toEqual(['https://cloud.marvex.example/exportDevicesCsv', LIST])
  const { saved } = phone.documents
  expect(await textsOf(saved)).toEqual([list])
  // The time is that of an ISO string with colons and the dot made hyphens: 09:26:53.589Z becomes
  // 09-26-53-589Z.
  expect(saved[0]!.name).toMatch(/^csvAllConfigureData_\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.csv$/)
  expect(textOf('SavedList')).toBe(`${saved[0]!.name}File successfully saved to Downloads.`)
  // What is shared is a path, whose last part must be the name of the saved file. The default
  // makes a missing copy fail in the comparison below.
  const [copy = ''] = phone.share.shared
  expect([copy.split('/').at(-1), await phone.files.readText(copy)]).toEqual([saved[0]!.name, list])
})

test('a browser that only downloads gets one list', async () => {
  serve(() => Response.json({ url: LIST }))
  // Without a share sheet the list must not be saved a second time in place of sharing it.
  phone.share.hasSheet = false
  await exportDevices()
  expect([await textsOf(phone.documents.saved), phone.share.shared]).toEqual([[list], []])
})

// The rows fail at different steps of `fetchDeviceList`: no address, an answer that is not JSON, a
// refusal, and a list that cannot be loaded. The 403 carries a good address, so the status has to
// decide, not the body.
test.each<[string, () => Response, (() => Response)?]>([
  ['a cloud without an address', () => Response.json({})],
  ['a page in place of an answer', () => new Response('<html>')],
  ['a cloud that refuses', () => Response.json({ url: LIST }, { status: 403 })],
  [
    'a list that has gone',
    () => Response.json({ url: LIST }),
    () => new Response('gone', { status: 404 }),
  ],
])('%s is told, and no file is left', async (_, answer, content) => {
  serve(answer, content)
  // Exactly one message, whichever step failed.
  expect(await exportDevices()).toEqual(['Error, Failed to download/share CSV'])
  expect([phone.documents.saved, screen.queryByTestId('SavedList')]).toEqual([[], null])
})

test('where the phone wants another tap for it, the list waits', async () => {
  serve(() => Response.json({ url: LIST }))
  // The list is saved all the same; just the sharing waits for the second tap.
  phone.share.isTapped = false
  await exportDevices()
  expect(phone.share.shared).toEqual([])
  press('ShareDevices')
  // The second tap shares what was fetched before: there is still one saved file.
  expect([phone.documents.saved.length, phone.share.shared.length]).toEqual([1, 1])
})
