// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { strFromU8, unzipSync } from 'fflate'
import Papa from 'papaparse'
import { beforeEach, expect, test, vi } from 'vitest'
import { LogCategory } from '../../core/constants'
import { LoggerManager, LogRepo } from '../../core/logger'
import { SQLiteHelper } from '../../core/sqliteHelper'
import { ToastService } from '../../core/toastService'
import type { ShareOutcome } from '../../platform/share'
import { ErrorCodeRepo } from '../../repositories/errorCodeRepo'
import { phone, press, setUpPhone, showScreen, textOf, until } from '../../ui/testFrame'
import AboutUsScreen from './AboutUsScreen'
import ReportIssueScreen from './ReportIssueScreen'
import ShareLogScreen from './ShareLogScreen'

setUpPhone()
const HOUR = 3_600_000
const log = new LoggerManager()

const type = (testID: string, value: string) =>
  fireEvent.change(screen.getByTestId(testID), { target: { value } })

const typed = () =>
  ['IssueName', 'IssueEmail', 'IssueDescription'].map(
    id => (screen.getByTestId(id) as HTMLInputElement).value,
  )
const issue = [' Ann ', ' ann.b@site.example ', 'It stops\nat 50 %']

async function fillIn() {
  await showScreen(ReportIssueScreen)
  type('IssueName', issue[0]!)
  type('IssueEmail', issue[1]!)
  type('IssueDescription', issue[2]!)
  press('customCheckbox')
}

const toast = vi.spyOn(ToastService, 'show').mockImplementation(() => {})
beforeEach(() => void toast.mockClear())
const told = () => toast.mock.calls.map(([text]) => text)

