/*
 * Runs the fiber, copper and MPO converters on fixture results and checks the tables they return:
 * the header row first, then one row for each result. A test builds a report with reportOf,
 * converts, and reads a row back by header text through rowOf, so it seldom depends on column
 * positions. The unit, the connected tester and the language are shared state that the converters
 * read while they run, so a test sets them before it converts. The hooks put the platform, the
 * unit and the language back between tests. The last test repeats all three conversions in each
 * language and compares them with the English ones.
 */
import { readFile } from 'node:fs/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  FiberDeviceType,
  type LanguageOptions,
  ProfileLimit_Type,
  ProfileType,
  Status,
  UnitOptions,
} from '../../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import type { CopperTestResult, ProjectProfileModel } from '../../core/records'
import { setLanguage } from '../../i18n/strings'
import { languages } from '../../i18n/tables'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { copperResult } from '../../results/copperFixture'
import type { ReportCsvFlags } from '../report'
import { fiberResult, mpoFiber, mpoResult, port, tester } from '../resultFixtures'
import { convertToCopperCSV } from './copperCsv'
import { convertToCSV } from './fiberCsv'
import { convertToMPOCSV } from './mpoCsv'
import type { Cell, CsvReport } from './table'

// Vitest hoists these calls above the imports, so the modules imported above already receive the
// mocks.
vi.mock('../../platform/keepOffline')
vi.mock('../../platform/builtFile', () => ({
  // The dot turns an address that begins with a slash into a path under the working directory:
  // "/a/b" is read from "./a/b".
  readBuiltFile: (address: string) => readFile(`.${address}`),
}))

/**
 * Required makes the compiler ask for a value here when a new flag is added, so the tests that use
 * the default go on covering every group of columns.
 */
const everyColumn: Required<ReportCsvFlags> = {
  checkedCableWiseReportCSV: true,
  checkedCableSwapReportCSV: true,
  checkedSetRefCSV: true,
  checkedNetworkCSV: true,
  checkedProjectInfoCSV: true,
  checkedOperatorCSV: true,
  checkedJobInfoCSV: true,
  checkedTesterCSV: true,
  checkedLocationCSV: true,
  checkedJobDetailCSV: true,
  checkedBatteryCSV: true,
  checkedPowerTempCSV: true,
  calibrationInfoCSV: true,
}

/**
 * The job is spread last, so its values win over both the default profile and the ProfileType
 * argument.
 */
const reportOf = (
  ProfileType: ProfileType,
  flags: ReportCsvFlags = everyColumn,
  job: Partial<ProjectProfileModel> = {},
): CsvReport => ({
  projectName: 'Tower',
  profileName: 'Riser',
  profileContent: { ...CurrentProfile, ProfileType, ...job },
  flags,
})

/** A row by its headers; a list under one that comes more than once. */
function rowOf([header = [], ...rows]: Cell[][], row = 0): Record<string, unknown> {
  // The header row is split off in the parameter, so row 0 is the first result. A header without a
  // cell in that row gives undefined.
  const cells: Record<string, unknown[]> = {}
  for (const [index, text] of header.entries()) {
    // Collecting into a list keeps both cells when two columns share a header. The fiber table has
    // Limit twice, which reads as the name of the limit followed by "TIA".
    cells[String(text)] = [...(cells[String(text)] ?? []), rows[row]?.[index]]
  }
  // A header that occurs once is unwrapped, so that tests can compare it with a plain value.
  return Object.fromEntries(
    Object.entries(cells).map(([text, found]) => [text, found.length > 1 ? found : found[0]]),
  )
}

// Two tests switch the unit to feet. Without this reset the tests after them would read lengths
// such as 32.808 where they expect 10.
beforeEach(() => {
  useMemoryPlatform()
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
})

// Tests look cells up by English header text, so a language left over from a translated run would
// make them miss. The arrow function returns what setLanguage returns, which lets Vitest wait for
// it.
afterEach(() => setLanguage('ENGLISH'))

