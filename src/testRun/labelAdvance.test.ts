import { beforeEach, expect, test, vi } from 'vitest'
import {
  ActionFileType,
  LabelSchemeType,
  Status,
  TestOptionDetails,
  TestOptionType,
} from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { changeJob, pathOfJob } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { generateFileName, generateInspectionName } from '../repositories/resultNames'
import { filePlaces } from '../storage/filePlaces'
import { StorageManager } from '../storage/storageManager'
import {
  advanceCurrentLabelAfterSave,
  findFreeLabel,
  findRepeatedLabel,
  getAssignedCableIds,
  getCurrentLabelFromStorage,
  persistCurrentLabel,
  withLabel,
} from './labelAdvance'

const { SIMPLELABEL, ADHOCLABEL } = LabelSchemeType
const { APPEND_1_2, APPEND_A_B, SEQUENTIAL_LId } = TestOptionDetails

const numbered = ['A-0001', 'A-0002', 'A-0003']

async function openJob(
  details: TestOptionDetails | undefined,
  labels: string[],
  scheme: LabelSchemeType = SIMPLELABEL,
  CurrentLabel = labels[0] ?? '',
): Promise<void> {
  setCurrentProfile({
    ...CurrentProfile,
    TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID,
    TestOptionDetails: details,
    LabelScheme: { ...CurrentProfile.LabelScheme, LabelSchmeType: scheme, CurrentLabel },
  })
  const storage = new StorageManager()
  const path = pathOfJob(CurrentProfile)
  await storage.writeFile(labels, ActionFileType.LABELS, path)
  await storage.writeFile({ CurrentLabel }, ActionFileType.CURRENTLABEL, path)
}

let phone: MemoryPlatform

beforeEach(() => {
  phone = useMemoryPlatform()
})

test.each([
  ['a single result', undefined, 'A-0002', 1, ['A-0002']],
  ['suffixes of a pair', APPEND_1_2, 'A-0002', 2, ['A-0002-1', 'A-0002-2']],
  ['letters', APPEND_A_B, 'A-0002', 3, ['A-0002-A', 'A-0002-B', 'A-0002-C']],
  ['the list, from its end to its beginning', SEQUENTIAL_LId, 'A-0003', 2, ['A-0003', 'A-0001']],
  ['a label outside the list', SEQUENTIAL_LId, 'B-7', 2, ['B-7-1', 'B-7-2']],
  ['counting on', undefined, 'A-0099', 2, ['A-0099', 'A-0100']],
  ['no number to count', undefined, 'Rack', 2, ['Rack', 'Rack']],
  ['two numbers', undefined, 'A1-001', 2, ['A1-001', 'A1-001']],
])('cable ids: %s', async (_, details, label, count, expected) => {
  await openJob(details, numbered)
  expect(await getAssignedCableIds(label, count, CurrentProfile)).toEqual(expected)
})

let now = 1_700_000_000_000

/** The results of one test have its time, unless that would give two of them the same name. */
const nameTest = (ids: readonly string[], isCord = false): string[] => {
  now += 1000
  return ids.map((label, index) => {
    const timeStamp = now + (ids.indexOf(label) < index ? index : 0)
    return generateFileName({ label, status: Status.PASS, timeStamp, isCord })
  })
}

const placeOf = filePlaces[ActionFileType.TESTRESULT]!

const storeResults = async (names: readonly string[], { changer } = new StorageManager()) => {
  for (const TestResultName of names) {
    await changer.writeText(placeOf({ ...pathOfJob(CurrentProfile), TestResultName }), '')
  }
}

const save = (ids: string[], job = CurrentProfile) =>
  advanceCurrentLabelAfterSave(ids, job, async storage => {
    await storeResults(nameTest(ids), storage)
    return undefined
  })

const rack = ['Rack', 'Rack', 'Shelf']

