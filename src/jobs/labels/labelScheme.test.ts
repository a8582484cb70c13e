/*
 * Runs the label draft against a platform held in memory and compares the scheme of the current
 * job with what its files then hold. `save` opens a fresh draft on the job, changes it and saves
 * it; `readStored` reads back the labels and the one at which the tests go on. Both work on
 * `CurrentProfile`, which is set anew before each test, so several saves within one test build on
 * each other.
 */
import { beforeEach, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, ProfileType, Status } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { strings } from '../../i18n/strings'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { pathOfJob } from '../../repositories/jobFiles'
import { readLabels } from '../../repositories/labelFiles'
import { LabelsRepo } from '../../repositories/labelsRepo'
import { generateFileName } from '../../repositories/resultNames'
import { filePlaces } from '../../storage/filePlaces'
import { StorageManager } from '../../storage/storageManager'
import { persistCurrentLabel } from '../../testRun/labelAdvance'
import { openLabelScheme, type SchemeValues, validateSimpleLabelFields } from './labelScheme'

const { SIMPLELABEL, IMPORTLABEL, ADHOCLABEL } = LabelSchemeType

let platform: MemoryPlatform

beforeEach(() => {
  platform = useMemoryPlatform()
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
})

/**
 * Values that are not in `changes` come from the job as it was last saved, since the draft is
 * opened anew at each call.
 */
async function save(changes: Partial<SchemeValues>) {
  const draft = openLabelScheme(CurrentProfile)
  draft.change(changes)
  const isSaved = await draft.save()
  return { isSaved, faults: draft.state.read().faults.map(({ field, text }) => [field, text]) }
}

/**
 * Goes to the files and not to `CurrentProfile`, so that a test can show that the two agree.
 */
const readStored = async () => {
  const path = pathOfJob(CurrentProfile)
  const { CurrentLabel } = await new StorageManager().readFile(ActionFileType.CURRENTLABEL, path)
  return [await readLabels(path), CurrentLabel]
}

const texts = strings.LABLESCHEME

// The later rows have ends that are fine by themselves and fail as a pair: A-010 to A-001 by its
// order, A-001 to Rack-3 by its pattern, and A-000000 to A-900000 by its 900,001 labels.
test.each([
  ['', 'A-1', ['start', texts.STARTFORMATVALIDATION]],
  ['A$&1', 'A-1', ['start', texts.STARTFORMATVALIDATION]],
  ['漢'.repeat(59) + 1, 'A-1', ['start', texts.STARTFORMATVALIDATION]],
  ['A-1', 'Rack', ['end', texts.ENDFORMATVALIDATION]],
  ['A-010', 'A-001', ['end', texts.STARTENDRANGEVALIDATION]],
  ['A-001', 'Rack-3', ['end', texts.STARTENDFORMATMATCHVALIDATION]],
  ['A-000000', 'A-900000', ['end', 'A job can have 100,000 labels.']],
])('%s to %s is no range', (start, end, fault) => {
  const found = validateSimpleLabelFields({ start, end })
  expect(found.map(({ field, text }) => [field, text])).toEqual([fault])
})

test('each kind of scheme gives the job its labels, and a range is kept for other jobs', async () => {
  // The spaces around the name and both ends must be gone in the record as well as in the labels.
  await save({ name: ' Hall ', start: 'H-1 ', end: ' H-3' })
  expect(CurrentProfile.LabelScheme).toMatchObject({ Name: 'Hall', Start: 'H-1', End: 'H-3' })
  expect(await readStored()).toEqual([['H-1', 'H-2', 'H-3'], 'H-1'])
  expect((await LabelsRepo.getAllLable()).map(({ Name }) => Name)).toEqual(['Hall'])

  // Z before Y shows that a list keeps its own order: Start is its first label and End its last,
  // with no sorting.
  await save({ type: IMPORTLABEL, listName: 'Roof 1.2', labels: ['Z', 'Y'] })
  expect(CurrentProfile.LabelScheme).toMatchObject({ Name: 'Roof 1.2', Start: 'Z', End: 'Y' })
  expect(await readStored()).toEqual([['Z', 'Y'], 'Z'])
  // A save without changes must bring the name of the list back from the job.
  await save({})
  expect(CurrentProfile.LabelScheme?.Name).toBe('Roof 1.2')

  await save({ type: ADHOCLABEL })
  expect(CurrentProfile.LabelScheme).toMatchObject({ Name: 'Ad Hoc', Start: '', DataArray: [] })
  expect(await readStored()).toEqual([[], ''])

  // The job has no range at this point, so the draft offers the ends of `LabelInfo`.
  await save({ type: SIMPLELABEL })
  expect(CurrentProfile.LabelScheme).toMatchObject({ Name: 'Simple', End: 'A-5000' })
  expect(CurrentProfile.LabelScheme).not.toHaveProperty('DataArray')
})

