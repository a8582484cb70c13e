/*
 * Checks how the verdict of a label follows from the result files stored for a job, both in the
 * loaded list and for a single label. Each test writes the job's labels, stores results as empty
 * files whose names say everything, and then reads. The memory platform is set up before each
 * test, so no real storage is touched.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  ActionFileType,
  LabelSchemeType,
  Status,
  TestOptionDetails,
  TestOptionType,
} from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import type { ProjectProfileModel } from '../../core/records'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { pathOfJob } from '../../repositories/jobFiles'
import { writeLabels } from '../../repositories/labelFiles'
import { generateFileName, generateInspectionName } from '../../repositories/resultNames'
import { MarvexFileManager } from '../../storage/fileManager'
import { filePlaces } from '../../storage/filePlaces'
import { readLastVerdict } from '../../testRun/lastVerdicts'
import { loadJobLabels } from './jobLabels'

const { PASS, PASS_BORDER, FAIL } = Status

const listed: ProjectProfileModel = {
  ...CurrentProfile,
  LabelScheme: { ...CurrentProfile.LabelScheme, LabelSchmeType: LabelSchemeType.IMPORTLABEL },
}
/**
 * Same job with typed labels in place of a list; spreading keeps all else equal.
 */
const typed: ProjectProfileModel = {
  ...listed,
  LabelScheme: { ...listed.LabelScheme, LabelSchmeType: LabelSchemeType.ADHOCLABEL },
}
/**
 * Here a label stands for two fibers, so Rack has its results under Rack-1 and Rack-2.
 */
const typedPairs: ProjectProfileModel = {
  ...typed,
  TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID,
  TestOptionDetails: TestOptionDetails.APPEND_1_2,
}

/**
 * Results have the same time unless a case gives one, so only cases about repeated tests need to.
 */
const resultOf = (label: string, status: Status, timeStamp = 1, isCord = false) =>
  generateFileName({ label, status, timeStamp, isCord })

async function storeResults(names: readonly string[]): Promise<void> {
  for (const TestResultName of names) {
    // Stored under the path of the listed job for all tests. The typed jobs are found there too,
    // as they differ from it only in label scheme and test options.
    const path = filePlaces[ActionFileType.TESTRESULT]!({ ...pathOfJob(listed), TestResultName })
    await MarvexFileManager.writeText(path, '')
  }
}

beforeEach(() => {
  useMemoryPlatform()
})

// The last test is found by time, not by position: 20 is later than 3, although "3" sorts after
// "20" as text. For a pair, the last result of each fiber is taken first and then the worse of the
// two: A-1-A failed at 1 but passed with a border at 2, A-1-B passed at 2, so the pair has the
// bordered pass.
test.each([
  ['its last test', [resultOf('A-1', FAIL, 20), resultOf('A-1', PASS, 3)], FAIL],
  ['the worse fiber of a pair', [resultOf('A-1-A', PASS), resultOf('A-1-B', FAIL)], FAIL],
  [
    'a pair that was tested again',
    [resultOf('A-1-A', FAIL), resultOf('A-1-A', PASS_BORDER, 2), resultOf('A-1-B', PASS, 2)],
    PASS_BORDER,
  ],
  ['no cord', [resultOf('A-1', PASS, 1, true)], undefined],
  ['no inspection alone', [generateInspectionName('A-1', PASS, 1)], undefined],
  ['none of longer labels', [resultOf('A-1 left', PASS), resultOf('A-10', PASS)], undefined],
])('a label has the verdict of %s, in the list and beside it', async (_, results, verdict) => {
  // Two more labels begin like A-1, so a comparison by mere beginning would give it their results.
  await writeLabels(pathOfJob(listed), ['A-1', 'A-1 left', 'A-10'])
  await storeResults(results)
  expect((await loadJobLabels(listed))[0]).toEqual({ LabelName: 'A-1', TestStatus: verdict })
  expect(await readLastVerdict('A-1', listed)).toBe(verdict)
})

test('one fiber of a pair has its own verdict', async () => {
  await writeLabels(pathOfJob(listed), ['A-1'])
  await storeResults([resultOf('A-1-A', PASS), resultOf('A-1-B', FAIL)])
  // The pair as a whole would have failed because of A-1-B; asked for by itself, A-1-A keeps its
  // pass.
  expect(await readLastVerdict('A-1-A', listed)).toBe(PASS)
})

// The same two files are read in two ways. As plain labels, Rack-1 has its own pass and Rack has
// nothing; as pairs, Rack gets the worse of both fibers, and Rack-1 is no label of its own.
test.each([
  ['under itself', typed, 'Rack-1', PASS],
  ['not under one that begins like it', typed, 'Rack', undefined],
  ['with both its fibers', typedPairs, 'Rack', FAIL],
  ['not as the fiber of another', typedPairs, 'Rack-1', undefined],
])('a typed label is known %s', async (_, job, label, verdict) => {
  await writeLabels(pathOfJob(job), [])
  await storeResults([resultOf('Rack-1', PASS), resultOf('Rack-2', FAIL)])
  expect(await readLastVerdict(label, job)).toBe(verdict)
})
