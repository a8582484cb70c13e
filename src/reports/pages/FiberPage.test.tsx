// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import {
  DeviceConfigurationType,
  FiberDeviceType,
  ProfileLimit_Type,
  ProfileType,
  Status,
  TestOptionType,
  UnitOptions,
} from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import {
  type LimitModel,
  type ProjectProfileModel,
  SetRefrenceModel,
  type TestResultModel,
} from '../../core/records'
import { setApplicationLimits } from '../../measurement/jobLimits'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { convertToCSV } from '../csv/fiberCsv'
import { fiberResult, tester } from '../resultFixtures'
import { sampleResult } from '../samplePages'
import { FiberPage } from './FiberPage'
import { damaged, pairsOf, print, report, rowsOf, textsOf, write } from './printedPage'

const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType
const { SINGLEFIBER, DUPLEXFIBER_SAMEID } = TestOptionType

// The unit is shared state, and the test of feet changes it, so each test starts again from
// metres.
beforeEach(() => {
  useMemoryPlatform()
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
})

const pageOf = (result: TestResultModel) => <FiberPage report={report} result={result} />
const show = (result: TestResultModel) => print(pageOf(result))

/**
 * `changes` go to the record itself and `job` to its profile. Both replace whole entries, so a
 * test that changes one field of a limit has to pass a complete limit.
 */
const withJob = (job: Partial<ProjectProfileModel>, changes: Partial<TestResultModel> = {}) => {
  const result = fiberResult(changes)
  return { ...result, ProjectProfileDetail: { ...result.ProjectProfileDetail, ...job } }
}

/**
 * A copy, so that the shared current profile keeps its own name for the tests that follow.
 */
const limitNamed = (Name: string) => ({ ...CurrentProfile.Limit, Name })
const once = ['F1 Main to Remote', 'F2 Remote to Main']
/**
 * Each fiber is measured a second time from the other end, so a row with a star has the opposite
 * direction of the row without one.
 */
const twice = [...once, 'F1* Remote to Main', 'F2* Main to Remote']
const multimode = ['850 nm', '1300 nm']

// The columns after the job are the headings of the two wavelengths, the rows under each of them,
// and whether a remote tester is listed. Loops and simplex have none. Only the two jobs measured
// in both directions have rows with a star. An older loop is stored with the text "Loop Back" and
// must read like the present one. Automotive jobs put the longer wavelength first.
test.each<[string, Partial<ProjectProfileModel>, string[], string[], boolean]>([
  ['a loop', { Configuration: LL, TestOption: SINGLEFIBER }, multimode, once, false],
  ['a loop of two', { Configuration: LL, TestOption: DUPLEXFIBER_SAMEID }, multimode, once, false],
  ['an older loop', { Configuration: 'Loop Back' as typeof LL }, multimode, once, false],
  ['two fibers', { Configuration: DEUD }, multimode, once, true],
  ['both directions', { Configuration: DEBD }, multimode, twice, true],
  ['simplex', { Configuration: SIMPLEX, Limit: limitNamed('Simplex') }, multimode, once, false],
  ['a cord', { Configuration: DEUD, Limit: limitNamed('TRC') }, multimode, once, true],
  [
    'automotive',
    { Configuration: DEUD, ProfileType: ProfileType.ATF },
    ['980 nm', '850 nm'],
    once,
    true,
  ],
  [
    'single mode',
    { Configuration: DEBD, ProfileType: ProfileType.SMF },
    ['1310 nm', '1550 nm'],
    twice,
    true,
  ],
])('%s: the page has its wavelengths, fibers and testers', (_, job, titles, fibers, hasRemote) => {
  // Without this tester nothing can stand in for what the record itself lacks, so the serial
  // numbers below are dashes.
  const page = show(withJob(job, { DeviceInfoDetail: undefined }))
  expect(textsOf(page, 'h2')).toEqual(titles)
  const tables = [...page.querySelectorAll('.column table')].map(rowsOf)
  // Both wavelengths must list the same fibers in the same order.
  expect(tables.map(rows => rows.map(([fiber]) => fiber))).toEqual([fibers, fibers])
  // The heading row keeps its right half when there is no remote tester; it is just empty.
  expect(textsOf(page, '.heading th')).toEqual([
    'Main Device info',
    hasRemote ? 'Remote Device info' : '',
  ])
  // A label that occurs twice yields a list, main tester first. A single dash therefore shows that
  // the remote half has no such label at all, and not merely no value.
  expect(pairsOf(page)['Serial Number']).toEqual(hasRemote ? ['-', '-'] : '-')
})

