import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { ErrorCodeRepo } from '../repositories/errorCodeRepo'
import { LogCategory } from './constants'
import { LoggerManager, LogRepo } from './logger'
import { SQLiteHelper } from './sqliteHelper'

const log = new LoggerManager()

let phone: MemoryPlatform
beforeEach(() => {
  phone = useMemoryPlatform()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('rows hold their parts, quoted and joined, and come newest first', async () => {
  log.Info(LogCategory.ACTION, '1700000000000 | said "go"', undefined, 3, 'end')
  log.Error(LogCategory.CRASH, Object.create(null))
  const rows = await log.getAll()
  expect(rows.map(row => [row.LogType, row.Category, row.LogText])).toEqual([
    ['Error', 'Crash', '"[object]"'],
    ['Info', 'Action', '"1700000000000 | said "go" |  | 3 | end"'],
  ])
  expect(rows[0]).toMatchObject({ Id: expect.stringContaining(','), Field1: null, Field5: null })
  await log.clearAll()
  expect(await log.getAll()).toEqual([])
})

test('many rows cost one transaction', async () => {
  const transactions = vi.spyOn(phone.database, 'runAll')
  for (let i = 0; i < 50; i++) log.Debug(LogCategory.TEST, i)
  await LogRepo.flush()
  expect(transactions).toHaveBeenCalledOnce()
  expect(await log.getAll()).toHaveLength(50)
})

test('rows of more than three days are removed, younger ones stay', async () => {
  const now = Date.now()
  const threeDays = 259_200_000
  vi.useFakeTimers({ toFake: ['Date'] })
  for (const [age, text] of [
    [threeDays + 1, 'old'],
    [threeDays, 'just young enough'],
  ] as const) {
    vi.setSystemTime(now - age)
    log.Info(LogCategory.ACTION, text)
  }
  await LogRepo.flush()
  vi.setSystemTime(now)
  expect(await log.clearDefinedData()).toBe(true)
  expect((await log.getAll()).map(row => row.LogText)).toEqual(['"just young enough"'])
})

test('without a database the caller goes on, and only a reader hears of it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(phone.database, 'open').mockRejectedValue(new Error('disk I/O error'))
  log.Info(LogCategory.ACTION, 'lost')
  await LogRepo.flush()
  await expect(log.getAll()).rejects.toThrow('disk I/O error')
  vi.mocked(phone.database.open).mockRestore()
  expect(await log.getAll()).toEqual([])
})

test('a tester error is kept with what it means', async () => {
  const tester = { SerialNumber: 'NoXMM-1', NRFVersion: '4.4.0' }
  await ErrorCodeRepo.create(5, tester, 'Loopback')
  await ErrorCodeRepo.create(8, tester, 'Dual Ended')
  const rows = await ErrorCodeRepo.getAll()
  expect(rows).toMatchObject([
    {
      Date_Time: expect.stringMatching(/\.\d{3}$/),
      Message: 'Fail after Long Wavelength loss calculation complete',
      Device_Serial_Number: 'NoXMM-1',
      Software_Version: '4.4.0',
      Hardware_Version: null,
    },
    { Error_Code: 8, Message: 'Unknown Error', Setup_Type: 'Dual Ended' },
  ])
  expect((await ErrorCodeRepo.delete()).rowsAffected).toBe(2)
  expect((await ErrorCodeRepo.delete()).rowsAffected).toBe(0)
})

test('values that a statement lacks are stored as NULL', async () => {
  await SQLiteHelper.executeQuery('INSERT INTO ProjectRole (Project, Role) VALUES (?, ?)', [
    'Tower',
  ])
  const { rows } = await SQLiteHelper.executeReadOnlyQuery('SELECT * FROM ProjectRole')
  expect(rows).toEqual([{ Project: 'Tower', Role: null }])
})