test.each([
  ['a list, which begins again', undefined, numbered, 'A-0002', 'A-0002 | A-0003 | A-0001'],
  ['pairs', APPEND_1_2, numbered, 'A-0003', 'A-0003-1, A-0003-2 | A-0001-1, A-0001-2'],
  ['lettered pairs', APPEND_A_B, numbered, 'A-0001', 'A-0001-A, A-0001-B | A-0002-A, A-0002-B'],
  ['pairs from the list', SEQUENTIAL_LId, numbered, 'A-0002', 'A-0002, A-0003 | A-0001, A-0002'],
  ['a label that comes twice', undefined, rack, 'Rack', 'Rack | Rack | Shelf | Rack'],
  ['pairs of such', APPEND_A_B, rack, 'Rack', 'Rack-A, Rack-B | Rack-A, Rack-B | Shelf-A, Shelf-B'],
  [
    'pairs from such a list',
    SEQUENTIAL_LId,
    rack,
    'Rack',
    'Rack, Rack | Shelf, Rack | Rack, Shelf',
  ],
  ['one that ends like a pair', APPEND_1_2, ['P-1', 'P-2', 'P'], 'P-1', 'P-1 | P-2 | P'],
  ['a label of no list', undefined, numbered, 'B-7', 'B-7 | B-7'],
  ['a pair of no list', SEQUENTIAL_LId, numbered, 'B-7', 'B-7-1, B-7-2 | B-7-1, B-7-2'],
  ['ad hoc', undefined, [], '', 'Adhoc Label | Adhoc Label-1 | Adhoc Label-2'],
  ['ad hoc, as if of a pair', APPEND_1_2, [], 'P-12-1', 'P-12-1 | P-12-2'],
  ['ad hoc pairs', APPEND_1_2, [], 'P', 'P-1, P-2 | P-1-1, P-1-2 | P-2-1, P-2-2'],
  ['ad hoc lettered pairs', APPEND_A_B, [], 'P', 'P-A, P-B | P-1-A, P-1-B | P-2-A, P-2-B'],
  ['ad hoc pairs that count on', SEQUENTIAL_LId, [], 'P', 'P, P-1 | P-2, P-3'],
])('test after test: %s', async (_, details, labels, begin, tests) => {
  await openJob(details, labels, labels.length > 0 ? SIMPLELABEL : ADHOCLABEL, begin)
  for (const ids of tests.split(' | ').map(results => results.split(', '))) {
    const label = await getCurrentLabelFromStorage(CurrentProfile)
    expect(await getAssignedCableIds(label, ids.length, CurrentProfile)).toEqual(ids)
    const next = await save(ids)
    expect(await getCurrentLabelFromStorage(CurrentProfile)).toBe(next)
    expect(CurrentProfile).toMatchObject({
      LabelScheme: { CurrentLabel: next },
      Cable: { CableId: next },
    })
  }
})

const floor = ['A-1', 'A-2', 'A-3', 'A-4', 'A-5', 'A-6', 'A-10']

test.each([
  ['to the next one without a result', undefined, 'A-1 | A-2 | A-3 | A-4', 'A-2', 'A-5'],
  ['round the list', undefined, 'A-2 | A-3 | A-4 | A-5 | A-6 | A-10', 'A-5', 'A-1'],
  ['past pairs', APPEND_A_B, 'A-1-A, A-1-B | A-2-A, A-2-B', 'A-1-A, A-1-B', 'A-3'],
  ['past results that were renamed', undefined, 'A-1 | A-2 kitchen', 'A-1', 'A-3'],
  ['to two side by side', SEQUENTIAL_LId, 'A-1, A-2 | A-4', 'A-1, A-2', 'A-5'],
  ['to one where no two are left', SEQUENTIAL_LId, 'A-1, A-2 | A-4, A-5 | A-10', 'A-1, A-2', 'A-3'],
  ['in order when all have one', undefined, floor.join(' | '), 'A-3', 'A-4'],
])('after a retest the tests go on %s', async (_, details, tests, again, next) => {
  await openJob(details, floor)
  for (const ids of tests.split(' | ')) await storeResults(nameTest(ids.split(', ')))
  expect(await save(again.split(', '))).toBe(next)
})

test.each([
  [undefined, 'Door 1 | Door 2 | Door 3', 'Door 1', 'Door 4'],
  [APPEND_A_B, 'Door 1-A, Door 1-B | Door 2-A, Door 2-B', 'Door 1-A, Door 1-B', 'Door 3'],
])(
  'after a retest typed labels go on behind those in use: %s',
  async (details, tests, again, next) => {
    await openJob(details, [], ADHOCLABEL, 'Door 1')
    for (const ids of tests.split(' | ')) await save(ids.split(', '))
    expect(await save(again.split(', '))).toBe(next)
  },
)

test.each([
  ['a list that has begun again', undefined, 'A-0001 | A-0002 | A-0003', undefined, 'A-0001'],
  ['one with a label left', undefined, 'A-0001 | A-0002', undefined, undefined],
  ['a tested label that was chosen', undefined, 'A-0001 | A-0002 | A-0003', 'A-0002', undefined],
  [
    'pairs',
    APPEND_A_B,
    'A-0001-A, A-0001-B | A-0002-A, A-0002-B | A-0003-A, A-0003-B',
    undefined,
    'A-0001',
  ],
  ['the last label, of a pair', SEQUENTIAL_LId, 'A-0001, A-0002', undefined, 'A-0001'],
  ['that, if it was chosen', SEQUENTIAL_LId, 'A-0001, A-0002', 'A-0003', 'A-0001'],
  ['a tested pair that was chosen', SEQUENTIAL_LId, 'A-0001, A-0002', 'A-0001', undefined],
])('a test would repeat another: %s', async (_, details, tests, chosen, repeated) => {
  await openJob(details, numbered)
  for (const ids of tests.split(' | ')) await save(ids.split(', '))
  if (chosen) await persistCurrentLabel(chosen, CurrentProfile)
  const label = await getCurrentLabelFromStorage(CurrentProfile)
  expect(await findRepeatedLabel(label, CurrentProfile)).toBe(repeated)
})