test('the page says what is stored', () => {
  // Records hold these values as numbers or as texts, so the helper accepts both. Its verdict is
  // "Pass*", which lets the one real failure below stand out.
  const detail = (LossData: number | string, Limit: string, Margin: number | string) => ({
    TestResult: Status.PASS_BORDER,
    LossData,
    Limit,
    Margin,
  })
  const result = {
    ...sampleResult(3),
    Delay: 491.25,
    Networks: ['A', 'B', 'C', '', 'A', 'D'],
    SetRefDetail: { NearMeasurement: { DateTimeSetRef: '2025-03-05T08:01:02' } },
    F1Short_MR_TestDetail: detail(1.005, '2.5', 1.495),
    F2Short_RM_TestDetail: detail('-', '-', '-'),
    F11Short_MR_TestDetail: { ...detail(2.75, '2.50', -0.25), TestResult: Status.FAIL },
    F22Short_RM_TestDetail: { TestResult: undefined, LossData: 'none' },
    F1Long_MR_TestDetail: detail(0.1, '0.2', 0.1),
    F2Long_RM_TestDetail: detail(0.3, '0.4', 0.11),
    F11Long_MR_TestDetail: detail(0.5, '0.6', 0.12),
    F22Long_RM_TestDetail: detail(0.7, '0.8', 0.13),
    F1MainRefPower: '-20.10',
    F1RemoteRefPower: '-20.20',
    F2MainRefPower: '-21.10',
    F2RemoteRefPower: undefined,
  } as TestResultModel
  // Some versions of testers and of the app write numbers.
  Object.assign(result.MainDeviceData!, { Serial_Number: 'M104\0\0', HardWare_Version: 3.2 })
  // The figures behind this page are chosen for their edges: a loss that ends in a 5, dashes, a
  // text that is no number, a missing verdict, a missing reference power, and networks with a gap
  // and a duplicate.
  const page = show(result)
  expect(textsOf(page, '.container')).toEqual(['Cable ID: BLDG-A.01.003Test Summary: Pass'])
  // A list means that the label stands in both halves, main tester first. The null characters
  // behind M104 are gone, and the hardware version stored as the number 3.2 reads like the text.
  // Without a certified application the length limit and its result stay empty.
  expect(pairsOf(page)).toEqual({
    'Test Time': '05/03/2025, 14:07:09',
    Project: 'Tower <1>',
    Job: 'Riser',
    Operator: 'A. Technician',
    Limit: 'TIA-568-C.3 MultiMode STD Grade',
    'Cable Type': 'MMF',
    'Performance Grade': 'OM1',
    Connector: 'Optinor SC MM',
    'Device Model': 'Noxel MultiMode',
    'Serial Number': ['M104', 'M24084'],
    'STM Version': ['4.1.12', '4.1.12'],
    'NRF Version': ['2.0.7', '2.0.7'],
    'Hardware Version': ['3.2', '3.2'],
    'Calibration Date': ['04/11/2024 09:30:00', '04/11/2024 09:30:00'],
    Configuration: 'Dual Ended Bi-Direction',
    'Refractive Index (n1/n2)': '1.4925 / 1.4770',
    'Jumper Method': '1 Jumper',
    'Set Reference Date': '05/03/2025, 08:01:02',
    'No.End Connectors': '2',
    'End Connector Loss': '0.75',
    'No.Connectors': '0',
    'Connector Loss': '0.75',
    'No.Splices': '0',
    'Splice Loss': '0.3',
    Latitude: '48.1371',
    Longitude: '11.5754',
    'Length(m)': '103',
    'Delay(ns)': '491.25',
    'Length Limit (m)': '',
    Result: '',
  })
  // In the order of the document: the losses of both wavelengths, then the reference powers of
  // both.
  const [short, long, shortPower, longPower] = [...page.querySelectorAll('.row table')].map(rowsOf)
  // Rounding is decimal: 1.005 becomes 1.01, where `toFixed(2)` would give 1.00, as the binary
  // number lies just below. Stored dashes stay dashes, but a text such as "none" leaves the cell
  // empty. F11 and F22 of the record are the rows F1* and F2*.
  expect(short).toEqual([
    ['F1 Main to Remote', 'Pass*', '1.01', '2.50', '1.50'],
    ['F2 Remote to Main', 'Pass*', '-', '-', '-'],
    ['F1* Remote to Main', 'Fail', '2.75', '2.50', '-0.25'],
    ['F2* Main to Remote', '', '', '', ''],
  ])
  // The fiber names are dropped here, as the short wavelength has shown them already. Texts and
  // numbers alike come out with two decimals.
  expect(long?.map(([, ...values]) => values)).toEqual([
    ['Pass*', '0.10', '0.20', '0.10'],
    ['Pass*', '0.30', '0.40', '0.11'],
    ['Pass*', '0.50', '0.60', '0.12'],
    ['Pass*', '0.70', '0.80', '0.13'],
  ])
  // The powers named F1 belong to the short wavelength and those named F2 to the long one. A power
  // that was never stored leaves its cell empty.
  expect([shortPower, longPower]).toEqual([
    [
      ['Main', '-20.10'],
      ['Remote', '-20.20'],
    ],
    [
      ['Main', '-21.10'],
      ['Remote', ''],
    ],
  ])
  // The empty name and the second A are dropped, then A, B, C and D are dealt out over three
  // columns, so D lands under A. The inner HTML is compared because the line breaks would be lost
  // in the text.
  expect([...page.querySelectorAll('.networks td')].map(cell => cell.innerHTML)).toEqual([
    'A<br>D<br>',
    'B<br>',
    'C<br>',
  ])
})

