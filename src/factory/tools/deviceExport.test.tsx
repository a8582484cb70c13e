// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ToastService } from '../../core/toastService'
import { phone, press, setUpPhone, showScreen, until } from '../../ui/testFrame'
import PreProdCSVExportScreen from './PreProdCSVExportScreen'

setUpPhone()

const LIST = 'https://files.example/list.csv?token=1'
const list = 'Serial,Passed\nM1,"yes, all"\n'

/** A cloud that answers its function and the address of the list in this way. */
function serve(answer: () => Response, content: () => Response = () => new Response(list)) {
  const asked: string[] = []
  phone.http.server = ({ url }) => {
    asked.push(url)
    return url === LIST ? content() : answer()
  }
  return asked
}

async function exportDevices(): Promise<string[]> {
  const toasts: string[] = []
  ToastService.setToastRef(text => toasts.push(text))
  await showScreen(PreProdCSVExportScreen)
  press('ExportDevices')
  await until(() => expect(document.querySelector('[aria-busy=true]')).toBeNull())
  return toasts
}
const findLists = async () => (await phone.files.list('')).filter(({ name }) => /csv/.test(name))

test('the list of all devices is kept as it came, and shared', async () => {
  const asked = serve(() => Response.json({ url: LIST }))
  expect(await exportDevices()).toEqual([])
  expect(asked).toEqual(['https://cloud.marvex.example/exportDevicesCsv', LIST])
  const [path = ''] = phone.share.shared
  expect(path).toMatch(/^csvAllConfigureData_\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.csv$/)
  expect(await phone.files.readText(path)).toBe(list)
})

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
  expect(await exportDevices()).toEqual(['Error, Failed to download/share CSV'])
  expect(await findLists()).toEqual([])
})

test('where the phone wants another tap for it, the list waits', async () => {
  serve(() => Response.json({ url: LIST }))
  phone.share.isTapped = false
  await exportDevices()
  expect(phone.share.shared).toEqual([])
  press('ShareReport')
  expect(phone.share.shared).toHaveLength(1)
})