test('a test would repeat that of a colleague, whose job has just come to this phone', async () => {
  const job = structuredClone(CurrentProfile)
  Object.assign(job.LabelScheme, { LabelSchmeType: SIMPLELABEL, Start: 'A-0001', End: 'A-0003' })
  await ProfileRepo.createProfile(job, true)
  await storeResults(nameTest(['A-0001']))
  const label = await getCurrentLabelFromStorage(job)
  expect(await findRepeatedLabel(label, job)).toBe('A-0001')
})

test.each([
  ['one that was left out', undefined, 'A-0001 | A-0003', 'A-0002'],
  ['one behind the list', undefined, 'A-0001 | A-0002 | A-0003 | A-0004', 'A-0005'],
  ['none whose neighbour has a test, for a pair', SEQUENTIAL_LId, 'A-0001, A-0002', 'A-0004'],
])('another cable than that of the label gets %s', async (_, details, tests, free) => {
  await openJob(details, numbered)
  setCurrentProfile({ ...CurrentProfile, TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID })
  for (const ids of tests.split(' | ')) await save(ids.split(', '))
  expect(await findFreeLabel(CurrentProfile)).toBe(free)
})

test('a label is free without a test of its cable, and again when that was deleted', async () => {
  await openJob(undefined, floor)
  const [cord] = nameTest(['A-2'], true)
  const inspection = generateInspectionName('A-2', Status.PASS, now)
  const [cable] = nameTest(['A-2'])
  await storeResults([cord!, inspection, cable!])
  expect(await save(['A-1'])).toBe('A-3')
  await new StorageManager().deleteFileOrFolder(ActionFileType.TESTRESULT, {
    ...pathOfJob(CurrentProfile),
    TestResultName: cable!,
  })
  expect(await save(['A-1'])).toBe('A-2')
})

test('results that cannot be listed hold up no save, and many of them are listed once', async () => {
  await openJob(undefined, floor)
  const list = vi.spyOn(phone.files, 'list').mockRejectedValueOnce(new Error('EIO'))
  await storeResults(nameTest(['A-2']))
  expect(await save(['A-1'])).toBe('A-2')
  expect(await save(['A-1'])).toBe('A-3')
  list.mockClear()
  expect(await save(['A-3'])).toBe('A-4')
  expect(list).not.toHaveBeenCalled()
})

test('a test that began before the last one was saved counts on from its own label', async () => {
  await openJob(APPEND_1_2, [], ADHOCLABEL, 'P-12-1')
  const tested = CurrentProfile
  expect(await save(['P-12-1'], tested)).toBe('P-12-2')
  expect(await save(['P-12-2'], tested)).toBe('P-12-3')
})

test.each([
  ['another list', SIMPLELABEL, ['B-01', 'B-02'], 'B-01'],
  ['an empty list', SIMPLELABEL, [], 'A-0001'],
  ['a list in place of ad hoc labels', ADHOCLABEL, ['B-01', 'B-02'], 'B-01'],
])('a job that got %s before its pair was saved keeps to that', async (_, scheme, list, next) => {
  await openJob(SEQUENTIAL_LId, numbered, scheme)
  const tested = CurrentProfile
  await openJob(SEQUENTIAL_LId, list, SIMPLELABEL, next)
  expect(await save(['A-0001', 'A-0002'], tested)).toBe(next)
})

test('a job that is no longer current gets its label all the same', async () => {
  await openJob(undefined, numbered)
  const tested = CurrentProfile
  setCurrentProfile({ ...tested, ProfileName: 'Another job' })
  expect(await save(['A-0001'], tested)).toBe('A-0002')
  expect(await getCurrentLabelFromStorage(tested)).toBe('A-0002')
  expect(CurrentProfile.ProfileName).toBe('Another job')
  expect(CurrentProfile.LabelScheme.CurrentLabel).toBe('A-0001')
})

test('a job that was changed while its result was stored keeps the change', async () => {
  await openJob(undefined, numbered)
  const tested = { ...CurrentProfile, Id: 'tested' }
  const Operator = 'Ada'
  await ProfileRepo.createProfile({ ...tested, Operator })
  const readLabelled = async () => {
    const job = await ProfileRepo.getProjectProfile(tested.Project.Name, tested.ProfileName)
    return [job.Operator, job.LabelScheme.CurrentLabel]
  }
  setCurrentProfile({ ...tested, ProfileName: 'A third job' })
  await save(['A-0001'], tested)
  expect(await readLabelled()).toEqual([Operator, 'A-0002'])

  // Here the job becomes current again just then.
  const changed = changeJob(tested, job => withLabel(job, 'A-0003'))
  setCurrentProfile({ ...tested, Operator: 'Bea' })
  await changed
  expect(await readLabelled()).toEqual(['Bea', 'A-0003'])
  expect(CurrentProfile.LabelScheme.CurrentLabel).toBe('A-0003')
})

test('a lost list of labels is made from the scheme, and the next test has its label', async () => {
  await openJob(undefined, numbered)
  await new StorageManager().deleteFileOrFolder(
    ActionFileType.JOBSETTING,
    pathOfJob(CurrentProfile),
  )
  expect(await save(['A-0002'], CurrentProfile)).toBe('A-0003')
})
