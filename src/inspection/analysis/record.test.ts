import { JpegImage } from 'pdfjs-dist/image_decoders/pdf.image_decoders.mjs'
import { expect, test } from 'vitest'
import { readShippedFile } from '../../platform/assetFolder'
import { Profile, SmTable } from '../limitChoices'
import type { AnalysisOptions } from '../session'
import type { Mark } from './marks'
import { writeRecord } from './record'
import { inspect, type Sight } from './sight'

const write = (sight: Sight, options: AnalysisOptions = {}) => writeRecord('AAAA', sight, options)

async function lookAtDemo(name: string): Promise<Sight> {
  const image = new JpegImage()
  image.parse(await readShippedFile(`inspection/${name}.jpg`))
  const { width, height } = image
  return inspect({ width, height, data: image.getData({ width, height, forceRGBA: true }) })
}

test.each([
  ['inspection-demo', 'PASS', 'A.1', []],
  ['inspection-demo-2', 'PASS', 'A.2', []],
  ['inspection-demo-4', 'PASS', 'A.2', ['B scratches ≤ 3 µm: 1', 'B defects 2 … 5 µm: max 5: 2']],
  ['inspection-demo-5', 'FAIL', 'A.2', ['A scratches > 3 µm: none: 1']],
  ['inspection-demo-6', 'FAIL', 'A.1', ['A defects > 5 µm: none: 2']],
])('the picture %s is a %s by table %s', async (name, overall, table, findings) => {
  const { record } = write(await lookAtDemo(name))
  expect(record).toMatchObject({ verdict: { overall }, standard: { table } })
  const found = record.details!.zoneTable!.filter(({ count }) => count)
  const lines = found.map(({ zone, criteria, count }) => `${zone} ${criteria}: ${count}`)
  if (overall === 'PASS') expect(lines).toEqual(findings)
  else expect(lines).toEqual(expect.arrayContaining(findings))
})

const mark = (changes: Partial<Mark>): Mark => ({
  kind: 'defect',
  x: 0,
  y: 0,
  near: 0,
  size: 4,
  length: 4,
  width: 4,
  turn: 0,
  ...changes,
})

const sight = (changes: Partial<Sight> = {}): Sight => ({
  width: 640,
  height: 480,
  face: { x: 320, y: 240.04, umPerPx: 0.5, blur: 2 },
  core: 'SINGLE_MODE',
  marks: [],
  ...changes,
})

test('a record says what was found, by which limit and where', () => {
  const scratch = mark({ kind: 'scratch', near: 20, x: 20, length: 12, size: 1 })
  const marks = [mark({}), mark({ near: 70, size: 12 }), scratch]
  const { record } = write(sight({ marks }), {
    fiberNo: 2,
    probeSsid: 'TCH_1',
  })
  expect(record).toMatchObject({
    verdict: {
      overall: 'FAIL',
      zoneA: 'FAIL',
      zoneB: 'PASS',
      reasons: ['Zone A, defects > 3 µm: 1 found, 0 allowed'],
    },
    standard: { table: 'A.2', limitProfile: 'SM-PC (RL ≥ 26 dB)' },
    details: {
      standardLine: 'IEC 61300-3-35 Ed. 2, A.2',
      additionalInfo: [
        { zone: 'D', particle: '5 … 10 µm', count: 0 },
        { zone: 'D', particle: '> 10 µm', count: 1 },
      ],
    },
    display: { crop: { left: 20, top: -60, width: 600, height: 600 } },
    images: { original: { data: 'AAAA', width: 640, height: 480 } },
    fiber: { contactZoneFullyVisible: false },
    probeSsid: 'TCH_1',
    FiberNo: 2,
    FiberEnd: 1,
  })
  expect(record.details).not.toHaveProperty('limitLine')
  expect(record.details!.zoneTable!.map(({ zone, criteria }) => `${zone} ${criteria}`)).toEqual([
    'A scratches ≤ 3 µm: max 2',
    'A scratches > 3 µm: none',
    'A defects ≤ 3 µm: max 2',
    'A defects > 3 µm: none',
    'B scratches ≤ 3 µm',
    'B scratches > 3 µm: max 3',
    'B defects ≤ 2 µm',
    'B defects 2 … 5 µm: max 5',
    'B defects > 5 µm: none',
  ])
  expect(record.overlays!.map(({ role, radiusPx }) => `${role} ${radiusPx}`)).toEqual([
    'contact 250',
    'zoneB 115',
    'zoneA 25',
    'defect 8',
    'scratch 2',
    'scratch 2',
    'scratch 2',
  ])
})

test('a picture without a face has a reason and no details', () => {
  const { record, advisory } = write(sight({ face: undefined, trouble: 'NO_FACE', core: 'UNSEEN' }))
  expect(record).toMatchObject({
    verdict: { overall: 'INFO', infoReason: expect.stringContaining('No end face found') },
    display: { crop: { left: 0, top: 0, width: 640, height: 480 } },
    overlays: [],
  })
  expect(record).not.toHaveProperty('details')
  expect(advisory).toBeUndefined()
})

const dirt = mark({ near: 80, size: 12 })
const unseen = { core: 'UNSEEN' } as const
test.each<[string, Partial<Sight>, AnalysisOptions, string, string | undefined]>([
  ['a multimode core', { core: 'MULTIMODE' }, { jobType: 'SINGLEMODE' }, 'A.1', undefined],
  ['a single-mode core', {}, { smTable: SmTable.A5_APC, jobType: 'MULTIMODE' }, 'A.5', undefined],
  ['no core in a multimode job', unseen, { jobType: 'MULTIMODE' }, 'A.1', undefined],
  ['no core in a single-mode job', unseen, { jobType: 'SINGLEMODE' }, 'A.2', undefined],
  ['no core in an unknown job', unseen, {}, 'A.2', 'The core does not show'],
  ['a chosen limit', unseen, { forcedProfile: Profile.SM_PC_45 }, 'A.4', undefined],
  ['a size near the limit', { marks: [mark({ size: 2.8 })] }, {}, 'A.2', 'Close to the limit'],
  ['dirt on the ferrule', { marks: [dirt] }, {}, 'A.2', 'There is dirt'],
  ['dirt everywhere', { marks: [dirt, mark({ size: 9 })] }, {}, 'A.2', undefined],
])('%s leads to a limit and to advice', (_, seen, options, table, advice) => {
  const { record, advisory } = write(sight(seen), options)
  expect(record.standard!.table).toBe(table)
  expect(advisory?.slice(0, advice?.length)).toBe(advice)
})
