import { beforeEach, expect, test, vi } from 'vitest'
import {
  ActionFileType,
  LabelSchemeType,
  ProfileType,
  QueueActionType,
  Status,
} from '../core/constants'
import { CurrentUser, setCurrentUser } from '../core/current'
import { setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { type ProjectProfileModel, TestResultModel } from '../core/records'
import { nameResults } from '../measurement/resultRecords'
import { saveTestResult } from '../measurement/saveResult'
import type { Files } from '../platform/files'
import { useMemoryPlatform } from '../platform/memory'
import { copyTemplateJob } from '../projects/templateJobs'
import { checksumOf } from '../storage/envelopes'
import { StorageManager } from '../storage/storageManager'
import { QueueLogManager } from '../sync/queueLog'
import { ProfileRepo } from './profileRepo'
import { stampOperator } from './storeResult'
import { TestResultRepo } from './testResultRepo'

const folder = 'Marvex/Projects/Tower/Riser/TestResults'
let files: Files
let job: ProjectProfileModel

beforeEach(async () => {
  files = useMemoryPlatform().files
  job = copyTemplateJob('MMF')!
  job.ProfileName = 'Riser'
  job.Project.Name = 'Tower'
  await ProfileRepo.createProfile(job)
  setCurrentProfile(job)
})

const fiberTest = (label: string) =>
  Object.assign(new TestResultModel(), {
    ID: label,
    Id: label,
    Length: 100,
    TestStatus: Status.PASS,
    TimeStamp: 1_700_000_000_000,
    ProjectProfileDetail: deepCopy(job),
  })

const listNames = async () => (await files.list(folder)).map(({ name }) => name).sort()
const readAll = () => TestResultRepo.getAllTestResultDataByProjectAndProfile('Tower', 'Riser')
const read = async () => (await readAll()) as TestResultModel[]
const labels = async () => (await read()).map(({ Id }) => Id)

/** As a test does that has just ended. */
const save = async (result: TestResultModel) => {
  await stampOperator(result.ProjectProfileDetail)
  return saveTestResult(nameResults([result]), { updateCurrentLabel: false })
}

test('a copper result takes over an inspection too, and its copy keeps it', async () => {
  const records = { Data_1_1: { verdict: 'PASS' } }
  const document = { InspectionData: records, inspectionChecksum: checksumOf(records) }
  await files.write(`${folder}/I1$&A-0001$&Pass$&1.json`, JSON.stringify(document))
  job.ProfileType = ProfileType.LCU
  await save(fiberTest('A-0001'))
  const [name] = await listNames()
  expect(name).toMatch(/^C1/)
  await ProfileRepo.profileCopy('Copy', 'Riser', 'Tower', true)
  const resultName = name!.replace(/\.json$/, '')
  expect(await TestResultRepo.readInspectionRecords(resultName, 'Tower', 'Copy')).toEqual(records)
})

test('a stored result waits for the cloud under the name that it was given', async () => {
  await save(fiberTest('Rack_1/a'))
  const queue = new QueueLogManager()
  await vi.waitFor(async () => expect(await queue.getTotalLogCount()).toBe(1))
  expect(await queue.getLogFromQueue()).toMatchObject({
    Action: QueueActionType.CREATED,
    Path: 'Projects/Tower/Riser/TestResults/F1$&Rack_1/a$&Pass$&100$&1700000000000$&1000.json',
  })
})

test('a result names the signed-in member as its operator, and nobody else', async () => {
  const operators = async () => (await read()).map(result => result.ProjectProfileDetail)
  job.OperatorDetails = { userName: 'Ann Lee', email: 'Ann@example.com' }
  setCurrentProfile(job)
  await save(fiberTest('A-0001'))
  const member = { ...CurrentUser, isLocal: false, sharedfodlerurl: 'org' }
  setCurrentUser({ ...member, Email: 'ann@example.com' })
  await save(fiberTest('A-0002'))
  setCurrentUser({ ...member, Email: 'Bob@example.com' })
  const users = [{ name: 'Bob', email: 'bob@Example.com' }]
  await new StorageManager().writeFile(users, ActionFileType.USERS, {})
  await save(fiberTest('A-0003'))
  setCurrentUser({ ...CurrentUser, isLocal: true })
  expect((await operators()).map(({ OperatorDetails }) => OperatorDetails)).toEqual([
    { userName: '-', email: '-' },
    { userName: 'Ann Lee', email: 'Ann@example.com' },
    { userName: 'Bob', email: 'bob@example.com' },
  ])
})

test('a label keeps its points and slashes, but cannot hold the mark between the fields', async () => {
  await save(fiberTest('a.json/b_%'))
  const [result] = await TestResultRepo.getTestResultDataByProjectAndProfile('Tower', 'Riser')
  expect(result).toMatchObject({ LabelName: 'a.json/b_%', TestStatus: 'Pass', CableLegth: '100' })
  await expect(save(fiberTest('a$&b'))).rejects.toThrow('$&')
  expect(await listNames()).toHaveLength(1)
})

test('a result that was changed outside the app is left out of the list; the others stay', async () => {
  await save(fiberTest('A-0001'))
  await save(fiberTest('A-0002'))
  const [name] = await listNames()
  const text = await files.readText(`${folder}/${name}`)
  await files.write(`${folder}/${name}`, text.replace('"Len":100', '"Len":10'))
  expect(await labels()).toEqual(['A-0002'])
  await expect(
    TestResultRepo.getTestResultDataByFileName(name!.replace(/\.json$/, ''), 'Tower', 'Riser'),
  ).rejects.toThrow('corrupted')
})

test('an inspection made before the test moves into its result', async () => {
  const InspectionData = { Data_1_1: { verdict: 'PASS' } }
  const document = { InspectionData, inspectionChecksum: checksumOf(InspectionData) }
  await files.write(`${folder}/I1$&A-0001$&Pass$&1.json`, JSON.stringify(document))
  await save(fiberTest('A-0001'))
  const names = await listNames()
  expect(names).toHaveLength(1)
  const stored = JSON.parse(await files.readText(`${folder}/${names[0]}`))
  expect(stored).toMatchObject(document)
  expect(await labels()).toEqual(['A-0001'])
})

test('counts leave out labels that the job does not have, and take a moment for 5,000', async () => {
  const names = Array.from(
    { length: 5000 },
    (_, i) =>
      `F1$&A-${String(i + 1).padStart(4, '0')}$&${i % 5 ? 'Pass' : 'Fail'}$&3$&${i}$&1000.json`,
  )
  await Promise.all(
    [
      ...names,
      'F1$&Z$&Pass$&3$&1$&1000.json',
      // Neither is a test of the cable.
      'F1$&A-0001$&Pass$&3$&1$&1000$&TRC Test.json',
      'I1$&A-0001$&Pass$&1.json',
      'notes.txt',
    ].map(name => files.write(`${folder}/${name}`, '')),
  )
  const count = () => TestResultRepo.getTestResultPassFailCountByProjectAndProfile('Tower', 'Riser')
  const start = performance.now()
  expect(await count()).toMatchObject({ Pass: 4000, Fail: 1000 })
  expect(performance.now() - start).toBeLessThan(1000)
  job.LabelScheme.LabelSchmeType = LabelSchemeType.ADHOCLABEL
  setCurrentProfile(job)
  expect(await count()).toMatchObject({ Pass: 4001, Fail: 1000 })
})
