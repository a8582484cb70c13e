// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import type { InspectionRecord, InspectionSet } from '../../storage/inspectionSets'
import type { PageSize } from '../report'
import { buildInspectionPdfPages } from './InspectionPages'

beforeEach(() => void useMemoryPlatform())

/**
 * Parses what is printed into a document and, along the way, requires that the inspections make
 * exactly one HTML text, however many end faces they hold. The report has no job name on purpose,
 * which is why the summary expects "-" for the job.
 */
function print(inspections: InspectionSet, pageSize: PageSize = 'A4'): Document {
  const report = { projectName: 'Tower <1>', profileName: '', pageSize, printedAt: 1 }
  const [html, ...more] = buildInspectionPdfPages(inspections, 'A & B', report)
  expect(more).toEqual([])
  return new DOMParser().parseFromString(html!, 'text/html')
}

const texts = (parent: ParentNode, selector: string): string[] =>
  [...parent.querySelectorAll(selector)].map(element => element.textContent ?? '')
const rows = (page: Document, table: string): string[][] =>
  [...page.querySelectorAll(`${table} tbody tr`)].map(row => texts(row, 'th, td'))

/**
 * Each word of `zones` is one row written as "zone:criteria", and its position doubles as its
 * count. So "A:Scratches A:Defects" gives Scratches 0 with PASS and Defects 1 with FAIL. Whatever
 * `changes` holds replaces the whole field of that name, as it is spread last.
 */
const judged = (zones: string, changes: InspectionRecord = {}): InspectionRecord => ({
  probeSsid: 'TCH_1',
  verdict: { overall: 'FAIL', reasons: ['Scratch <A>', 'Dust'] },
  standard: { name: 'IEC', limitProfile: 'SM UPC' },
  details: {
    zoneTable: zones.split(' ').map((pair, count) => {
      const [zone, criteria] = pair.split(':')
      return { zone, criteria, count, result: count > 0 ? 'FAIL' : 'PASS' }
    }),
  },
  ...changes,
})

test('the findings of all end faces stand beside each other, each criterion once', () => {
  const page = print({
    Data_1_1: judged('A:Scratches A:Defects B:Defects'),
    Data_2_1: judged('A:Defects C:Defects', { probeSsid: 'PFI_2' }),
  })
  expect(texts(page, 'h1, h2')).toEqual(['Inspection: A & B', 'Inspection Details'])
  // The first end face brings three rows, the second finds A/Defects known and adds only
  // C/Defects. A row that one of them lacks has "-" for its count and result. The second row has
  // five cells instead of six because the cell of zone A is not repeated.
  expect(rows(page, '.zones')).toEqual([
    ['A', 'Scratches', '0', 'PASS', '-', '-'],
    ['Defects', '1', 'FAIL', '0', 'PASS'],
    ['B', 'Defects', '2', 'FAIL', '-', '-'],
    ['C', 'Defects', '-', '-', '1', 'FAIL'],
  ])
  const [one, other] = ['Fiber Number: 1 / Fiber End: 1', 'Fiber Number: 2 / Fiber End: 1']
  // The text of a cell joins its lines without a space, hence "TCH_1Fiber Number". The probes
  // differ and are told for each end face, while the equal limits are said once.
  expect(rows(page, '.summary')).toEqual([
    ['Project', 'Tower <1>'],
    ['Job', '-'],
    ['Probe', `${one}: TCH_1${other}: PFI_2`],
    ['Limit', 'SM UPC / IEC'],
  ])
  expect(texts(page.querySelector('.capture')!, 'p').slice(1)).toEqual([
    'Test Time: -',
    'Scratch <A>',
    'Dust',
  ])
})

test.each<[string, InspectionRecord['verdict']]>([
  ['only a picture was taken', { overall: 'INFO', infoReason: 'Dark' }],
  ['there is no verdict', { infoReason: 'Dark' }],
])('an end face of which %s has no findings', (_, verdict) => {
  const images = { original: { data: 'AAAA', format: 'png' } }
  // The zone table is still in this record. It must stay off the page because the verdict is INFO
  // or missing, and for the same reason the limit loses its "/ IEC".
  const page = print({ Data_2_1: judged('A:Scratches', { verdict, images }) })
  expect(texts(page, '.capture b')[1]).toBe('INFO')
  expect(texts(page, '.capture p').at(-1)).toBe('Dark')
  expect(page.querySelector('img')?.src).toBe('data:image/png;base64,AAAA')
  expect(rows(page, '.zones')).toEqual([])
  expect(rows(page, '.summary').at(-1)).toEqual(['Limit', 'SM UPC'])
})

test('three pictures and their findings are small enough for a sheet', () => {
  const record = judged('A:Scratches')
  const page = print({ Data_1_1: record, Data_1_2: record, Data_2_2: record }, 'Letter')
  const styles = page.querySelector('style')?.textContent
  // Three pictures are past the limit of two, so Letter gets its low pictures and the small type.
  // The eight columns are zone and criterion plus two for each of the three end faces.
  expect(styles).toMatch(/\.capture img {[^}]* height: 160px/)
  expect(styles).toMatch(/\.zones { font-size: 10px/)
  expect(page.querySelectorAll('.zones col')).toHaveLength(8)
})

test('without a record there is no page', () => {
  const report = { projectName: 'T', profileName: 'R', pageSize: 'A4', printedAt: 1 } as const
  expect(buildInspectionPdfPages(undefined, 'A', report)).toEqual([])
})
