// The end faces of a fiber pair whose fibers have a result each.
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  DeviceConfigurationType,
  LabelSchemeType,
  Status,
  TestOptionDetails,
  TestOptionType,
} from '../core/constants'
import { setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { type ProjectProfileModel, TestResultModel } from '../core/records'
import type { Files } from '../platform/files'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { copyTemplateJob } from '../projects/templateJobs'
import { MarvexFileManager } from '../storage/fileManager'
import { inspectionSlots } from '../storage/inspectionSets'
import { profileCopy } from './copying'
import { updateStartCable } from './correcting'
import { FiberInspectionRecords } from './inspectionRecords'
import { ProfileRepo } from './profileRepo'
import { rebuildResultName } from './resultNames'
import { TestResultRepo } from './testResultRepo'

/** In the app's folder. */
const results = 'Projects/Tower/Riser/TestResults'
/**
 * The same folder as the platform's files name it. MarvexFileManager takes paths without the
 * leading "Marvex/", so it gets results, and files gets folder.
 */
const folder = `Marvex/${results}`
const path = { ProjectName: 'Tower', ProfileName: 'Riser' }
let files: Files
let job: ProjectProfileModel
/**
 * The test's own clock: testCable and inspect move it on with each record, so a later record is
 * newer however fast the test runs.
 */
let time: number

beforeEach(async () => {
  files = useMemoryPlatform().files
  time = 1_700_000_000_000
  job = copyTemplateJob('MMF')!
  job.ProfileName = 'Riser'
  job.Project.Name = 'Tower'
  await ProfileRepo.createProfile(job)
})

/**
 * Changes the job in memory and makes it the current one; its stored settings stay as beforeEach
 * wrote them. A result copies the job when it is made, so this comes before testCable.
 */
const storeBy = (changes: Partial<ProjectProfileModel>) => {
  Object.assign(job, { Configuration: DeviceConfigurationType.DEUD }, changes)
  setCurrentProfile(job)
}
const storePairsBy = (details: TestOptionDetails) =>
  storeBy({ TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID, TestOptionDetails: details })

const testCable = (label: string) => {
  job.LabelScheme.CurrentLabel = label
  const result = Object.assign(new TestResultModel(), {
    ...{ ID: label, Length: 100, TestStatus: Status.PASS, TimeStamp: time++ },
    ProjectProfileDetail: deepCopy(job),
  })
  return TestResultRepo.createTestResult(result)
}

/**
 * Ends are written as fiber and end: "2.1" is end 1 of fiber 2. A save that gives null stops the
 * test here.
 */
const inspect = async (label: string, ...ends: string[]) => {
  for (const end of ends) {
    const [fiberNo, fiberEnd] = end.split('.').map(Number)
    const record = { verdict: { overall: 'PASS' }, timestamp: time++ } as const
    const options = { fiberNo, fiberEnd, timestampMs: time }
    const { saveInspectionRecord } = FiberInspectionRecords
    expect(await saveInspectionRecord('Tower', 'Riser', label, record, options)).not.toBeNull()
  }
}

/** What the list of results holds, each with the fibers and ends that its file has. */
async function look(ProfileName = 'Riser') {
  const results = await TestResultRepo.getTestResultDataByProjectAndProfile('Tower', ProfileName)
  const lines = results.map(async result => {
    const name = rebuildResultName(result)
    const found = await TestResultRepo.readInspectionRecords(name, 'Tower', ProfileName)
    // After its first five characters a slot's name holds fiber and end, such as 1_2, which
    // replaceAll below turns into 1.2. That runs over the whole line, so labels used here must
    // have no underscore.
    const ends = inspectionSlots.filter(slot => found?.[slot]).map(slot => slot.slice(5))
    return [result.DeviceType, result.LabelName, ...ends].join(' ').replaceAll('_', '.')
  })
  // Sorted, so the order of storing does not matter. A space comes before a hyphen: "FI A-0007
  // 1.1" stands before "FI A-0007-1 1.1".
  return (await Promise.all(lines)).sort()
}
const occupied = async (label: string) =>
  (await FiberInspectionRecords.occupiedRecordSlots('Tower', 'Riser', label)).map(end =>
    end.join('.'),
  )

describe.each([
  [TestOptionDetails.APPEND_1_2, '-1', '-2'],
  [TestOptionDetails.APPEND_A_B, '-A', '-B'],
])('with "%s"', (details, first, second) => {
  test('each result gets those of its fiber, inspected before or after the test', async () => {
    storePairsBy(details)
    await inspect('A-0007', '1.1', '2.1', '2.2')
    await testCable('A-0007')
    // The ends were saved under the pair's label when it had no result yet; the test divides them
    // by fiber.
    expect(await look()).toEqual([`FI A-0007${first} 1.1`, `FI A-0007${second} 2.1 2.2`])
    await inspect('A-0007', '1.2')
    expect(await look()).toEqual([`FI A-0007${first} 1.1 1.2`, `FI A-0007${second} 2.1 2.2`])
    expect(await occupied('A-0007')).toEqual(['1.1', '1.2', '2.1', '2.2'])
  })
})

test('cables that are tested again keep them, in whichever way their job stores its results', async () => {
  storePairsBy(TestOptionDetails.APPEND_1_2)
  await inspect('A-0007', '1.1', '2.1')
  await testCable('A-0007')
  await testCable('A-0007')
  const [first, second] = ['FI A-0007-1 1.1', 'FI A-0007-2 2.1']
  expect(await look()).toEqual([first, first, second, second])
  storeBy({ TestOption: TestOptionType.SINGLEFIBER })
  const read = vi.spyOn(files, 'readText')
  await testCable('A-0007')
  // They have pictures: of many tests only the last one is opened.
  const opened = read.mock.calls.filter(([path]) => path.startsWith(folder))
  // Four result files lie there by now, two for each fiber. Two reads are enough for one of each,
  // and the undivided result needs both to show 1.1 and 2.1.
  expect(opened).toHaveLength(2)
  const whole = 'FI A-0007 1.1 2.1'
  expect(await look()).toEqual([whole, first, first, second, second])
  await inspect('A-0007', '2.2')
  storePairsBy(TestOptionDetails.APPEND_A_B)
  await testCable('A-0007')
  // The way back: 2.2 went to the undivided result, and the new pair splits its three ends by
  // fiber. What the older -1 and -2 results show is left open.
  expect(await look()).toEqual(
    expect.arrayContaining(['FI A-0007-A 1.1', 'FI A-0007-B 2.1 2.2', `${whole} 2.2`]),
  )
})

test('nothing is lost when one of both results is renamed, copied or deleted', async () => {
  storePairsBy(TestOptionDetails.APPEND_1_2)
  await testCable('A-0007')
  await inspect('A-0007', '1.1', '2.1')
  // Relies on the list giving fiber 1 first: the renamed result must be the one with 1.1.
  const [one, two] = await TestResultRepo.getTestResultDataByProjectAndProfile('Tower', 'Riser')
  const oldName = rebuildResultName(one!)
  await updateStartCable(path, rebuildResultName({ ...one!, LabelName: 'Rack' }), oldName)
  expect(await look()).toEqual(['FI A-0007-2 2.1', 'FI Rack 1.1'])
  await profileCopy('Copy', 'Riser', 'Tower', true)
  expect(await look('Copy')).toEqual(['FI A-0007-2 2.1', 'FI Rack 1.1'])
  await MarvexFileManager.deleteFileOrFolder(`${results}/${rebuildResultName(two!)}.json`)
  // What has no result any more waits for the next test.
  await inspect('A-0007', '1.2', '2.2')
  // End 2.1 went with its deleted result, and Rack has another label, so the new ends wait as an
  // inspection without a test.
  expect(await look()).toEqual(['FI Rack 1.1', 'I A-0007 1.2 2.2'])
  await testCable('A-0007')
  expect(await look()).toEqual(['FI A-0007-1 1.2', 'FI A-0007-2 2.2', 'FI Rack 1.1'])
})

/** As older versions left it. */
async function inspectApart(label: string, ...ends: string[]): Promise<void> {
  // Clears the folder before it inspects, so that the ends find no result to join, and then puts
  // the old files back. The texts must be read before the deletion; they match the names by index.
  const names = (await files.list(folder)).map(({ name }) => name)
  const { deleteFileOrFolder, readFile, writeText } = MarvexFileManager
  const texts = await Promise.all(names.map(name => readFile(`${results}/${name}`)))
  for (const name of names) await deleteFileOrFolder(`${results}/${name}`)
  await inspect(label, ...ends)
  for (const [i, name] of names.entries()) await writeText(`${results}/${name}`, texts[i]!)
}

test('what older versions left beside the results joins them when they are listed', async () => {
  storePairsBy(TestOptionDetails.APPEND_A_B)
  await testCable('A-0007')
  await testCable('A-0008')
  await inspectApart('A-0007', '1.1', '2.1')
  await inspectApart('A-0009', '1.1')
  // Nothing was tested or inspected after the files came back, so the listing itself makes the
  // join. A-0009 has no test and stays alone.
  expect(await look()).toEqual([
    'F A-0008-A',
    'F A-0008-B',
    'FI A-0007-A 1.1',
    'FI A-0007-B 2.1',
    'I A-0009 1.1',
  ])
})

test('labels that only look like those of a pair keep their end faces', async () => {
  storeBy({ TestOption: TestOptionType.SINGLEFIBER })
  await testCable('Rack-1')
  await inspect('Rack', '1.1')
  expect(await look()).toEqual(['F Rack-1', 'I Rack 1.1'])

  // After the pair "Hall" the pair "Hall-1" is offered.
  storePairsBy(TestOptionDetails.APPEND_1_2)
  // With typed labels, Hall-1 is both fiber 1 of Hall and the next pair. For such a result
  // inspectedLabelsOf gives only Hall, so the end face of the pair Hall-1 has to wait until that
  // pair is tested and gives Hall-1-1.
  job.LabelScheme.LabelSchmeType = LabelSchemeType.ADHOCLABEL
  await testCable('Hall')
  await inspect('Hall-1', '1.1')
  await testCable('Hall')
  expect(await look()).toContain('I Hall-1 1.1')
  await testCable('Hall-1')
  expect(await look()).toContain('FI Hall-1-1 1.1')
})

test('a result that gets its inspection while its job is copied is not missing in the copy', async () => {
  storePairsBy(TestOptionDetails.APPEND_1_2)
  await testCable('A-0007')
  const { readText } = files
  const read = vi.spyOn(files, 'readText')
  read.mockImplementation(async path => {
    if (path.startsWith(folder)) {
      // Restored first, so that reads made by inspect do not come back here and start another
      // inspection. The end face is thus saved after the copy has begun and before it gets the
      // text of its first result.
      read.mockRestore()
      await inspect('A-0007', '1.1')
    }
    return readText.call(files, path)
  })
  await profileCopy('Copy', 'Riser', 'Tower', true)
  expect(await look('Copy')).toEqual(['F A-0007-2', 'FI A-0007-1 1.1'])
})
