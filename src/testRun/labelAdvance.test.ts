import { beforeEach, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, TestOptionDetails } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { useMemoryPlatform } from '../platform/memory'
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

test.each([
  ['the next of the list', undefined, numbered, 'A-0001', 'A-0002'],
  ['the first after the last', undefined, numbered, 'A-0003', 'A-0001'],
  ['the pair after a pair', APPEND_1_2, numbered, 'A-0001-2', 'A-0002'],
  ['the pair after a lettered pair', APPEND_A_B, numbered, 'A-0001-b', 'A-0002'],
  ['the same when the list does not know it', undefined, numbered, 'B-7', 'B-7'],
  [
    'a label that ends like a suffix',
    APPEND_1_2,
    ['Rack-0', 'Rack-1', 'Rack-2'],
    'Rack-1',
    'Rack-2',
  ],
])('next label: %s', async (_, details, labels, saved, expected) => {
  await openJob(details, labels)
  expect(await advanceCurrentLabelAfterSave(saved, CurrentProfile)).toBe(expected)
  expect(await getCurrentLabelFromStorage(CurrentProfile)).toBe(expected)
  expect(CurrentProfile.LabelScheme.CurrentLabel).toBe(expected)
  expect(CurrentProfile.Cable.CableId).toBe(expected)
})

test('ad hoc labels begin with one of their own and count on', async () => {
  await openJob(APPEND_1_2, [], ADHOCLABEL, '')
  expect(await getCurrentLabelFromStorage(CurrentProfile)).toBe('Adhoc Label')
  expect(await advanceCurrentLabelAfterSave('Adhoc Label', CurrentProfile)).toBe('Adhoc Label-1')
  expect(await getAssignedCableIds('Adhoc Label-1', 2, CurrentProfile)).toEqual([
    'Adhoc Label-1-1',
    'Adhoc Label-1-2',
  ])
  expect(await advanceCurrentLabelAfterSave('Adhoc Label-1-2', CurrentProfile)).toBe(
    'Adhoc Label-2',
  )
})

test.each([
  ['outside the list', SIMPLELABEL, 'Rack-1', 'Rack-1'],
  ['ad hoc', ADHOCLABEL, 'Rack-3-1', 'Rack-3-2'],
])('one result under a label that ends like a suffix, %s', async (_, scheme, label, expected) => {
  await openJob(APPEND_1_2, numbered, scheme, label)
  expect(await advanceCurrentLabelAfterSave(label, CurrentProfile)).toBe(expected)
})

test('a test that began before the last one was saved counts on from its own label', async () => {
  await openJob(APPEND_1_2, [], ADHOCLABEL, 'P-12-1')
  const tested = CurrentProfile
  expect(await advanceCurrentLabelAfterSave('P-12-1', tested)).toBe('P-12-2')
  expect(await advanceCurrentLabelAfterSave('P-12-2', tested)).toBe('P-12-3')
})

test('a job that is no longer current gets its label all the same', async () => {
  await openJob(undefined, numbered)
  const tested = CurrentProfile
  setCurrentProfile({ ...tested, ProfileName: 'Another job' })
  expect(await advanceCurrentLabelAfterSave('A-0001', tested)).toBe('A-0002')
  expect(await getCurrentLabelFromStorage(tested)).toBe('A-0002')
  expect(CurrentProfile.ProfileName).toBe('Another job')
  expect(CurrentProfile.LabelScheme.CurrentLabel).toBe('A-0001')
})

test('a job that was changed while its result was stored keeps the change', async () => {
  await openJob(undefined, numbered)
  const tested = CurrentProfile
  const Operator = 'Ada'
  await ProfileRepo.createProfile({ ...tested, Operator })
  const readLabelled = async () => {
    const job = await ProfileRepo.getProjectProfile(tested.Project.Name, tested.ProfileName)
    return [job.Operator, job.LabelScheme.CurrentLabel]
  }
  setCurrentProfile({ ...tested, ProfileName: 'A third job' })
  await advanceCurrentLabelAfterSave('A-0001', tested)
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
  expect(await advanceCurrentLabelAfterSave('A-0002', CurrentProfile)).toBe('A-0003')
})
