/*
 * Checks which documents the report functions hand to the PDF writer and in what order, without
 * making a PDF. The mocked writer reads every document into `sources` and notes its subjects in
 * `documents`, which most expectations look at. Results, inspections and labels are stored on a
 * platform in memory that is set up before each test. The last test is about the choice of the
 * logo alone.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileType } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import type { AnyTestResult } from '../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { FiberInspectionRecords } from '../repositories/inspectionRecords'
import { writeLabels } from '../repositories/labelFiles'
import { copperResult } from '../results/copperFixture'
import { damage, fiberName, jobOf } from './jobFixture'
import { getMpoCompanyLogoUri } from './logo'
import { writePdfReport } from './pdf/writePdf'
import { generatePdfReport, generateProjectPdfReport } from './pdfReport'
import { fiberResult, mpoFiber, mpoResult } from './resultFixtures'

// A browser has to lay the pages out.
vi.mock('./pdf/writePdf', () => ({ writePdfReport: vi.fn() }))

let phone: MemoryPlatform
/** What each document is about, in their order. */
let documents: string[]

/** The documents themselves. */
let sources: string[]
/** What only the pages of fiber, copper and MPO results say. */
const findings = ['Reference Power', 'Pair 1-2', 'Delay Skew']

/**
 * Each match runs to the next tag. The set in `beforeEach` drops repeats and `join` puts commas
 * between, so a page with two cables reads "Cable ID: A,Cable ID: B".
 */
const subjects = /Statistical Summary|Cable ID: [^<]*|Inspection: [^<]*/g

beforeEach(() => {
  phone = useMemoryPlatform()
  setCurrentSettingsInfo({})
  documents = []
  sources = []
  vi.mocked(writePdfReport).mockImplementation(async (pages, { name }) => {
    for await (const html of pages) {
      sources.push(html)
      documents.push([...new Set(html.match(subjects))].join())
    }
    // Like the real writer, the mock gives no path when no document came.
    return documents.length > 0 ? `${name}.pdf` : undefined
  })
})

/**
 * Copies the fixture down to the cable, whose id is the one that the page prints.
 */
function resultOf(label: string): AnyTestResult {
  const { ProjectProfileDetail: job, ...result } = fiberResult()
  const Cable = { ...job.Cable, CableId: label }
  return { ...result, ProjectProfileDetail: { ...job, Cable } }
}

const storeRiser = (...labels: string[]) =>
  jobOf(
    'Riser',
    ProfileType.MMF,
    Object.fromEntries(labels.map(label => [fiberName(label), resultOf(label)])),
  )

const inspect = (label: string) =>
  FiberInspectionRecords.saveInspectionRecord('Tower', 'Riser', label, {
    verdict: { overall: 'PASS' },
  })

test('a report has the statistics first, and after each result what was seen on its ends', async () => {
  await storeRiser('A', 'B', 'C', 'D')
  await inspect('B')
  await inspect('E')
  await damage('Riser', fiberName('C'))
  await writeLabels({ ProjectName: 'Tower', ProfileName: 'Riser' }, ['A', 'B', 'C', 'D', 'E'])
  // No labels, so no new results: the job is taken once inspections, damage and labels are in
  // place.
  const job = await storeRiser()
  const order = ['A', 'B', 'C', 'D', 'E']
  const fileList = job.fileList.toSorted(
    (one, other) => order.indexOf(one.LabelName) - order.indexOf(other.LabelName),
  )
  const shares: number[] = []
  const outcome = await generatePdfReport(
    { ...job, fileList },
    { includeStatistics: true, onProgress: share => shares.push(share) },
  )
  expect(outcome).toEqual({ path: 'Tower_Riser.pdf', unreadable: ['C'] })
  // A and B share a page, which the inspection of B ends. C is damaged and appears only in
  // `unreadable`. E has an inspection but no result.
  expect(documents).toEqual([
    'Statistical Summary',
    'Cable ID: A,Cable ID: B',
    'Inspection: B',
    'Cable ID: D',
    'Inspection: E',
  ])
  // The mock never calls `onProgress`, so this 1 has to come from the report itself.
  expect(shares.at(-1)).toBe(1)

  documents = []
  await generatePdfReport({ ...job, fileList }, { includeInspections: false })
  // With no inspection in between, all three results fit into one document.
  expect(documents).toEqual(['Cable ID: A,Cable ID: B,Cable ID: D'])
})

