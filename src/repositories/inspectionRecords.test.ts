import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { Files } from '../platform/files'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { copyTemplateJob } from '../projects/templateJobs'
import { MarvexFileManager } from '../storage/fileManager'
import type { InspectionRecord } from '../storage/inspectionSets'
import { inOneStep } from '../storage/storageManager'
import { FiberInspectionRecords } from './inspectionRecords'
import { ProfileRepo } from './profileRepo'
import { recycleJobs } from './recycling'
import { renameJob } from './renaming'
import { TestResultRepo } from './testResultRepo'
import { QueueLogManager } from './unused/queueLogManager'

/** In the app's folder. */
const results = 'Projects/Tower/Riser/TestResults'
const folder = `Marvex/${results}`
const { discardStandaloneInspection } = FiberInspectionRecords
const label = 'Rack_1/a'
const place = ['Tower', 'Riser', label] as const
const plainResult = 'F1$&Rack_U1_2Fa$&Pass_2A$&12.5$&1700000000000$&1000.json'
const combinedResult = plainResult.replace('F1', 'FI1')
const fiberResult = '{"Version":3,"Type":"Test Result","Data":{"Len":12.5},"Checksum":"c"}'
let files: Files

beforeEach(() => {
  files = useMemoryPlatform().files
})

const record = (overall: 'PASS' | 'FAIL' | 'INFO'): InspectionRecord => ({ verdict: { overall } })

const save = (overall: 'PASS' | 'FAIL' | 'INFO', fiberNo: number, fiberEnd: number, time = 1) =>
  FiberInspectionRecords.saveInspectionRecord(...place, record(overall), {
    fiberNo,
    fiberEnd,
    timestampMs: time,
  })

const write = (name: string, text: string) =>
  MarvexFileManager.writeText(`${results}/${name}`, text)

const listNames = async () => (await files.list(folder)).map(({ name }) => name)

const discard = (inspection: Parameters<typeof discardStandaloneInspection>[0]) =>
  inOneStep(storage => discardStandaloneInspection(inspection, storage))

async function takeQueue() {
  const queue = new QueueLogManager()
  const entries = []
  while ((await queue.getTotalLogCount()) > 0) {
    const { Action, Path, FLAGS, ActionDate } = await queue.getLogFromQueue()
    entries.push([Action, Path.split('/TestResults/')[1], ...FLAGS])
    await queue.deleteLog(String(ActionDate))
  }
  return entries
}

test('records of an untested label gather in one file, named by the worst of them', async () => {
  await save('PASS', 2, 1, 1)
  expect(await listNames()).toEqual(['I1$&Rack_U1_2Fa$&Pass$&1.json'])
  await save('INFO', 1, 1, 2)
  expect(await listNames()).toEqual(['I1$&Rack_U1_2Fa$&Info$&2.json'])
  await save('FAIL', 1, 2, 3)
  const [name] = await listNames()
  expect(name).toBe('I1$&Rack_U1_2Fa$&Fail$&3.json')
  // The checksum was made with another program.
  expect(await files.readText(`${folder}/${name}`)).toBe(
    '{"Version":3,"Type":"Inspection Test Result","InspectionData":{' +
      '"job":{"project":"Tower","job":"Riser","label":"Rack_1/a"},' +
      '"Data_2_1":{"verdict":{"overall":"PASS"},"FiberNo":2,"FiberEnd":1},' +
      '"Data_1_1":{"verdict":{"overall":"INFO"},"FiberNo":1,"FiberEnd":1},' +
      '"Data_1_2":{"verdict":{"overall":"FAIL"},"FiberNo":1,"FiberEnd":2}},' +
      '"inspectionChecksum":"b90738b50d785fe72c7713e4fcd3a776"}',
  )
  expect(await FiberInspectionRecords.occupiedRecordSlots(...place)).toEqual([
    [1, 1],
    [1, 2],
    [2, 1],
  ])
  expect(await takeQueue()).toEqual([
    ['Created', 'I1$&Rack_1/a$&Pass$&1.json'],
    ['Created', 'I1$&Rack_1/a$&Info$&2.json'],
    ['Deleted', 'I1$&Rack_1/a$&Pass$&1.json', 'HARDDELETE'],
    ['Created', 'I1$&Rack_1/a$&Fail$&3.json'],
    ['Deleted', 'I1$&Rack_1/a$&Info$&2.json', 'HARDDELETE'],
  ])
})

test('records of a tested label go into its result, whose measurements stay as they are', async () => {
  await write(plainResult, fiberResult)
  expect(await save('PASS', 1, 1)).toBe('FI1$&Rack_1/a$&Pass*$&12.5$&1700000000000$&1000.json')
  expect(await save('FAIL', 1, 1)).not.toBeNull()
  expect(await listNames()).toEqual([combinedResult])
  const text = await files.readText(`${folder}/${combinedResult}`)
  expect(text.startsWith(fiberResult.slice(0, -1))).toBe(true)
  const name = 'FI1$&Rack_1/a$&Pass*$&12.5$&1700000000000$&1000'
  const records = await TestResultRepo.readInspectionRecords(name, 'Tower', 'Riser')
  expect(records).toMatchObject({ Data_1_1: record('FAIL') })
  expect(await takeQueue()).toEqual([
    ['Created', `${name}.json`],
    ['Deleted', `${name.replace('FI', 'F')}.json`, 'HARDDELETE'],
    ['Created', `${name}.json`],
  ])
})

