// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { type ProfileType, Status, type TestOptionType, UnitOptions } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import type { CopperTestResult, PoEData, ProjectProfileModel } from '../../core/records'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { copperResult } from '../../results/copperFixture'
import { port, tester } from '../resultFixtures'
import { CopperPage } from './CopperPage'
import { damaged, pairsOf, print, report, rowsOf, textsOf, write } from './printedPage'

const { PASS, FAIL } = Status

// The unit is shared by all tests and one of them switches to feet, so metres are set again before
// each test.
beforeEach(() => {
  useMemoryPlatform()
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
})

const pageOf = (result: CopperTestResult) => <CopperPage report={report} result={result} />
const show = (result: CopperTestResult) => print(pageOf(result))

/** Measured with a job and a tester that have a name for everything. */
function cable(changes: Partial<CopperTestResult> = {}, job: Partial<ProjectProfileModel> = {}) {
  // What is written out below comes after the spread and wins, so `changes` cannot replace the
  // version, remote ID, tester or location; a test that needs others sets them on the returned
  // record. `job` comes last and replaces whole parts: a `Limit` given there drops the resistance
  // limit too.
  const result = copperResult(changes)
  const { Cable, Connector, ...rest } = result.ProjectProfileDetail
  return {
    ...result,
    AppVersion: '5.0.19',
    remoteId: 3,
    DeviceInfoDetail: tester(0, { Model: 'Tavik-II', SerialNumber: 'T2\0\0', STMVersion: '4.1' }),
    LocationDetail: { Latitude: 48.1371, Longitude: 11.5754 },
    ProjectProfileDetail: {
      ...rest,
      Operator: 'A. Technician',
      Cable: { ...Cable, CableId: 'A-0001', Name: 'Cat 6A' },
      Connector: { ...Connector, Name: 'RJ45' },
      Limit: {
        Name: '',
        Length: '90',
        isLengthEnabled: true,
        Resistance: '25',
        isResistanceEnabled: true,
      },
      ...job,
    },
  }
}

/**
 * What every page of `cable()` shows beside its findings. The hour is left open, while day, minute
 * and second are fixed. The serial number is stored as "T2" with two null characters behind it,
 * and these must not be printed.
 */
const about = {
  'Test Time': expect.stringMatching(/^05\/03\/2026, \d\d:07:09$/),
  Project: 'Tower <1>',
  Job: 'Riser',
  Operator: 'A. Technician',
  'Cable Name': 'Cat 6A',
  'Device Model': 'Tavik-II',
  'Serial Number': 'T2',
  'Firmware Version': '4.1',
  Connector: 'RJ45',
  Latitude: '48.1371',
  Longitude: '11.5754',
}

/**
 * Each table becomes a list of rows with its column titles first, so pair 1-2 is row 1.
 */
const tablesOf = (page: HTMLElement) =>
  [...page.querySelectorAll('.table-wrapper')].map(table => [
    textsOf(table, 'thead th'),
    ...rowsOf(table),
  ])

test('the page of a cable says what is stored', () => {
  const page = show(
    cable({
      TestStatus: FAIL,
      Length: [84.4, 112.6, 86, 87],
      Length_TestStatus: [PASS, FAIL, PASS, Status.PASS_BORDER],
      Resistance: ['8.45', '8.1', '8.2', '31.2'],
      Resistance_TestStatus: [PASS, PASS, PASS, FAIL],
    }),
  )
  expect(textsOf(page, '.container')).toEqual(['Cable ID: A-0001Test Summary: Fail'])
  // One figure stands for the whole cable: 84 is the shortest of the four lengths, rounded from
  // 84.4, and 8.1 the lowest of the four resistances. Neither is the pair that failed.
  expect(pairsOf(page)).toEqual({
    ...about,
    Pinout: 'T568A',
    'Length (m)': '84',
    'Resistance (Ω)': '8.1',
    Patched: '✔',
    'High Voltage': '✖',
  })
  // Lengths are rounded to whole metres, 112.6 to 113, while resistances keep the decimals they
  // were stored with.
  expect(tablesOf(page)).toEqual([
    [
      ['Length', 'Result (m)', 'Limit (m)', 'Pass/Fail'],
      ['Pair 1-2', '84', '90', 'Pass'],
      ['Pair 3-6', '113', '90', 'Fail'],
      ['Pair 4-5', '86', '90', 'Pass'],
      ['Pair 7-8', '87', '90', 'Pass*'],
    ],
    [
      ['Resistance', 'Result (Ω)', 'Limit (Ω)', 'Pass/Fail'],
      ['Pair 1-2', '8.45', '25', 'Pass'],
      ['Pair 3-6', '8.1', '25', 'Pass'],
      ['Pair 4-5', '8.2', '25', 'Pass'],
      ['Pair 7-8', '31.2', '25', 'Fail'],
    ],
  ])
  // A failed pair is marked twice, at its figure and at its verdict. "Pass*" is not marked.
  expect(textsOf(page, '.fail')).toEqual(['113', 'Fail', '31.2', 'Fail'])
  // Counted from the end: these two texts stand just before the last eight of the drawing.
  expect(textsOf(page, '.ethernet-map text').slice(-10, -8)).toEqual(['PASS', 'Remote ID: 3'])
  expect(textsOf(page, '.footer-left')).toEqual(['Version : 5.0.19'])
})