test('a fiber result stands under the headers of its wavelengths', () => {
  const table = convertToCSV([fiberResult()], reportOf(ProfileType.MMF))
  // One length is for the header row and one for the result. Both must be equal, and adding or
  // removing a column in any group changes the number.
  expect(table.map(({ length }) => length)).toEqual([140, 140])
  // An expected undefined still demands that the header exists; it says that the column is there
  // and its cell is empty.
  expect(rowOf(table)).toMatchObject({
    Label: 'A-0001',
    Time: '05/03/2025, 14:07:09',
    Length: 10,
    'F1 Loss M-R 1300': 1.1,
    'F1 Loss M-R 850': 1.2,
    'F1 P/F M-R 850': 'Fail',
    'F2 Loss M-R 850': 1.3,
    'F2 Margin M-R 850': 1.25,
    'F2 Loss M-R 1300': undefined,
    'SR R-M 1300': '-21.10',
    'SR R-M 850': '-20.10',
    'Set Ref Date': '',
    ADC_Count_1300_M: 9000,
    ADC_Count_850_M: 8000,
    Network: '10GBASE-SR; 1000BASE-SX; ',
    Project: 'Tower',
    Job: 'Riser',
    'Serial No': 'M104',
    'Calibration Date': '02/01/2024 03:04:05',
    'Calibration Date_Remote': '-',
    'Cable R1': '1.4925',
    'Cable R2': '-',
    // Of the job, then of its details.
    Limit: ['TIA-568-C.3 MultiMode STD Grade', 'TIA'],
    '1300 Limit': 1.5,
    '850 Limit': 3.5,
    'Limit End Adapter Loss': 0.75,
    '850_Calibration_RefPower': -20,
    '1300_Calibration_RefPower': -21,
    '1310_Calibration_RefPower': undefined,
    Responsivity_1300: 0.9,
  })
})

// Long and short name slots, not sizes: the automotive job has 850 in the long slot and 980 in the
// short one.
test.each<[string, ProfileType, FiberDeviceType, [long: number, short: number]]>([
  ['an automotive job', ProfileType.ATF, FiberDeviceType.AT, [850, 980]],
  ['a single-mode job', ProfileType.SMF, FiberDeviceType.SM, [1550, 1310]],
])('%s has its own wavelengths, whichever tester is connected', (_, type, kind, [long, short]) => {
  // The connected tester is a multimode one in both cases, so the expected headers can appear only
  // if the wavelengths come from the result itself.
  setCurrentDeviceInfo(tester(FiberDeviceType.MM))
  const result = fiberResult({
    ProjectProfileDetail: { ...CurrentProfile, ProfileType: type },
    DeviceInfoDetail: tester(kind),
  })
  const flags = { checkedCableWiseReportCSV: true }
  expect(rowOf(convertToCSV([result], reportOf(type, flags)))).toMatchObject({
    [`F1 Loss M-R ${long}`]: 1.1,
    [`F1 Loss M-R ${short}`]: 1.2,
  })
})

test('a loss budget has no losses of a standard, but what its user has counted', () => {
  // The job columns still show the counted connectors and their loss, 2 and 0.75, while the
  // columns of the limit's details show a dash.
  const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type: ProfileLimit_Type.LossBudget }
  const result = fiberResult({ ProjectProfileDetail: { ...CurrentProfile, ProfileLimit } })
  expect(rowOf(convertToCSV([result], reportOf(ProfileType.MMF)))).toMatchObject({
    'End Conn': 2,
    'End Conn Loss': 0.75,
    'Limit End Adapter Loss': '-',
    'Limit No. of end connector': '-',
  })
})

test('without a choice there are the readings, and what a file lacks or garbles is empty', () => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  // The cast stands for a stored file that doesn't keep to the type: Cable is missing, and
  // Connector and Limit have no fields. The string given as Networks has no map method, so the
  // reader of that column throws, and the test expects an empty cell instead of a failed table.
  const broken = { Cable: undefined, Connector: {}, Limit: {} } as unknown as ProjectProfileModel
  const results = [
    fiberResult(),
    fiberResult({ TestTime: 'soon', ProjectProfileDetail: broken, Networks: 'all' as never }),
  ]
  const plain = convertToCSV(results, reportOf(ProfileType.MMF, { checkedOperatorCSV: true }))
  // Five leading columns and twelve readings make 17. The operator flag adds none to this table.
  expect(plain.map(({ length }) => length)).toEqual([17, 17, 17])
  expect(rowOf(plain, 0)).toMatchObject({ Length: 32.808 })
  expect(rowOf(plain, 1)).toMatchObject({ Label: undefined, Time: '', Status: 'Pass' })
  const full = convertToCSV(results, reportOf(ProfileType.MMF))
  // Job comes from the report and not from the result, so it survives a broken profile.
  expect(rowOf(full, 1)).toMatchObject({
    Network: undefined,
    'Lable Schme': undefined,
    Job: 'Riser',
  })
})