test('a report carries the log of the last three days, and nothing older or secret', async () => {
  const now = Date.now()
  for (const hours of [96, 73, 71, 1]) {
    vi.setSystemTime(now - hours * HOUR)
    log.Info(LogCategory.ACTION, `${Date.now()} | ${hours} h ago, "token":"abc123"`)
    await phone.files.write(`reportIssueAppLog_${hours}.zip`, 'old')
  }
  vi.setSystemTime(now)
  await LogRepo.flush()
  await fillIn()
  press('IssueSubmit')
  await until(() => expect(phone.mail.letters).toHaveLength(1))

  const [letter] = phone.mail.letters
  expect(letter).toMatchObject({
    to: 'support@marvex.example',
    subject: 'Marvex App Issue Report',
    body: expect.stringContaining(
      'Name: Ann\nEmail: ann.b@site.example\n\nDescription:\nIt stops\nat 50 %\n\nApp log attached',
    ),
  })
  const archive = unzipSync(await phone.files.readBytes(letter!.attachment!))
  const [[name, content]] = Object.entries(archive) as [[string, Uint8Array]]
  expect(`${name.slice(0, -4)}.zip`).toBe(letter!.attachment)
  const rows = Papa.parse<string[]>(strFromU8(content)).data
  expect(rows[0]).toEqual(['Id', 'LogType', 'Category', 'LogText'])
  const texts = rows.map(([, , , text]) => /\| (\d+ h ago.*)"$/.exec(text!)?.[1]).filter(Boolean)
  expect(texts).toEqual(['1 h ago, "token":"[removed]"', '71 h ago, "token":"[removed]"'])
  // Of earlier reports only the youngest may still be needed.
  const zips = (await phone.files.list('')).filter(({ isFolder }) => !isFolder)
  expect(zips.map(({ path }) => path).sort()).toEqual(
    [letter!.attachment, 'reportIssueAppLog_1.zip'].sort(),
  )
  await until(() => expect(typed()).toEqual(['', '', '']))
})

test('a report without its log or its texts is not sent', async () => {
  await showScreen(ReportIssueScreen)
  expect(screen.getByTestId<HTMLButtonElement>('IssueSubmit').disabled).toBe(true)
  fireEvent.keyDown(screen.getByTestId('IssueDescription'), { key: 'Enter' })
  expect(screen.queryAllByRole('alert')).toEqual([])
  press('customCheckbox')
  press('IssueSubmit')
  const faults = () => screen.queryAllByRole('alert').map(({ textContent }) => textContent)
  expect(faults()).toEqual(['Name is required', 'Email is required', 'Description is required'])
  type('IssueName', 'Ann')
  type('IssueEmail', 'ann@site.e')
  type('IssueDescription', 'x')
  expect(faults()).toEqual([])
  press('IssueSubmit')
  expect(faults()).toEqual(['Invalid email address'])
})

test.each<[ShareOutcome, string[]]>([
  ['cancelled', []],
  ['closed', []],
  ['failed', ['Error in sharing file']],
  ['shared', ['Report issue email drafted successfully.']],
])('without a mail app the report goes to the share sheet; %s', async (outcome, texts) => {
  phone.mail.outcome = false
  phone.share.outcome = outcome
  await fillIn()
  press('IssueSubmit')
  await until(() => expect(phone.share.shared).toEqual([phone.mail.letters[0]?.attachment]))
  await until(() => expect(textOf('IssueSubmit')).toBe('Submit'))
  expect(told()).toEqual(texts)
  expect(typed()).toEqual(outcome === 'shared' ? ['', '', ''] : issue)
})

test('a browser says which file to attach, and where to send it without a mail app', async () => {
  Object.assign(phone.mail, { attachesFiles: false, outcome: false })
  await fillIn()
  press('IssueSubmit')
  await until(() => screen.getByTestId('errOkBtn'))
  expect(textOf('PopupModal')).toMatch(/saved as reportIssueAppLog_\S+\.zip\./)
  expect(phone.mail.letters).toEqual([])
  press('errOkBtn')
  await until(() => expect(textOf('PopupModal')).toContain('to support@marvex.example yourself'))
  const { body, attachment } = phone.mail.letters[0]!
  expect(body).toContain(attachment)
  press('errOkBtn')
  await until(() => expect(textOf('IssueSubmit')).toBe('Submit'))
  expect(typed()).toEqual(issue)
})

test('logs are cleared each time, and a clear that fails says so', async () => {
  await showScreen(ShareLogScreen)
  for (const text of ['first', 'second']) {
    log.Info(LogCategory.ACTION, text)
    press('share_app')
    await until(() => expect(textOf('share_app')).toBe('All Logs'))
    press('clear_app')
    press('errOkBtn')
    await until(() => expect(screen.queryByTestId('errOkBtn')).toBeNull())
    expect(await log.getAll()).toEqual([])
  }
  await ErrorCodeRepo.create(5, {}, 'Loopback')
  const failing = vi.spyOn(SQLiteHelper, 'executeQuery').mockRejectedValue(new Error('disk'))
  press('clear_device')
  press('errOkBtn')
  await until(() => expect(told()).toContain('There is some error in clear Logs.'))
  expect(screen.getByTestId('errOkBtn')).toBeTruthy()
  failing.mockRestore()
  press('errOkBtn')
  await until(() => expect(screen.queryByTestId('errOkBtn')).toBeNull())
  expect(await ErrorCodeRepo.getAll()).toEqual([])
})

test('the support is a press away, and a link without an app says so', async () => {
  await showScreen(AboutUsScreen)
  press('contact-support-btn')
  for (const row of screen.getAllByTestId('ContactPhone')) fireEvent.click(row)
  press('ContactEmail')
  expect(phone.links.opened).toEqual([
    'tel:+12025550143',
    'tel:+6500000143',
    'mailto:support@marvex.example',
  ])
  expect(screen.getByTestId('ContactFax').tagName).not.toBe('BUTTON')
  phone.links.isAppThere = false
  press('ContactEmail')
  await until(() => expect(textOf('PopupModal')).toContain('Unable to open link'))
})
