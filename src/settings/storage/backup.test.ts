import { strToU8, zipSync } from 'fflate'
import { beforeEach, expect, test, vi } from 'vitest'
import { LanguageOptions, ProfileType, UnitOptions } from '../../core/constants'
import { store } from '../../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll, watchFiles } from '../../platform/standIns/watchedFiles'
import { DamagedZipError } from '../../platform/zipReader'
import { renameInTurn } from '../../repositories/copying'
import { updateStartCable } from '../../repositories/correcting'
import { placeOfExport } from '../../repositories/exports'
import { changeJobInTurn } from '../../repositories/jobFiles'
import { LimitRepo } from '../../repositories/limitRepo'
import { recycleResults } from '../../repositories/recycling'
import { SettingRepo } from '../../repositories/settingRepo'
import { importMasterData } from '../masterData/importMasterData'
import { NoBackupError, nameBackup, restoreBackup, saveBackup } from './backup'
import { areDataNewHere, clearRestore, takeRestoredSettings } from './restoredData'

// The toast is read meanwhile.
vi.mock('../../core/pause', () => ({ pause: async () => {} }))

let phone: MemoryPlatform
const result = 'Marvex/Projects/Tower/Floor 1/TestResults/F1.json'

beforeEach(async () => {
  phone = useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  await phone.files.write(result, 'passed')
  await phone.files.makeFolder('Marvex/Projects/Tower/Floor 2')
  await SettingRepo.WriteSettingFile({ localization: LanguageOptions.ENGLISH })
})

const restore = (backup: Blob) => restoreBackup(backup, { onReplace: () => {} })

async function makeBackup(): Promise<File> {
  await saveBackup({})
  return phone.documents.saved.at(-1)!
}

test.each([
  ['2:07:09\u202fPM', '2_07_09 PM'],
  ['14.07.09', '14.07.09'],
  ['\u200f٢:٠٧:٠٩ م', '٢_٠٧_٠٩ م'],
])('a phone that writes %j gives a backup a name that every other takes', (clock, expected) => {
  const time = new Date(2025, 6, 9, 14, 7, 9)
  time.toLocaleTimeString = () => clock
  expect(nameBackup(time)).toBe(`Marvex 9-7-2025 ${expected} ${time.getTime()}.zip`)
})

test('another phone gets all that was saved, with its settings, and nothing of its own is left', async () => {
  const settings = { unitValue: UnitOptions.FEET, localization: LanguageOptions.GERMAN }
  await SettingRepo.WriteSettingFile(settings)
  await phone.files.write('Marvex/RecycleBin/Mast/projectsettings.json', 'thrown away')
  await phone.files.write('Marvex/ProjectArchive/Mill.zip', new Uint8Array(300_000).fill(7))
  await phone.files.write('Marvex/QueueLogs/1758118029000.json', 'waits for the cloud')
  const secrets = ['Marvex/ServiceAccount.json', `Marvex/${placeOfExport('Key.json', 'keys')}`]
  for (const path of secrets) await phone.files.write(path, "opens the organisation's drive")
  const backup = await makeBackup()
  for (const path of secrets) await phone.files.remove(path)
  const saved = await readAll(phone.files)
  expect(Object.keys(saved)).toContain('Marvex/fiberTesterDB.db')

  phone = useMemoryPlatform()
  await phone.files.write('Marvex/Projects/Other/new.json', 'failed')
  await restore(backup)
  expect(await readAll(phone.files, 'Marvex')).toEqual(saved)
  expect(await phone.files.list('Marvex/Projects/Tower/Floor 2')).toEqual([])
  expect(phone.lifecycle.restarts).toBe(1)

  await takeRestoredSettings()
  expect(store.getState().settingInfo).toMatchObject({
    currentSettingInfo: settings,
    localization: LanguageOptions.GERMAN,
  })
  await clearRestore()
  expect(Object.keys(await readAll(phone.files))).toEqual(Object.keys(saved))
  // A later start leaves the settings alone.
  store.dispatch({ type: 'SET_LOCALIZATION', payload: LanguageOptions.ENGLISH })
  await takeRestoredSettings()
  expect(store.getState().settingInfo.localization).toBe(LanguageOptions.ENGLISH)
})