test('cables and ports of a copper job share a table', () => {
  // Entries 2 and 3 have changed places. The third row therefore expects dashes for pair 3-6,
  // while pair 1-2 keeps its 84 m.
  const swapped = copperResult({ Main_Data: [0, 1, 3, 2, 4, 5, 6, 7], isMiswire: true })
  const table = convertToCopperCSV([copperResult(), port, swapped], reportOf(ProfileType.CUPOE))
  expect(table.map(({ length }) => length)).toEqual([62, 62, 62, 62])
  expect(rowOf(table, 0)).toMatchObject({
    RemoteId: '-',
    Main: '0_,1_,2_,3_,4_,5_,6_,7_',
    'Length_Result (m) Pair 1-2': '84',
    'Length_Pass/Fail Pair 1-2': 'Pass',
    Length_Limit: '90',
    'Resistance_Result Pair 3-6': '8.1',
    Resistance_Limit: '-',
    'Wattage (W)': 'N/A',
    Miswire: false,
    Project: 'Tower',
  })
  // A port has no wires to map, so the cable columns say N/A in its row, just as the wattage does
  // in the row of a cable.
  expect(rowOf(table, 1)).toMatchObject({
    Status: 'Info',
    Main: 'N/A',
    'Length_Result (m) Pair 1-2': 'N/A',
    Class: 4,
    Voltage: 48.1,
    'Wattage (W)': 25.5,
    'Voltage Pair': '12-36',
    Miswire: 'N/A',
  })
  expect(rowOf(table, 2)).toMatchObject({
    'Length_Result (m) Pair 1-2': '84',
    'Length_Result (m) Pair 3-6': '-',
    'Length_Pass/Fail Pair 3-6': '-',
    'Resistance_Result Pair 3-6': '-',
    Miswire: true,
  })
})

test('a copper job has only the columns of what it tested', () => {
  const flags = { checkedCableWiseReportCSV: true }
  const headers = (...results: CopperTestResult[]) =>
    convertToCopperCSV(results, reportOf(ProfileType.CUPOE, flags))[0]
  // With no results there is neither a cable nor a port, which leaves the three leading columns.
  expect(headers()).toEqual(['Label', 'Time', 'Status'])
  expect(headers(port)).toHaveLength(3 + 5)
  // Four wiremap columns, 18 measurements (four pairs for each of four values, and two limits) and
  // eight findings follow the leading three.
  expect(headers(copperResult())).toHaveLength(3 + 4 + 18 + 8)
})

test('a copper cable of two pairs leaves the cells of the others empty, in feet as in metres', () => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  // Values are listed in the order of the pairs named: 100 m belongs to 1-2 and 50 m to 4-5, which
  // gives 328 and 164 feet. The limit of 90 m becomes 295.
  const result = copperResult(
    { Main_Data: [0, 1, 2, 3], Length: [100, 50], Resistance: ['8', '9'] },
    { PairCombinations: '12  45' },
  )
  expect(rowOf(convertToCopperCSV([result], reportOf(ProfileType.LCU)))).toMatchObject({
    'Length_Result (ft) Pair 1-2': '328',
    'Length_Result (ft) Pair 3-6': '',
    'Length_Result (ft) Pair 4-5': '164',
    'Resistance_Result Pair 4-5': '9',
    'Resistance_Pass/Fail Pair 3-6': '',
    Length_Limit: '295',
  })
})

