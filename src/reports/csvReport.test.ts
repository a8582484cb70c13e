/*
 * Runs the CSV reports from saved results to the written file, on a platform that is held in
 * memory. A test first saves a job with jobOf, may then damage files or add inspections, and only
 * then makes the report, whose file it reads back and compares. The tests share the variable for
 * the files, which is set anew before each of them. Besides the content they check what is left
 * behind when a report is empty, fails or is cancelled.
 */
import Papa from 'papaparse'
import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileType } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import type { Files } from '../platform/files'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { exportProjects } from '../repositories/archiving'
import { discardExports } from '../repositories/exports'
import { FiberInspectionRecords } from '../repositories/inspectionRecords'
import { copperResult } from '../results/copperFixture'
import type { InspectionRecord } from '../storage/inspectionSets'
import { generateCsvReport, generateProjectCsvReport } from './csvReport'
import { damage, fiberName, jobOf } from './jobFixture'
import { nameOfProjectReport } from './reportNames'
import { fiberResult, mpoFiber, mpoResult, port } from './resultFixtures'

let files: Files

// The settings are module state that outlives a test, so they are reset along with the platform.
beforeEach(() => {
  files = useMemoryPlatform().files
  setCurrentSettingsInfo({})
})

/**
 * Reports are put together in this folder. Anything still in it after a report is a piece that was
 * not cleaned up.
 */
const isEmptied = async () => (await files.list('Marvex/temp/reports')).length === 0

/**
 * Parsing must give no errors, so broken quoting fails here and not in a later comparison. Cells
 * come back as texts, numbers included, and the byte order mark is not part of the first header.
 */
const rowsOf = async (path: string | undefined) => {
  const { data, errors } = Papa.parse<string[]>(await files.readText(path!))
  expect(errors).toEqual([])
  return data
}

test('the results of a job are written but for the one that is damaged, which is named', async () => {
  const job = await jobOf('Riser', ProfileType.MMF, {
    [fiberName('A-0001')]: fiberResult(),
    [fiberName('A-0002')]: fiberResult(),
    [fiberName('A-0003')]: fiberResult(),
  })
  // Damaged only after the job was listed, so the report still finds the name in its list and
  // fails when it reads the content.
  await damage('Riser', fiberName('A-0002'))
  const shares: number[] = []
  const { path, unreadable } = await generateCsvReport(job, {
    includeInspections: false,
    onProgress: share => shares.push(share),
  })
  // The month may have three or four letters, as in Sep or Sept.
  expect(path).toMatch(/^MultipleTestdata_\d\d_[A-Z][a-z]{2,3}_\d{4}_\d\d-\d\d-\d\d\.csv$/)
  expect(unreadable).toEqual(['A-0002'])
  const text = await files.readText(path!)
  // The s flag lets the dot run across lines, so the last part checks the end of the whole file:
  // it must not end in a line break.
  expect(text).toMatch(
    /^\uFEFF"Label","Time","Status","Length","Delay","OP_AMP1_Gain_1300_M",.*[^\n]$/s,
  )
  // A header and two rows. A line break at the end would add an empty fourth part.
  expect(text.split('\n')).toHaveLength(3)
  expect(text.split('\n')[1]).toMatch(/^"A-0001","05\/03\/2025, 14:07:09","Pass","10","49.5",/)
  // The progress reaches 1 although one result could not be read.
  expect(shares.at(-1)).toBe(1)
  expect(await isEmptied()).toBe(true)
})