/**
 * An entry equal to its own index is a wire that arrives where it should. Here the first two have
 * changed places, and in `open` the second entry is 8, one past the last index.
 */
const swapped = { Main_Data: [1, 0, 2, 3, 4, 5, 6, 7] }
const shorted = { Short_Data: [11, 11, 8, 8, 8, 8, 8, 8] }
const split = { Main_Data: [10, 10, 10, 10, 4, 5, 6, 7] }
const open = { Main_Data: [0, 8, 2, 3, 4, 5, 6, 7] }

// The flags name the fault, not the wire data: the miswire and the crossover share the same
// `swapped` data and differ only in their flag. Which lengths vanish depends on the kind of fault.
// Swapped or open wires cost only their own pair its length, the split costs both pairs involved,
// and a short costs none. A voltage or a missing cable empties all four rows.
test.each<[string, Partial<CopperTestResult>, string[], string]>([
  ['swapped wires', { isMiswire: true, ...swapped }, ['-', '85', '86', '87'], 'FAIL: Miswire'],
  ['a split pair', { isSplit: true, ...split }, ['-', '-', '86', '87'], 'FAIL: Split Pair'],
  ['a short', { isShort: true, ...shorted }, ['84', '85', '86', '87'], 'FAIL: Short'],
  ['an open wire', { isOpen: true, ...open }, ['-', '85', '86', '87'], 'FAIL: Open'],
  ['a crossover', { isCrossover: true, ...swapped }, ['-', '85', '86', '87'], 'FAIL: Crossover'],
  ['a voltage', { isHighVoltage: true }, ['-', '-', '-', '-'], 'Fail: High Voltage'],
  ['no cable', { isPatched: false, Main_Data: [] }, ['-', '-', '-', '-'], 'FAIL: Wiremap Failure'],
])('%s: the drawing names it, and its pairs have no length', (_, changes, lengths, heading) => {
  const page = show(cable(changes))
  expect(textsOf(page, '.ethernet-map text')).toContain(heading)
  const [rows] = tablesOf(page)
  // The first row holds the column titles; in the others the length is the second cell.
  expect(rows!.slice(1).map(([, length]) => length)).toEqual(lengths)
})

// The pairs still have stored values here, yet neither figure for the whole cable may be taken
// from them.
test('a cable that was not plugged in has no shortest length', () => {
  expect(pairsOf(show(cable({ isPatched: false })))).toMatchObject({
    Patched: '✖',
    'Length (m)': '-',
    'Resistance (Ω)': '-',
  })
})

/**
 * The four wires of a two-pair job are numbered 0 to 3 without gaps. Which pairs they belong to is
 * known only from the job's pair combinations.
 */
const two = [0, 1, 2, 3]
const ofTwo = { Main_Data: two, Remote_Data: two, Short_Data: [8, 8, 8, 8] }

// Stored lists come in two shapes. With four values, those of pairs 3-6 and 7-8 are picked by
// position, 85 and 87. With two values, 21 and 22 are moved to the second and fourth row. The rows
// of the other pairs stay, with a dash for the length and the limit still printed.
test.each<[string, Partial<CopperTestResult>, string[]]>([
  ['of a whole cable', {}, ['-', '85', '-', '87']],
  ['of the job alone', { ...ofTwo, Length: [21, 22] }, ['-', '21', '-', '22']],
])('a job of two pairs with values %s', (_, changes, lengths) => {
  const Cable = { ...copperResult().ProjectProfileDetail.Cable, PairCombinations: '36  78' }
  const page = show(cable(changes, { Cable }))
  const [rows] = tablesOf(page)
  expect(rows!.slice(1).map(([, length, limit]) => [length, limit])).toEqual(
    lengths.map(length => [length, '90']),
  )
  // These attributes single out one column of pin labels. Only the pins of the configured pairs
  // are drawn, followed by S.
  const pins = textsOf(page, '.ethernet-map text[text-anchor=end][fill="#333"]')
  expect(pins).toEqual(['3', '6', '7', '8', 'S'])
})