test.each([
  ['without results', 'Marvex/Projects/Local Default/Copper Test/jobsettings.json', true],
  ['with results', 'Marvex/Projects/Local Default/Copper Test/TestResults/A-1.json', false],
])('the data that come to a phone %s are new there: %s', async (_, own, isNew) => {
  const backup = await makeBackup()
  phone = useMemoryPlatform()
  await phone.files.write(own, '{}')
  await phone.files.makeFolder('Marvex/Projects/Local Default/Riser/TestResults')
  expect(await areDataNewHere()).toBe(false)
  await restore(backup)
  expect(await areDataNewHere()).toBe(isNew)
  await clearRestore()
  expect(await areDataNewHere()).toBe(false)
})

const zipOf = (...names: string[]) =>
  zipSync(Object.fromEntries(names.map(name => [name, strToU8('x')])))

test.each<[string, Uint8Array, new () => Error]>([
  ['no zip', strToU8('a picture'), DamagedZipError],
  ['an empty file', new Uint8Array(), DamagedZipError],
  ['another zip', zipOf('holiday/1.jpg'), NoBackupError],
  ['exported projects', zipOf('Projects/Tower/projectsettings.json'), NoBackupError],
  [
    'a zip that writes outside',
    zipOf('Projects/a', 'Users.json', '../Marvex/Users.json'),
    DamagedZipError,
  ],
  ['half a backup', zipOf('Projects/a', 'Users.json').subarray(40), DamagedZipError],
])('%s changes nothing', async (_, bytes, reason) => {
  const before = await readAll(phone.files)
  const backup = new Blob([bytes as Uint8Array<ArrayBuffer>])
  await expect(restore(backup)).rejects.toThrow(reason)
  expect([await readAll(phone.files), phone.lifecycle.restarts]).toEqual([before, 0])
})

test('a changed byte in a backup is found before anything is replaced', async () => {
  const bytes = new Uint8Array(await (await makeBackup()).arrayBuffer())
  const before = await readAll(phone.files)
  bytes[bytes.length >> 1]! ^= 1
  await expect(restore(new Blob([bytes]))).rejects.toThrow(DamagedZipError)
  expect(await readAll(phone.files)).toEqual(before)
})

/** Lets every operation fail once, as on a full disk. Answers how many there were. */
async function failAtEach(
  kind: 'change' | 'operation',
  work: () => Promise<unknown>,
  check = async () => {},
) {
  const { files } = phone
  for (let failing = 0; ; failing++) {
    let count = 0
    phone.files = watchFiles(files, ({ isChange }) => {
      if ((isChange || kind === 'operation') && count++ === failing) throw new Error('ENOSPC')
    })
    const hasFailed = await work().then(
      () => false,
      () => true,
    )
    phone.files = files
    if (!hasFailed && count <= failing) return failing
    await check()
  }
}

test('a restore that cannot be written at some point leaves everything as it was', async () => {
  const backup = await makeBackup()
  await phone.files.write(result, 'newer')
  const before = await readAll(phone.files, 'Marvex')
  const count = await failAtEach(
    'change',
    () => restore(backup),
    async () => {
      expect(await readAll(phone.files, 'Marvex')).toEqual(before)
      expect(phone.lifecycle.restarts).toBe(0)
    },
  )
  expect(count).toBeGreaterThan(2)
  expect(await phone.files.readText(result)).toBe('passed')
})

test('a backup that cannot be written gives the user no file, and any other can be restored', async () => {
  phone.documents.problem = new Error('ENOENT')
  await expect(saveBackup({})).rejects.toThrow('ENOENT')
  phone.documents.problem = undefined
  const failures = await failAtEach('operation', () => saveBackup({}))
  const { saved } = phone.documents
  expect(saved.length).toBeLessThan(failures)
  for (const file of saved) await restore(file)
})