test('inspected end faces follow the result, and stand alone where nothing else can be read', async () => {
  await jobOf('Riser', ProfileType.MMF, {
    [fiberName('A-0001')]: fiberResult(),
    [fiberName('A-0002')]: fiberResult(),
  })
  // Months count from 0 in Date.UTC, so the 2 is March, as in the time expected below.
  const record = {
    timestamp: Date.UTC(2024, 2, 14, 9, 5, 7),
    probeSsid: 'TCH_1',
    verdict: { overall: 'FAIL' as const, zoneA: 'FAIL', reasons: ['Scratch', 'Dust "A"'] },
    standard: { name: 'IEC', limitProfile: 'SM UPC' },
    details: {
      standardLine: 'IEC 61300-3-35',
      zoneTable: [
        { zone: 'A', criteria: 'Scratches', count: 2, result: 'FAIL' },
        { zone: 'B', criteria: 'Defects', count: 0, result: 'PASS' },
      ],
    },
  }
  const inspect = (label: string, fiberNo: number, saved: InspectionRecord) =>
    FiberInspectionRecords.saveInspectionRecord('Tower', 'Riser', label, saved, { fiberNo })
  await inspect('A-0001', 2, record)
  // A timestamp that is no time leaves its cell empty, and the infoReason of an INFO verdict ends
  // up in the column of the reasons.
  await inspect('A-0002', 1, {
    timestamp: 'soon',
    verdict: { overall: 'INFO', infoReason: 'Dark' },
  })
  // No result was ever saved for this label, so its row rests on the inspection alone. The zone
  // table is a text where a list belongs, which must cost only the details and not the verdict
  // beside them.
  await inspect('B-0001', 1, { ...record, details: { zoneTable: 'none' as never } })
  // Once it is inspected, the result goes by a name with FI1 in place of F1, and the damage has to
  // hit that file.
  const damaged = fiberName('A-0002').replace('F1', 'FI1')
  await damage('Riser', damaged)
  // Listed again, without saving results, to pick up the new names and the label that has only an
  // inspection.
  const job = await jobOf('Riser', ProfileType.MMF)

  const flags = { checkedProjectInfoCSV: true }
  const { path, unreadable } = await generateCsvReport(job, { flags })
  expect(unreadable).toEqual(['A-0002'])
  const [header = [], ...rows] = await rowsOf(path)
  // Rows made from a name must be as wide as those made from a result, or the inspection cells
  // would slip under other headers.
  expect(rows.map(({ length }) => length)).toEqual(Array(3).fill(header.length))
  const cells = (label: string) => {
    const row = rows.find(([first]) => first === label) ?? []
    return Object.fromEntries(header.map((text, index) => [text, row[index]]))
  }
  expect(cells('A-0001')).toMatchObject({
    Length: '10',
    'Inspection F1 End1 Time': '',
    'Inspection F2 End1 Time': '2024-03-14T09:05:07.000Z',
    'Inspection F2 End1 Probe': 'TCH_1',
    'Inspection F2 End1 Standard': 'IEC 61300-3-35',
    'Inspection F2 End1 Limit': 'SM UPC',
    'Inspection F2 End1 Inspection Details':
      'A | Scratches | Counts: 2 | FAIL\nB | Defects | Counts: 0 | PASS',
    'Inspection F2 End1 Reasons': 'Scratch\nDust "A"',
  })
  // The result is damaged, so these cells come from its name, and Length, which rowFromName does
  // not fill, stays empty. The day may be the 14th or the 15th, depending on the time zone of the
  // machine.
  expect(cells('A-0002')).toMatchObject({
    Status: 'Pass',
    Time: expect.stringMatching(/^1[45]\/11\/2023, /),
    Project: 'Tower',
    Job: 'Riser',
    Length: '',
    'Inspection F1 End1 Time': '',
    'Inspection F1 End1 Result': 'INFO',
    'Inspection F1 End1 Reasons': 'Dark',
  })
  expect(cells('B-0001')).toMatchObject({
    'Inspection F1 End1 Result': 'FAIL',
    'Inspection F1 End1 Inspection Details': '',
  })
  // Without inspections, the damaged result and the label that was only inspected have nothing to
  // show and get no row.
  const without = await generateCsvReport(job, { includeInspections: false })
  expect((await rowsOf(without.path)).map(([label]) => label)).toEqual(['Label', 'A-0001'])
})

test('each job of a project has a table of its own, with all columns of what it tested', async () => {
  const copperName = (label: string, length: number) => `C1$&${label}$&Pass$&${length}$&1$&1000`
  // Their names tell a length of 84, so findSamples can pass over cables once it has read one. The
  // port has length 0 in its name, is therefore read, and brings its own columns into the header.
  const cables = Array.from({ length: 20 }, (_, index) => [
    copperName(`A-${index}`, 84),
    copperResult(),
  ])
  const mpoName = (label: string) => `M1$&${label}$&Pass$&10$&1$&1000`
  const jobs = [
    await jobOf('Copper', ProfileType.CUPOE, {
      ...Object.fromEntries(cables),
      [copperName('Port', 0)]: port,
    }),
    await jobOf('Empty', ProfileType.MMF),
    await jobOf('MPO', ProfileType.MPOF, {
      [mpoName('A')]: mpoResult([mpoFiber(1)]),
      [mpoName('B')]: mpoResult([mpoFiber(1), mpoFiber(2)]),
    }),
  ]
  const sharedFileName = nameOfProjectReport(['Tower'])
  const options = { flags: { checkedCableWiseReportCSV: true }, sharedFileName }
  // The report takes the place of an earlier one of the same name; the path expected below is
  // unchanged.
  await files.write('Tower_Report.csv', 'An earlier one')
  const { path } = await generateProjectCsvReport(jobs, options)
  expect(path).toBe('Tower_Report.csv')
  const rows = await rowsOf(path)
  // The inspection columns are there although the options do not ask for them. They are taken off
  // so that the sums below count only the columns of the results.
  const inspections = 40
  // 22 rows are the header, 20 cables and the port; 3 are the header and two MPO results. The MPO
  // width is that of two fibers, also in the row of the cable that has one.
  expect(rows.map(({ length }) => length - inspections)).toEqual([
    ...Array(22).fill(3 + 4 + 18 + 5 + 8),
    ...Array(3).fill(3 + 2 * (3 + 16 + 12)),
  ])
  // Two headers for three jobs, as the empty job yields no table.
  expect(rows.filter(([first]) => first === 'Label')).toHaveLength(2)
  // A mark within the file would be a part of the first header of a job.
  expect((await files.readText(path!)).lastIndexOf('\uFEFF')).toBe(0)
})