// A limit that is switched off reads as a dash, but one that is missing or no number leaves its
// cell empty. 100 m are 328.08 ft and print as 328.
test.each([
  [{ Length: '100', isLengthEnabled: true }, '328'],
  [{ Length: '100', isLengthEnabled: false }, '-'],
  [{ Length: undefined, isLengthEnabled: true }, ''],
  [{ Length: 'none', isLengthEnabled: true }, ''],
])('lengths in feet; a limit of %j reads "%s"', (limit, text) => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  const page = show(cable({ Length: [10, 20, 30, 40] }, { Limit: { Name: '', ...limit } }))
  const [rows] = tablesOf(page)
  expect(rows!.slice(0, 2)).toEqual([
    ['Length', 'Result (ft)', 'Limit (ft)', 'Pass/Fail'],
    ['Pair 1-2', '33', text, 'Pass'],
  ])
  // The shortest pair, 10 m, is 32.8 ft and rounds to 33.
  expect(pairsOf(page)['Length (ft)']).toBe('33')
})

// A measured wattage is printed as it is. Without one, type 3 with class 6 gives 51 W, and type 1
// with class 8 gives no figure, hence the dash.
test.each<[string, Partial<PoEData>, string]>([
  ['as measured', { wattage: 24.5 }, '24.5 W'],
  ['as type and class promise', { type: 3, class: 6 }, '51 W'],
  ['unknown', { type: 1, class: 8 }, '-'],
])('the page of a port has its power, %s, and no wires', (_, changes, wattage) => {
  const PoEData = { ...port.PoEData!, ...changes }
  const page = show(cable({ PoEData, TestStatus: Status.INFO }))
  expect(pairsOf(page)).toEqual({
    ...about,
    Class: String(PoEData.class),
    Type: String(PoEData.type),
    Voltage: '48.1',
    'Voltage Pair': '12-36',
    Wattage: wattage,
  })
  // With the status "Info" a port is not judged, so its page must not carry the cross that a cable
  // would get.
  expect(page.querySelectorAll('.table-wrapper, .ethernet-map, .fail-icon')).toHaveLength(0)
})

test('what a tester or a file says never becomes markup', () => {
  const evil = '<img src=x onerror=alert(1)>'
  const result = cable({}, { Operator: evil, TestOption: evil as TestOptionType })
  // These are set after `cable()`, which would overwrite the remote ID and the version with its
  // own. The remote ID matters most, as the drawing enters the page as raw HTML and not through
  // React's escaping.
  const page = show({ ...result, remoteId: evil, AppVersion: evil, Resistance: [evil, evil] })
  expect(textsOf(page, '.ethernet-map text')).toContain(`Remote ID: ${evil}`)
  expect(pairsOf(page).Operator).toBe(evil)
  // The logo is the one picture a page has by itself, so any other would come from the stored
  // texts.
  expect(page.querySelectorAll('img:not(.logo)')).toHaveLength(0)
})

test('a job of unknown kind has a test option in place of a pinout', () => {
  const job = { ProfileType: 'X' as ProfileType, TestOption: 'Y' as TestOptionType }
  expect(pairsOf(show(cable({}, job)))['Test option']).toBe('Y')
})

test('a record with gaps still makes its page', () => {
  const records = [{} as CopperTestResult, ...damaged(cable()), ...damaged(cable(port))]
  // Guards the loop below, which would pass without checking anything if the list of damaged
  // records were empty.
  expect(records.length).toBeGreaterThan(200)
  for (const record of records) {
    const html = write(pageOf(record))
    expect(html).toContain('Longitude')
    // These are the traces a gap leaves when it is put into a text unchecked. The search runs over
    // the whole markup, so it also covers attributes and the drawing.
    expect(html).not.toMatch(/undefined|null|NaN|\[object/)
  }
})