/** Lets a backup wait for some work before it reads a file. */
function beforeReading(file: string, work: () => Promise<unknown>): void {
  const { readBytes } = phone.files
  let isDone = false
  phone.files.readBytes = async (path, ...part) => {
    if (path === file && !isDone) {
      isDone = true
      await work()
    }
    return readBytes(path, ...part)
  }
}

const floor = 'Marvex/Projects/Tower/Floor 1'

test('a result is saved during a backup, which has it with the label that comes next', async () => {
  const [label, inspection] = [`${floor}/CurrentLabel.json`, `${floor}/TestResults/I1.json`]
  const combined = `${floor}/TestResults/FI1.json`
  await phone.files.write(label, 'A-2')
  await phone.files.write(inspection, 'of A-2')
  beforeReading(inspection, () =>
    changeJobInTurn(() =>
      phone.files.apply([
        { write: combined, content: 'A-2, and its inspection' },
        { remove: inspection },
        { write: label, content: 'A-3' },
      ]),
    ),
  )
  const backup = await makeBackup()
  phone = useMemoryPlatform()
  await restore(backup)
  expect(await readAll(phone.files, floor)).toEqual({
    [label]: 'A-3',
    [result]: 'passed',
    [combined]: 'A-2, and its inspection',
  })
})

const job = { ProjectName: 'Tower', ProfileName: 'Floor 1' }

test.each([
  ['deleted', () => recycleResults(job, ['I1$&A-1$&Pass$&5'])],
  ['renamed', () => updateStartCable(job, 'I1$&A-2$&Pass$&5', 'I1$&A-1$&Pass$&5')],
])('a result that is %s during a backup is in it', async (_, change) => {
  const inspection = `${floor}/TestResults/I1$&A-1$&Pass$&5.json`
  await phone.files.write(inspection, 'passed')
  let changing: Promise<unknown> | undefined
  beforeReading(inspection, async () => {
    changing = change()
    await new Promise(resolve => setTimeout(resolve, 10))
  })
  const backup = await makeBackup()
  await changing
  expect(await phone.files.exists(inspection)).toBe(false)
  phone = useMemoryPlatform()
  await restore(backup)
  expect(Object.keys(await readAll(phone.files, floor))).toEqual([result, inspection])
})

test('a cancelled backup gives the user no file, and lets go of what has waited for it', async () => {
  const cancel = new AbortController()
  const onProgress = () => cancel.abort()
  await expect(saveBackup({ onProgress, signal: cancel.signal })).rejects.toThrow('abort')
  await renameInTurn(async () => {})
  expect(phone.documents.saved).toEqual([])
})

test.each([
  ['a.csv', 'b.csv'],
  ['b.csv', 'a.csv'],
  // The first is the correction by now.
  ['a.csv', 'b.csv', 'a.csv'],
])('the newest table of %s and %s counts, here and on another phone', async (...names) => {
  const template = await phone.assets.readText('Marvex/CSVFORMAT/Limits_Fiber_Certification.csv')
  const readLoss = async () => {
    await LimitRepo.loadLimitCertification()
    const find = () => LimitRepo.getStandardType('Custom', ProfileType.MMF)
    await vi.waitFor(async () => expect(await find()).toHaveLength(1))
    return Number((await find())[0]!.ShortLoss)
  }
  for (const [index, name] of names.entries()) {
    const file = new File([template.replace('3.0', String(index))], name)
    await importMasterData('LIMITCERTIFICATIONS', file)
  }
  expect(await readLoss()).toBe(names.length - 1)
  const backup = await makeBackup()
  phone = useMemoryPlatform()
  await restore(backup)
  expect(await readLoss()).toBe(names.length - 1)
})

test('a table that an older version has kept under too long a name comes along', async () => {
  await phone.files.write(`Marvex/MASTER/Cable/${'ü'.repeat(130)}.csv`, 'a table')
  const backup = await makeBackup()
  phone = useMemoryPlatform()
  await restore(backup)
  const tables = await readAll(phone.files, 'Marvex/MASTER/Cable')
  expect(Object.values(tables)).toEqual(['a table'])
})