test('of a main tester whose answer says nothing the app has read it before', () => {
  // What the app itself read from the main tester. It fills in only where the tester's own answer
  // in the record is empty.
  const read = tester(FiberDeviceType.MM, {
    SerialNumber: 'M104\0\0',
    STMVersion: '4.1.12',
    NRFVersion: '2.0.7',
    HardwareVersion: '3.2',
  })
  // An empty text, a text of null characters and a date of 0 all count as no answer. The NRF
  // version is the exception: it says something, and it differs from the one read before.
  const silent = {
    Serial_Number: '',
    STM_Version: '\0\0',
    NRF_Version: '2.0.8',
    HardWare_Version: '',
    Calibration_Date: 0,
  }
  const answers = { MainDeviceData: silent, RemoteDeviceData: silent, DeviceInfoDetail: read }
  // The answer 2.0.8 wins over the 2.0.7 read earlier, while the other four fall back on that
  // reading. The remote tester has no such reading to fall back on, so its silence is printed as
  // dashes.
  expect(pairsOf(show(withJob({ Configuration: DEUD }, answers)))).toMatchObject({
    'Serial Number': ['M104', '-'],
    'STM Version': ['4.1.12', '-'],
    'NRF Version': ['2.0.8', '2.0.8'],
    'Hardware Version': ['3.2', '-'],
    'Calibration Date': ['02/01/2024 03:04:05', '-'],
  })
})

test('a loss budget has no parts of a standard', () => {
  // Only the type changes; the counts and losses of the standard remain in the profile and must
  // still not be printed.
  const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type: ProfileLimit_Type.LossBudget }
  const pairs = pairsOf(show(withJob({ ProfileLimit })))
  for (const part of ['End Connector', 'Connector', 'Splice']) {
    expect([pairs[`No.${part}s`], pairs[`${part} Loss`]]).toEqual(['-', '-'])
  }
})

// Feet keep three decimals: 0.3 m are 0.98425 ft and print as 0.984.
test.each([
  [100, '328.084'],
  [0.3, '0.984'],
])('%s m are %s ft', (Length, text) => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  expect(pairsOf(show(fiberResult({ Length })))['Length(ft)']).toBe(text)
})

