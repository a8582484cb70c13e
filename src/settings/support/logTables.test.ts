/*
 * Checks the files that writeLog makes of the app log and the device log. Each test fills the log
 * through its repository or manager, writes the file on a platform in memory, and reads it back
 * both as raw text and as parsed rows. The raw text matters for line ends, the rows for the
 * content of the cells.
 */
import Papa from 'papaparse'
import { beforeEach, expect, test, vi } from 'vitest'
import { LogCategory } from '../../core/constants'
import { LoggerManager, LogRepo } from '../../core/logger'
import { SQLiteHelper } from '../../core/sqliteHelper'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { ErrorCodeRepo } from '../../repositories/errorCodeRepo'
import { writeLog } from './logTables'

let phone: MemoryPlatform
// A fresh platform for each test, with details that cover a value, a missing value and a rejected
// promise.
beforeEach(() => {
  phone = useMemoryPlatform({
    device: {
      details: {
        model: () => 'Phone',
        // JSON.stringify drops undefined, so this name is absent from the details expected below.
        apiLevel: () => undefined,
        powerState: () => Promise.reject(new Error('no battery')),
      },
    },
  })
})

const read = async (path?: string) => {
  const text = await phone.files.readText(path!)
  // Empty lines are skipped here, so a line break at the end has to be checked in the text.
  return { text, rows: Papa.parse<string[]>(text, { skipEmptyLines: true }).data }
}

test('a long log is written whole, newest first, below a line about the phone', async () => {
  const log = new LoggerManager()
  // Enough rows to need several reads, which the count of queries below proves.
  for (let index = 0; index < 4500; index++) log.Info(LogCategory.ACTION, index)
  const queries = vi.spyOn(SQLiteHelper, 'executeReadOnlyQuery')
  const path = await writeLog('app')
  expect(path).toMatch(/^appLog_\d\d_\w{3,4}_\d{4}_\d\d-\d\d-\d\d\.csv$/)
  // No piece holds much of it.
  expect(queries.mock.calls.length).toBeGreaterThan(2)
  const { text, rows } = await read(path)
  const [header, details, ...lines] = rows
  expect(header).toEqual(['Id', 'LogType', 'Category', 'LogText'])
  // The details row has an empty Id, so it can't be mistaken for a logged entry with a date.
  expect(details!.slice(0, 3)).toEqual(['', 'Info', 'Action'])
  // The 13 digits are the time in milliseconds, put ahead of the title.
  const [, described] = /^\d{13} \| Shared log device details: (.*)$/.exec(details![3]!)!
  expect(JSON.parse(described!)).toEqual({
    model: 'Phone',
    powerState: 'Unavailable: no battery',
    version: expect.any(String),
  })
  // Entries were logged from 0 to 4499, so the first line must hold 4499 and the last 0, with none
  // lost or doubled where two pieces meet.
  expect(lines.map(([, , , logged]) => logged)).toEqual(
    Array.from({ length: 4500 }, (_, index) => `"${4499 - index}"`),
  )
  expect(text.endsWith('\n')).toBe(true)
})

test('only the first comma of a date goes, and no cell begins a formula', async () => {
  // The text begins with an equals sign, which a spreadsheet would run as a formula; the file must
  // have an apostrophe before it.
  LogRepo.create('1/2/2024, 9:00, by hand', 'Info', '=HYPERLINK("https://x.example")', 'Action')
  const { rows } = await read(await writeLog('app'))
  // Index 2, because the header and the line about the phone come first.
  expect(rows[2]).toEqual([
    '1/2/2024 9:00, by hand',
    'Info',
    'Action',
    `'=HYPERLINK("https://x.example")`,
  ])
})

test('what testers reported keeps its columns', async () => {
  await ErrorCodeRepo.create(5, { SerialNumber: '@A,1', NRFVersion: '4.4.0' }, 'Loopback')
  const { text, rows } = await read(await writeLog('device'))
  const [header, line] = rows
  expect(header!.join()).toBe(
    'Date_Time,Error_Code,Message,Device_Serial_Number,NRF_Version,Hardware_Version,Setup_Type',
  )
  // The date is cut off because it depends on the time of the run. The hardware version was not
  // given and must leave an empty cell, or Loopback would slip into its column.
  expect(line!.slice(1)).toEqual([
    '5',
    'Fail after Long Wavelength loss calculation complete',
    "'@A,1",
    '4.4.0',
    '',
    'Loopback',
  ])
  // Here the line break stands before each piece, not after it, so the file ends with the last
  // cell.
  expect(text.endsWith('Loopback')).toBe(true)
})

test('an empty log makes no file', async () => {
  expect([await writeLog('app'), await writeLog('device')]).toEqual([undefined, undefined])
  // Folders may exist; only files count.
  const entries = await phone.files.list('')
  expect(entries.filter(({ isFolder }) => !isFolder)).toEqual([])
})