test('a cord that is reported has its page, and is in none of the figures', async () => {
  await writeLabels({ ProjectName: 'Tower', ProfileName: 'Riser' }, ['A', 'B'])
  const job = await jobOf('Riser', ProfileType.MMF, {
    [fiberName('A')]: resultOf('A'),
    [`${fiberName('B')}$&TRC Test`]: resultOf('B'),
  })
  await generatePdfReport(job, { includeStatistics: true })
  expect(documents).toEqual(['Statistical Summary', 'Cable ID: A,Cable ID: B'])
  // Takes the first table body. The dot does not match a line break, so the body has to stand on
  // one line.
  const [brief] = sources[0]!.match(/<tbody>.*?<\/tbody>/)!
  // Only cells that hold nothing but digits are taken; labels and units are passed over.
  expect(brief.match(/(?<=<td>)\d+(?=<)/g)).toEqual(['1', '0', '1'])
  expect(sources[0]).toContain('Cable Length (m). 10-11: 1,')
})

test('what cannot be printed is named, and the rest is reported', async () => {
  // The file itself can be read; it is the empty network that makes its page fail.
  const odd = { ...resultOf('B'), Networks: [{}] } as unknown as AnyTestResult
  const job = await jobOf('Riser', ProfileType.MMF, {
    [fiberName('A')]: resultOf('A'),
    [fiberName('B')]: odd,
  })
  const { unreadable } = await generatePdfReport(job, { includeStatistics: true })
  // The job has no list of labels, without which nobody knows how it stands.
  expect(unreadable).toEqual(['Statistical Summary of Test Results', 'B'])
  expect(documents).toEqual(['Cable ID: A'])
})

test('results of several kinds in one job each have their own page', async () => {
  const job = await jobOf('Riser', ProfileType.MMF, {
    [fiberName('A')]: resultOf('A'),
    [fiberName('B')]: copperResult(),
    [fiberName('C')]: mpoResult([mpoFiber(1)]),
  })
  const { fileList } = job
  const byLabel = fileList.toSorted((one, other) => (one.LabelName < other.LabelName ? -1 : 1))
  expect((await generatePdfReport({ ...job, fileList: byLabel })).unreadable).toEqual([])
  // Each document is reduced to the findings it contains. Exactly one each shows that every kind
  // has its own page and that nothing slips into another.
  expect(sources.map(html => findings.filter(text => html.includes(text)))).toEqual([
    ['Reference Power'],
    ['Pair 1-2'],
    ['Delay Skew'],
  ])
})

test('nothing is made when nothing can be read', async () => {
  const job = await storeRiser('A')
  await damage('Riser', fiberName('A'))
  expect(await generatePdfReport(job)).toEqual({ path: undefined, unreadable: ['A'] })
})

test('a single result gives the report its label, and all jobs of projects are in one file', async () => {
  const job = await storeRiser('A_1/2')
  const names = async (...jobs: (typeof job)[]) => [
    (await generatePdfReport(job)).path,
    (await generateProjectPdfReport(jobs, { sharedFileName: 'Tower_Report' })).path,
  ]
  // The underscore of the label becomes `_U` and its slash `_2F`, so "A_1/2" ends as `A_U1_2F2`
  // and cannot be taken for a folder.
  expect(await names(job, { ...job, profileName: 'Gone' })).toEqual([
    'Tower_Riser_A_U1_2F2.pdf',
    'Tower_Report.pdf',
  ])
  // An "ü" takes two bytes in UTF-8, so the two names alone come to 140 + 140 = 280 bytes, more
  // than the 200 that the path must stay below.
  const long = { ...job, projectName: 'ü'.repeat(70), profileName: 'j'.repeat(140) }
  const { path } = await generatePdfReport(long)
  expect(path).toMatch(/^ü+_j+_\w{6}_A_U1_2F2\.pdf$/)
  expect(new TextEncoder().encode(path).length).toBeLessThan(200)
  // The added "2" stands at the very end of a name that gets cut. The six characters in the path
  // must therefore depend on the full name, or two jobs would share a file.
  expect(await names({ ...long, profileName: `${long.profileName}2` })).not.toContain(path)
})

test('the logo of a job comes before that of the company, and the app has one for all others', async () => {
  const job = { projectName: 'Tower', profileName: 'Riser' }
  // Nothing is stored yet, so this is the app's own logo, kept to compare with below.
  const own = await getMpoCompanyLogoUri(job)
  expect(own).toMatch(/^data:image\/svg/)
  await phone.files.write('Marvex/Projects/companyLogo.jpg', 'company')
  expect(atob((await getMpoCompanyLogoUri(job)).split('base64,')[1]!)).toBe('company')
  await phone.files.write('Marvex/Projects/Tower/Riser/companyLogo.png', 'job')
  expect(atob((await getMpoCompanyLogoUri(job)).split('base64,')[1]!)).toBe('job')
  // Only the next read fails. The expected answer is the app's logo and not the company's,
  // although that one is still stored.
  vi.spyOn(phone.files, 'readBytes').mockRejectedValueOnce(new Error('EIO'))
  expect(await getMpoCompanyLogoUri(job)).toBe(own)
})