// A-0004 outlives a longer range, but a range that ends at A-0003 no longer has it, so the tests
// begin again at A-0001.
test.each([
  ['saved as they were', { name: 'Other' }, 'A-0004'],
  ['more than before', { end: 'A-0020' }, 'A-0004'],
  ['too few for it', { end: 'A-0003' }, 'A-0001'],
])('with labels that are %s, the job and its tests go on together', async (_, changes, label) => {
  await save({ end: 'A-0009' })
  await persistCurrentLabel('A-0004', CurrentProfile)
  await save(changes)
  expect(CurrentProfile.LabelScheme?.CurrentLabel).toBe(label)
  expect((await readStored())[1]).toBe(label)
})

// In the second row A-0003 is still free, yet the user's choice of A-0001 stands. In the third,
// B-0001 is in neither range, so the first label without a result is taken, which is A-0002.
test.each([
  ['at the first new one when all others are tested', 'A-0001', [1, 2, 3], 'A-0004'],
  ['at the used one that its user chose for a retest', 'A-0001', [1, 2], 'A-0001'],
  ['at a free one when theirs has gone', 'B-0001', [1, 3], 'A-0002'],
])('with more labels the tests go on %s', async (_, chosen, tested, next) => {
  await save({ end: 'A-0003' })
  const storage = new StorageManager()
  for (const number of tested) {
    const label = `A-000${number}`
    const TestResultName = generateFileName({ label, status: Status.PASS, timeStamp: number })
    const place = filePlaces[ActionFileType.TESTRESULT]!
    // The file stays empty, as its name alone marks the label as tested.
    await storage.changer.writeText(place({ ...pathOfJob(CurrentProfile), TestResultName }), '')
  }
  await persistCurrentLabel(chosen, CurrentProfile)
  await save({ end: 'A-0005' })
  expect(CurrentProfile.LabelScheme?.CurrentLabel).toBe(next)
  expect((await readStored())[1]).toBe(next)
})

test('the job and its tests go on at the same label while a list keeps its ends', async () => {
  await save({ type: IMPORTLABEL, listName: 'Roof', labels: ['A-1', 'A-02', 'A-4'] })
  await persistCurrentLabel('A-02', CurrentProfile)
  // A-02 is gone, but A-2 has its place, the second of three between the same ends.
  await save({ labels: ['A-1', 'A-2', 'A-4'] })
  expect(CurrentProfile.LabelScheme?.CurrentLabel).toBe('A-2')
  expect(await readStored()).toEqual([['A-1', 'A-2', 'A-4'], 'A-2'])
  // The list left a label out, which the range has.
  await save({ type: SIMPLELABEL, name: 'Roof', start: 'A-1', end: 'A-4' })
  expect(CurrentProfile.LabelScheme?.CurrentLabel).toBe('A-2')
  expect(await readStored()).toEqual([['A-1', 'A-2', 'A-3', 'A-4'], 'A-2'])
})

test.each<[missing: string, changes: Partial<SchemeValues>, faults: string[][]]>([
  ['a name', { name: ' ' }, [['name', 'Please fill all value']]],
  ['a list', { type: IMPORTLABEL }, [['labels', texts.FILEISNOTUPLOADEDPLEASEUPLOADFILEAGAIN]]],
])('without %s nothing is saved', async (_, changes, faults) => {
  const before = CurrentProfile
  expect(await save(changes)).toEqual({ isSaved: false, faults })
  // Compares identity, so a refused save may not even put an equal copy in place of the job.
  expect(CurrentProfile).toBe(before)
})

test('a job that cannot be written keeps its labels', async () => {
  const before = CurrentProfile.LabelScheme
  platform.files.apply = () => Promise.reject(new Error('full'))
  // A failed write is no fault of a field: the save answers false and the list of faults stays
  // empty.
  expect(await save({ end: 'A-0003' })).toEqual({ isSaved: false, faults: [] })
  expect(CurrentProfile.LabelScheme).toEqual(before)
})