test('a cell is never a formula, and labels and numbers stay what they are', async () => {
  // The later ones are there for what a simple pattern misses: a reference to another sheet, a
  // space or a no-break space before the bracket, and a function name in Cyrillic letters.
  const formulas = [
    '=1+1',
    '@SUM(A1)',
    '+A1',
    '-$B$2*3',
    '+1+SUM(A1:A9)',
    '-Sheet2!A1',
    "-2+3+cmd|' /C calc'!A0",
    '-HYPERLINK ("http://a.b","A")',
    '+1 - HYPERLINK\u00a0("http://a.b")',
    '-ГИПЕРССЫЛКА("http://a.b")',
  ]
  // These also start with a sign, or hold quotes and commas, but must come back exactly as they
  // were. "-1.OG (North)" comes closest to a function call.
  const ordinary = [
    '+1-A',
    '-1.OG-A12',
    '-1.OG (North)',
    '+A-0001',
    '-',
    '-0,05',
    '-3.5',
    '-12',
    'A "1", b',
  ]
  const labels = [...formulas, ...ordinary]
  // Starting at 10 keeps the numbers at two digits, from 10 to 28, so sorting by name cannot
  // change the order of the labels.
  const name = (index: number) => fiberName(`A-${index + 10}`)
  const results = labels.map((label, index) => {
    // The label in the report is read from CableId within the result, so the file names can stay
    // plain.
    const { ProjectProfileDetail: job, ...result } = fiberResult()
    const Cable = { ...job.Cable, CableId: label }
    return [name(index), { ...result, Delay: -0.5, ProjectProfileDetail: { ...job, Cable } }]
  })
  const job = await jobOf('Riser', ProfileType.MMF, Object.fromEntries(results))
  const { path } = await generateCsvReport(job, { includeInspections: false })
  const rows = (await rowsOf(path)).slice(1)
  // A leading apostrophe makes a spreadsheet take the cell as text.
  expect(rows.map(([label]) => label)).toEqual([...formulas.map(label => `'${label}`), ...ordinary])
  // The fifth column is Delay. A negative number gets no apostrophe and can still be calculated
  // with.
  expect(rows[0]?.[4]).toBe('-0.5')
})

test('nothing is left of a report that is empty, fails or is cancelled', async () => {
  const job = await jobOf('Riser', ProfileType.MMF, { [fiberName('A-0001')]: fiberResult() })
  // Taken when the job is already saved, so a later difference can only come from what was done
  // after it.
  const before = await files.list('')
  await damage('Riser', fiberName('A-0001'))
  // With its only result unreadable the job yields no table, so there is no path, but the label is
  // still reported.
  expect(await generateCsvReport(job)).toEqual({ path: undefined, unreadable: ['A-0001'] })

  const cancelled = new AbortController()
  cancelled.abort()
  await expect(generateCsvReport(job, { signal: cancelled.signal })).rejects.toThrow('abort')

  // This job can be read, otherwise the report would be empty and never reach the append that
  // fails.
  const sound = await jobOf('Sound', ProfileType.MMF, { [fiberName('A-0001')]: fiberResult() })
  vi.spyOn(files, 'append').mockRejectedValueOnce(new Error('ENOSPC'))
  await expect(generateCsvReport(sound)).rejects.toThrow('ENOSPC')
  expect((await files.list('')).map(({ name }) => name)).toEqual(before.map(({ name }) => name))
  expect(await isEmptied()).toBe(true)
})

test('an export of projects leaves the report alone that is being made', async () => {
  const job = await jobOf('Riser', ProfileType.MMF, { [fiberName('A-0001')]: fiberResult() })
  // Kept before the spy takes its place, and bound so that it still works when called on its own.
  const append = files.append.bind(files)
  // Exports and discards in the middle of the report, just before its first piece is written. If
  // either cleared the folder of the report, the rows expected below would be lost.
  vi.spyOn(files, 'append').mockImplementationOnce(async (...part) => {
    await exportProjects(['Tower'], 'site.mvx')
    await discardExports()
    return append(...part)
  })
  const { path } = await generateCsvReport(job)
  expect((await rowsOf(path)).map(([label]) => label)).toEqual(['Label', 'A-0001'])
})

test('a report of many projects has a name that every phone takes, and no other report has', () => {
  // Forty long names exceed the limit many times over, and only the last one differs.
  const nameWith = (last: string) =>
    nameOfProjectReport([...Array(40).fill('Bürohaus Süd 😀'), last])
  const name = nameWith('North')
  expect(name).toMatch(/^Bürohaus Süd 😀_.*_Report$/u)
  // The limit counts bytes, not characters: in UTF-8 the ü takes two and the emoji four.
  expect(new TextEncoder().encode(`${name}.csv`).length).toBeLessThan(200)
  // With the u flag this matches only half of a pair, which is what a cut through the emoji would
  // leave.
  expect(name).not.toMatch(/\p{Surrogate}/u)
  // The differing name lies far beyond the cut, so the short name must still depend on the whole
  // list.
  expect(nameWith('West')).not.toBe(name)
})
