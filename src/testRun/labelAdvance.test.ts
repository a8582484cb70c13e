import { beforeEach, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, TestOptionDetails } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { changeJob, pathOfJob } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { StorageManager } from '../storage/storageManager'
import {
  advanceCurrentLabelAfterSave,
  getAssignedCableIds,
  getCurrentLabelFromStorage,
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
    TestOptionDetails: details,
    LabelScheme: { ...CurrentProfile.LabelScheme, LabelSchmeType: scheme, CurrentLabel },
  })
  const storage = new StorageManager()
  const path = pathOfJob(CurrentProfile)
  await storage.writeFile(labels, ActionFileType.LABELS, path)
  await storage.writeFile({ CurrentLabel }, ActionFileType.CURRENTLABEL, path)
}

beforeEach(() => {
  useMemoryPlatform()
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

const save = (ids: string[], job = CurrentProfile) =>
  advanceCurrentLabelAfterSave(ids, job, async () => {})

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
