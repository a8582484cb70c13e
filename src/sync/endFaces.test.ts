/*
 * Runs searchEndFaces on a platform in memory and checks when the results that stay can stand in
 * for one that goes. Each row of the table writes its files, then asks about a name whose own text
 * always holds the same two pictures; the answer is yes only if both are covered. The last test
 * counts reads, to show that file names alone rule out nearly everything.
 */
import { beforeEach, expect, test } from 'vitest'
import { LabelSchemeType, TestOptionDetails, TestOptionType } from '../core/constants'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { watchFiles } from '../platform/standIns/watchedFiles'
import { searchEndFaces } from './endFaces'

/**
 * Made anew before each test, so the files of one row cannot answer for the next.
 */
let platform: ReturnType<typeof useMemoryPlatform>
const folder = 'Projects/Tower/Riser/TestResults'

const fileOf = (InspectionData: object, PJD = {}) =>
  JSON.stringify({ Data: { PJD }, InspectionData })
/**
 * Goes into a file as PJD, from which the search takes the job when it works out the cable behind
 * a fiber's label.
 */
const typedPair = {
  TO: TestOptionType.DUPLEXFIBER_SEPARATEID,
  TOD: TestOptionDetails.APPEND_1_2,
  LS: { LST: LabelSchemeType.ADHOCLABEL },
}
/**
 * The time is also what identifies a picture: two records with equal timestamps count as the same
 * one, whatever slot file they come from.
 */
const seen = (timestamp: number) => ({ timestamp, verdict: { overall: 'PASS' } })
const [first, second, later] = [
  seen(1_760_000_000_000),
  seen(1_760_000_060_000),
  seen(1_760_000_120_000),
]

const both = fileOf({ Data_1_1: first, Data_2_1: second })
const alone = 'I1$&A$&Pass$&7.json'

beforeEach(async () => {
  platform = useMemoryPlatform()
  await platform.files.makeFolder(`Marvex/${folder}`)
})

// The rows turn on two rules: a picture covers an end if it has the same timestamp, or a later one
// under the same cable. So "later" in place of "first" passes for A but not for B, and "first" in
// place of "second" is too early. A label or a time stamp shared between the names decides whether
// a file is looked at.
test.each<[string, string, Record<string, string>, boolean]>([
  ['the test of its label', alone, { 'FI1$&A$&Pass$&3$&8$&1000.json': both }, true],
  [
    'those of its fibers',
    alone,
    {
      'FI1$&A-1$&Pass$&3$&8$&1000.json': fileOf({ Data_1_1: first }),
      'FI1$&A-2$&Pass$&3$&8$&1000.json': fileOf({ Data_2_1: second }),
    },
    true,
  ],
  [
    'a test that has got another label',
    'FI1$&A$&Pass$&3$&8$&1000.json',
    { 'FI1$&B$&Pass$&3$&8$&1000.json': both },
    true,
  ],
  [
    'a test after which an end was looked at again',
    alone,
    { 'FI1$&A$&Pass$&3$&8$&1000.json': fileOf({ Data_1_1: later, Data_2_1: second }) },
    true,
  ],
  [
    'no test that has an earlier picture',
    alone,
    { 'FI1$&A$&Pass$&3$&8$&1000.json': fileOf({ Data_1_1: first, Data_2_1: first }) },
    false,
  ],
  [
    'no later picture of the other cable of a test',
    'FI1$&A$&Pass$&3$&8$&1000.json',
    { 'FI1$&B$&Pass$&3$&8$&1000.json': fileOf({ Data_1_1: later, Data_2_1: later }) },
    false,
  ],
  [
    'no later picture of the pair whose fiber has the label of the next pair',
    'I1$&A-1$&Pass$&7.json',
    {
      'FI1$&A-1$&Pass$&3$&8$&1000.json': fileOf({ Data_1_1: later }, typedPair),
      'FI1$&A-1-2$&Pass$&3$&9$&1000.json': fileOf({ Data_2_1: second }, typedPair),
    },
    false,
  ],
  ['no test of another cable', alone, { 'FI1$&B$&Pass$&3$&8$&1000.json': both }, false],
  [
    'no test with records that were changed outside the app',
    alone,
    { 'FI1$&A$&Pass$&3$&8$&1000.json': both.replace('{', '{"inspectionChecksum":"1",') },
    false,
  ],
  ['no broken file', alone, { 'FI1$&A$&Pass$&3$&8$&1000.json': '{' }, false],
])('end faces are found in %s', async (_, name, files, areShown) => {
  for (const [file, text] of Object.entries(files)) {
    await platform.files.write(`Marvex/${folder}/${file}`, text)
  }
  const search = searchEndFaces(folder, Object.keys(files))
  expect(await search(name, async () => both)).toBe(areShown)
  // A text that cannot be read must give no rather than an error, even where the first question
  // was answered with yes.
  expect(await search(name, () => Promise.reject(new Error('EIO')))).toBe(false)
})

test('of thousands of results only those are read that can have the end faces', async () => {
  const tested = (label: number) => `FI1$&L${label}$&Pass$&3$&${label}$&1000.json`
  // Only this one of the 5,000 listed files exists; the others are mere names.
  await platform.files.write(`Marvex/${folder}/${tested(7)}`, both)
  let reads = 0
  platform.files = watchFiles(platform.files, ({ isChange }) => {
    if (!isChange) reads++
  })
  const search = searchEndFaces(
    folder,
    Array.from({ length: 5000 }, (_, label) => tested(label)),
  )
  const found: number[] = []
  // The M labels occur in no listed name, so those questions end before any file is opened. Only
  // L7 leads to a file, which makes one read in all.
  for (let label = 0; label < 5000; label++) {
    // Only one of the cables was inspected under its own label.
    const name = label === 7 ? 'I1$&L7$&Pass$&x.json' : `I1$&M${label}$&Pass$&x.json`
    if (await search(name, async () => both)) found.push(label)
  }
  expect(found).toEqual([7])
  expect(reads).toBe(1)
})