test('an MPO result has a column for each value of each fiber', () => {
  const fibers = Array.from({ length: 12 }, (_, index) => mpoFiber(index + 1))
  const result = mpoResult(fibers, { SetRefDetail: fibers, Networks: ['A', 'B'] })
  const table = convertToMPOCSV([result], reportOf(ProfileType.MPOF))
  expect(table.map(({ length }) => length)).toEqual([576, 576])
  // After the three leading columns the table goes fiber by fiber, so the three values of fiber 1
  // stand together before those of fiber 2.
  expect(table[0]?.slice(3, 8)).toEqual([
    'Fiber 1 Length',
    'Fiber 1 Delay',
    'Fiber 1 Delay Skew',
    'Fiber 2 Length',
    'Fiber 2 Delay',
  ])
  expect(rowOf(table)).toMatchObject({
    Label: 'A-0001',
    'Wiremap Connection': '1-1;2-2;3-3;4-4;5-5;6-6;7-7;8-8;9-9;10-10;11-11;12-12',
    'Fiber 2 Length': 10,
    'Fiber 2 Delay': 52,
    'Fiber 2 Loss M 1550': 2,
    'Fiber 2 Loss M 1310': 2.5,
    'Fiber 2 Loss R 1550': 2.1,
    'Fiber 2 P/F R 1310': 'Fail',
    'Fiber 2 SR M-R 1550': -16,
    'Fiber 2 Set Ref Date': '05/03/2025, 14:07:09',
    'Fiber 2 OP_AMP2_Gain_1310_M': 7,
    'Fiber 2 ADC_Count_1550_R': 9000,
    'Fiber 2 Raw Power 1310 R': -18,
    'Fiber 2 Temperature M': 25,
    BatteryPercentage: 80,
    'Battery Voltage': '-',
    Network: 'A; B',
  })
})

test('MPO cables of different fiber counts keep their columns', () => {
  const dark = { PortMapTestStatus: Status.FAIL, Networks: ['400GBASE-DR4'] }
  // The first cable has one fiber and the second has two, so counting the fibers of the first
  // result alone would lose the columns of fiber 2.
  const results = [mpoResult([mpoFiber(1, 0)], dark), mpoResult([mpoFiber(1), mpoFiber(2)])]
  const table = convertToMPOCSV(results, reportOf(ProfileType.MPOF))
  expect(rowOf(table, 0)).toMatchObject({
    'Wiremap Connection': '1-0',
    'Fiber 2 Delay': undefined,
    'Fiber 1 SR M-R 1550': '-',
    Network: '-',
  })
  // Finding the project under its own header shows that the columns behind the fibers have not
  // shifted.
  expect(rowOf(table, 1)).toMatchObject({ 'Fiber 2 Delay': 52, Project: 'Tower' })
})

/** Headers that programs of customers know, though two columns have them. */
const knownTwins: Partial<Record<LanguageOptions, string[]>> = {
  JAPANESE: ['コネクタ', 'コネクタタイプ'],
  SPANISH: ['Clase', 'Conector'],
  CZECH: ['Typ konektoru', 'Třída'],
}

test.each(languages)(
  'columns that differ in English do so in %s, with the same values',
  async name => {
    // A function, because headers take their texts when a table is built; the same results are
    // converted once before and once after the change of language.
    const tables = () => [
      convertToCSV([fiberResult()], reportOf(ProfileType.MMF)),
      convertToCopperCSV([copperResult(), port], reportOf(ProfileType.CUPOE)),
      convertToMPOCSV([mpoResult([mpoFiber(1), mpoFiber(2)])], reportOf(ProfileType.MPOF)),
    ]
    const english = tables()
    await setLanguage(name)
    const translated = tables()
    // The header row is dropped from each table, so this compares values alone: none of them may
    // depend on the language.
    expect(translated.map(([, ...rows]) => rows)).toEqual(english.map(([, ...rows]) => rows))
    const twins = translated.flatMap(([headers = []], table) =>
      headers.filter((header, column) => {
        // indexOf finds the first column with the same text. The header counts as a twin only if
        // the English headers of those two columns differ, so a header that English itself
        // repeats, such as Limit, is not reported.
        const first = headers.indexOf(header)
        return english[table]![0]![first] !== english[table]![0]![column]
      }),
    )
    // The set folds a twin found in several tables into one. The result is sorted by character
    // code, so the lists in knownTwins have to be in that order too.
    expect([...new Set(twins)].sort()).toEqual(knownTwins[name] ?? [])
    // A brace would be a placeholder that was not filled in, and "undefined" a text that the
    // language lacks.
    expect(translated.flatMap(([headers]) => headers).join()).not.toMatch(/[{}]|undefined/)
  },
)