describe('of an end face that was cleaned and looked at again, the last picture counts', () => {
  const [dirty, clean] = [
    { ...record('FAIL'), timestamp: 1_700_000_000_000 },
    { ...record('PASS'), timestamp: '2023-11-15T12:00:00Z' },
  ]
  const { saveInspectionRecord, readStandaloneInspection } = FiberInspectionRecords

  /** As after a restore, or when phones have exchanged what they have. */
  async function saveApart(first: InspectionRecord, second: InspectionRecord): Promise<void> {
    await saveInspectionRecord(...place, first, { timestampMs: 1 })
    const [name] = await listNames()
    const text = await files.readText(`${folder}/${name}`)
    await MarvexFileManager.deleteFileOrFolder(`${results}/${name}`)
    await saveInspectionRecord(...place, second, { timestampMs: 2 })
    await write(name!, text)
  }

  test.each([
    ['first', dirty, clean],
    ['last', clean, dirty],
  ])('when the dirty one comes %s of two files', async (_, first, second) => {
    await saveApart(first, second)
    const found = await readStandaloneInspection(...place)
    expect(found?.records.Data_1_1).toMatchObject(clean)
    await discard(found!)
    expect(await listNames()).toEqual([])
  })

  test('when the label was tested on another phone meanwhile', async () => {
    await save('FAIL', 1, 1)
    await save('PASS', 1, 2)
    await write(plainResult, fiberResult)
    await write(plainResult.replace('17', '16'), fiberResult)
    await saveInspectionRecord(...place, clean)
    expect(await listNames()).toEqual([plainResult.replace('17', '16'), combinedResult])
    const { InspectionData } = JSON.parse(await files.readText(`${folder}/${combinedResult}`))
    expect(InspectionData).toMatchObject({ Data_1_1: clean, Data_1_2: record('PASS') })
  })
})

describe('the end face of a job that', () => {
  const standalone = 'I1$&Rack_1/a$&Pass$&1.json'

  test.each([
    ['has another name now', 'Cellar', () => renameJob('Cellar', 'Riser', 'Tower')],
    ['was thrown away', 'Riser', () => recycleJobs('Tower', ['Riser'])],
  ])('%s is saved there, where lists show it', async (_, name, change) => {
    const template = copyTemplateJob('MMF')!
    const Project = { ...template.Project, Name: 'Tower' }
    await ProfileRepo.createProfile({ ...template, Project, ProfileName: 'Riser' })
    const testedJob = await ProfileRepo.getProjectProfile('Tower', 'Riser')
    await change()
    const { saveInspectionRecord } = FiberInspectionRecords
    const options = { timestampMs: 1, testedJob }
    expect(await saveInspectionRecord(...place, record('PASS'), options)).toBe(standalone)
    const jobs = await ProfileRepo.getDataWithProjectID_ex('Tower')
    expect(jobs.map(({ Id, ProfileName }) => [Id, ProfileName])).toEqual([[testedJob.Id, name]])
    const results = await TestResultRepo.getTestResultDataByProjectAndProfile('Tower', name)
    expect(results.map(({ LabelName }) => LabelName)).toEqual([label])
  })
})

test('records that were changed outside the app are neither used nor deleted', async () => {
  await save('FAIL', 1, 1)
  const [name] = await listNames()
  const text = await files.readText(`${folder}/${name}`)
  await write(name!, text.replace('FAIL', 'PASS'))
  expect(await FiberInspectionRecords.readStandaloneInspection(...place)).toBeNull()
  await save('PASS', 2, 2, 5)
  expect(await listNames()).toEqual([name, 'I1$&Rack_U1_2Fa$&Pass$&5.json'])
  const good = await FiberInspectionRecords.readStandaloneInspection(...place)
  await discard(good!)
  expect(await listNames()).toEqual([name])
})

test.each(['list', 'readText'] as const)(
  'a phone that fails to %s for once gets no second file for a label',
  async operation => {
    // From before the app was started.
    await files.write(`${folder}/I1$&Rack_U1_2Fa$&Fail$&1.json`, '{"InspectionData":{}}')
    const names = await listNames()
    vi.spyOn(files, operation).mockRejectedValueOnce(new Error('EIO'))
    expect(await save('PASS', 1, 2, 2)).toBeNull()
    expect(await listNames()).toEqual(names)
  },
)

test('a full phone keeps the old file, and a record without a place is refused', async () => {
  await save('PASS', 1, 1)
  await takeQueue()
  vi.spyOn(files, 'apply').mockRejectedValueOnce(new Error('ENOSPC'))
  expect(await save('PASS', 1, 2, 2)).toBeNull()
  expect(await listNames()).toEqual(['I1$&Rack_U1_2Fa$&Pass$&1.json'])
  for (const [project, label] of [
    ['', 'A'],
    ['..', 'A'],
    ['Tower', ' '],
    ['Tower', 'a$&b'],
  ] as const) {
    const { saveInspectionRecord } = FiberInspectionRecords
    expect(await saveInspectionRecord(project, 'Riser', label, record('PASS'))).toBeNull()
  }
  expect(await files.list('Marvex/Projects')).toHaveLength(1)
})