test('a record with gaps still makes its page', () => {
  const records = [{} as TestResultModel, ...damaged(sampleResult(1))]
  // Keeps the loop from passing on a list that is empty or much too short.
  expect(records.length).toBeGreaterThan(200)
  for (const record of records) {
    const page = write(pageOf(record))
    // This row is on the page for every configuration, so it can be expected even of an empty
    // record.
    expect(page).toContain('F2 Remote to Main')
    expect(page).not.toMatch(/undefined|null|NaN|\[object/)
  }
})

// A zero stored for want of a value must not look like a measurement. The page and the CSV have to
// agree on that: the position is left out, and the reference power of 0.00 becomes a dash.
test('the zeros of a phone without a position and of an end without a reference are no figures', () => {
  const unknown = { LocationDetail: { Latitude: 0, Longitude: 0 }, F1RemoteRefPower: '0.00' }
  const page = show(fiberResult(unknown))
  expect(pairsOf(page)).toMatchObject({ Latitude: '', Longitude: '' })
  expect(rowsOf(page.querySelector('.columns table')!)).toEqual([
    ['Main', '-20.10'],
    ['Remote', '-'],
  ])
  // The first row holds the titles and the second the only record. The flags ask for the location
  // and the reference columns.
  const [header, row] = convertToCSV([fiberResult(unknown)], {
    projectName: 'Tower',
    profileName: 'Riser',
    profileContent: CurrentProfile,
    flags: { checkedLocationCSV: true, checkedSetRefCSV: true },
  })
  const cellOf = (title: string) => row?.[header!.indexOf(title)]
  // The main power, -20.10, stands under R-M and the missing remote power under M-R.
  expect(['Latitude', 'SR R-M 850', 'SR M-R 850'].map(cellOf)).toEqual([undefined, '-20.10', '-'])
})

test('a verdict without a reference says so, and a program can still tell it', () => {
  // A fresh model stands for a reference that was never set.
  const unreferenced = fiberResult({ SetRefDetail: new SetRefrenceModel() })
  // The reservation is an element of its own below the verdict, so the text runs on without a
  // space.
  expect(textsOf(show(unreferenced), '.right')).toEqual(['Test Summary: PassNo reference'])
  const report = { projectName: '', profileName: '', profileContent: CurrentProfile, flags: {} }
  const [, ...rows] = convertToCSV([unreferenced, fiberResult()], report)
  // The status is the third column. The CSV keeps the plain verdict in front and adds the
  // reservation in brackets; a result with its reference gets nothing added.
  expect(rows.map(([, , status]) => status)).toEqual(['Pass (No reference)', 'Pass'])
})

test('a link that is too long for its application says so', () => {
  // An application is found by name, standard and grade together: the limit's `Type` has to equal
  // the application's `FiberGrade`, here OM3.
  const Limit = { ...CurrentProfile.Limit, Name: '10GBASE-SR', Standard: 'IEEE', Type: 'OM3' }
  const application = { LimitName: Limit.Name, Standard: 'IEEE', FiberGrade: 'OM3', Length: 300 }
  // Has to come before the first page is drawn, as the maximum length is looked up in this list.
  setApplicationLimits([application])
  const Type = ProfileLimit_Type.AppCertification
  const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type }
  // Gives the maximum, the verdict on the length and, only when the length is marked as failed,
  // the length itself. A passing link therefore yields two entries and a failing one three.
  const read = (changes: Partial<TestResultModel>, limit: LimitModel = Limit) => {
    const page = show(withJob({ Limit: limit, ProfileLimit }, changes))
    const { 'Length Limit (m)': maximum, Result: verdict } = pairsOf(page)
    return [maximum, verdict, ...textsOf(page, '.large .fail')]
  }
  // The limit is inclusive: 300 m still pass and 301 m fail.
  expect([read({ Length: 300 }), read({ Length: 301 })]).toEqual([
    ['300', 'Pass'],
    ['300', 'Fail', '301'],
  ])
  // Nobody knows the limit of a single fiber any more, but only its length can have failed.
  const simplex = (Margin: number) => {
    // The limit is renamed to "Simplex", so no application matches and no maximum is printed. The
    // cause has to be told from the stored failure and the margin.
    const F1Short_MR_TestDetail = { TestResult: Status.FAIL, LossData: 1, Limit: 2, Margin }
    return read({ Length: 301, F1Short_MR_TestDetail }, limitNamed('Simplex'))
  }
  // With a margin of 1 the loss was within its limit, so the stored failure must come from the
  // length, and 301 is marked. With a margin of -1 the loss explains the failure, and nothing is
  // said about the length.
  expect([simplex(1), simplex(-1)]).toEqual([
    ['', 'Fail', '301'],
    ['', ''],
  ])
})
