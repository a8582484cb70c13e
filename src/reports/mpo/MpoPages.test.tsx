// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { Polarities, Status } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import type { LimitModel, MPOFiberResult, MPOTestResult } from '../../core/records'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { damaged, report as pageReport, pairsOf, rowsOf, textsOf } from '../pages/printedPage'
import type { JobReport, PageSize } from '../report'
import { mpoFiber, mpoResult } from '../resultFixtures'
import { MpoChartPalette } from './chart'
import { generateMPOSummaryPDF } from './MpoPages'

beforeEach(() => void useMemoryPlatform())

const reportOn = (pageSize: PageSize): JobReport => ({
  ...pageReport,
  profileContent: CurrentProfile,
  pageSize,
})

/**
 * Drops everything up to the body, so that checks of the text do not meet the style sheet. The `s`
 * flag is needed for the dot to run across line breaks.
 */
const write = (result: MPOTestResult, pageSize: PageSize = 'A4'): string =>
  generateMPOSummaryPDF(result, reportOn(pageSize)).replace(/.*<body>/s, '')

function show(result: MPOTestResult, pageSize?: PageSize): HTMLElement {
  const body = document.createElement('body')
  body.innerHTML = write(result, pageSize)
  return body
}

type Loss = number | '-'

/** Its losses at 1310 and 1550 nm, from main to remote and back; the limits are 0.75 and 0.6 dB. */
function fiber(number: number, to: [Loss, Loss], back: [Loss, Loss] = to, remote = number) {
  // A loss that equals its limit passes, so 0.75 against 0.75 is good, while "-" fails because
  // nothing was measured.
  const judge = (loss: Loss, limit: number) =>
    loss !== '-' && loss <= limit ? Status.PASS : Status.FAIL
  const grade = (LossData: Loss, Limit: number) => ({
    LossData,
    Limit,
    // An open position has no verdict.
    TestResult: remote === 0 ? Status.INFO : judge(LossData, Limit),
  })
  const way = ([short, long]: [Loss, Loss]) => ({
    shortData: grade(short, 0.75),
    longData: grade(long, 0.6),
  })
  // The skew grows with the number, 0.5 ns for fiber 1 and 1.5 ns for fiber 3, so the last
  // connected fiber is the slowest one.
  return {
    ...mpoFiber(number, remote),
    lossLimitMarginData: { main: way(to), remote: way(back) },
    delaySkew: number / 2,
  } as MPOFiberResult
}

/**
 * Copies each level down to the limits, so the result passed in keeps its own.
 */
const withLimit = (result: MPOTestResult, limit: Partial<LimitModel>): MPOTestResult => {
  const { ProjectProfileDetail: job } = result
  return { ...result, ProjectProfileDetail: { ...job, Limit: { ...job.Limit, ...limit } } }
}

/** What each value of the two tables says, with "+" for a pass and "x" for a failure. */
const figuresOf = (page: HTMLElement) =>
  [...page.querySelectorAll('.figures')].flatMap(table => {
    // The marks are written into the page itself before its rows are read, so any text taken from
    // these tables afterwards has them too.
    for (const icon of table.querySelectorAll('.pass-icon')) icon.textContent = ' [+]'
    for (const icon of table.querySelectorAll('.fail-icon')) icon.textContent = ' [x]'
    return rowsOf(table).map(cells => cells.map(cell => cell.replace(/\s+/g, ' ').trim()))
  })

test('the page says what is stored', () => {
  // The date is made from local parts, where month 10 is November, so the expected 04/11/2024,
  // 09:30:00 does not depend on the time zone of the machine. Dividing by 1000 gives the seconds
  // in which testers store it.
  const tester = {
    STM_Version: '1.0.17',
    NRF_Version: '2.0.7',
    HardWare_Version: '',
    Calibration_Date: new Date(2024, 10, 4, 9, 30).getTime() / 1000,
  }
  const result = mpoResult([fiber(1, [0.5, 0.4]), fiber(2, [0.25, 0.2])], {
    TestTime: new Date(2025, 2, 5, 14, 7, 9).toISOString(),
    PortMapTestStatus: Status.PASS,
    Networks: ['A <1>', 'B'],
    MainDeviceData: { ...tester, Serial_Number: 'MP1\0\0' },
    RemoteDeviceData: { ...tester, Serial_Number: 'MP2' },
    SetRefDetail: [mpoFiber(1), mpoFiber(2)],
    LocationDetail: { Latitude: 48.1371, Longitude: 11.5754 },
    AppVersion: '5.0.19',
  })
  // This is the object inside the result, not a copy, so the changes below reach the page as long
  // as they come before `show`.
  const job = result.ProjectProfileDetail
  job.polarityType = Polarities.POLARITY_B
  job.Cable = { ...job.Cable, CableId: '<A>', RefractiveIndex1: 1.467 }
  const page = show(result)
  expect(textsOf(page, '.container')).toEqual(['Cable ID: <A>Test Summary: Pass'])
  expect(textsOf(page, '.footer-left')).toEqual(['Version : 5.0.19'])
  expect(pairsOf(page)).toMatchObject({
    'Test Time': '05/03/2025, 14:07:09',
    Project: 'Tower <1>',
    Job: 'Riser',
    'Main Device S/N': 'MP1',
    'Main SW ver': '1.0.17 / 2.0.7',
    'Main Cal. Date': '04/11/2024, 09:30:00',
    'Remote Device S/N': 'MP2',
    'Refractive Index (n1/n2)': expect.stringMatching(/^1\.4670 \/ /),
    'Set Reference Date': '05/03/2025, 14:07:09',
    'No.End Connectors': String(job.ProfileLimit.NoOfEndConnector),
    'End Connector Loss': String(job.Limit.EndAdapterLoss),
    Longitude: '11.5754',
  })
  // The average at 1310 nm is (0.5 + 0.25) / 2 = 0.375, shown as 0.38, and its margin is 0.75 -
  // 0.375. The worst loss is the largest one, not the one closest to its limit: 0.5 dB with 0.25
  // to spare is named, although 0.4 dB at 1550 nm has only 0.2 left.
  expect(figuresOf(page)).toEqual([
    ['Polarity Type', 'B [+]', 'Compliant Network'],
    ['Fibers Tested', '2', '● A <1> ● B'],
    ['Pass Rate', '100%'],
    ['Worst Delay Skew', '1.0 ns F02'],
    ['Average Loss (1310)', '0.38 dB', '0.75 dB', '+0.38 dB [+]'],
    ['Average Loss (1550)', '0.3 dB', '0.6 dB', '+0.30 dB [+]'],
    ['Worst Loss (M→R)', '0.5 dB F01', '0.75 dB', '+0.25 dB [+]'],
    ['Worst Loss (R→M)', '0.5 dB F01', '0.75 dB', '+0.25 dB [+]'],
  ])
  expect(textsOf(page, '.section')).toEqual([
    'Test Summary',
    'Loss DetailWorst Loss : 0.5 dB at F01',
    'Length / Delay Detail',
    'Delay Skew DetailWorst Delay Skew : 1 ns at F02',
  ])
  const [short, , lengths] = textsOf(page, 'svg.length-chart')
  expect(short).toContain('1310 nm')
  expect(short).toContain('Limit=0.75 dB')
  expect(lengths).toContain('10.0 m')
})

test('of a main tester whose answer says nothing the app has read it before', () => {
  const silent = { Serial_Number: '', STM_Version: '', Calibration_Date: '0' }
  const read = { SerialNumber: 'MP1\0', STMVersion: '1.0.17', HardwareVersion: '3.2' }
  const result = mpoResult([mpoFiber(1)], {
    MainDeviceData: silent,
    DeviceInfoDetail: read as MPOTestResult['DeviceInfoDetail'],
    CalibrationDate: new Date(2024, 10, 4, 9, 30).getTime() / 1000,
  })
  // An empty serial number, an empty version and a date of "0" all count as no answer, so each is
  // filled from what was read earlier. The zero character that ends the serial number must not be
  // printed.
  expect(pairsOf(show(result))).toMatchObject({
    'Main Device S/N': 'MP1',
    'Main SW ver': '1.0.17 / 3.2',
    'Main Cal. Date': '04/11/2024, 09:30:00',
  })
})

test('signs and colours tell what failed', () => {
  const fibers = [
    fiber(1, [0.5, 0.4], [0.75, 0.6], 2),
    fiber(2, [0.5, 0.61], [0.5, 0.4], 1),
    fiber(3, ['-', '-']),
    // Where no light arrives there is only noise.
    fiber(4, [40, 40], [0, 0], 0),
  ]
  const result = withLimit(mpoResult(fibers, { PortMapTestStatus: Status.FAIL }), {
    isMPODelaySkewLimitEnabled: true,
    MPODelaySkewLimit: '1.4',
  })
  // The job asks for 1 and 2 to be crossed (3 - 1 = 2, 3 - 2 = 1) and for 3 and 4 to go straight.
  // The crossed fibers above are therefore in their right places, and position 4 is expected but
  // arrives nowhere.
  result.ProjectProfileDetail.wiremapConfiguration = [1, 2, 3, 4].map(main => ({
    main,
    remote: main < 3 ? 3 - main : main,
  }))
  const page = show(result)
  // Only fiber 1 passes, one of four. The averages leave out the dashes of fiber 3 and the noise
  // of fiber 4: (0.5 + 0.75 + 0.5 + 0.5) / 4 = 0.5625 at 1310 nm. Fiber 4 is not the worst either,
  // neither with its 40 dB nor with its skew of 2 ns, so F03 is named with 1.5 ns against a limit
  // of 1.4.
  expect(figuresOf(page)).toMatchObject([
    ['Polarity Type', expect.stringContaining('[x]'), 'Compliant Network'],
    ['Fibers Tested', '4', '-'],
    ['Pass Rate', '25%'],
    ['Worst Delay Skew', '1.5 ns F03 [x]'],
    ['Average Loss (1310)', '0.56 dB', '0.75 dB', '+0.19 dB [+]'],
    ['Average Loss (1550)', '0.5 dB', '0.6 dB', '+0.10 dB [+]'],
    ['Worst Loss (M→R)', '0.61 dB F02', '0.6 dB', '-0.01 dB [x]'],
    ['Worst Loss (R→M)', '0.75 dB F01', '0.75 dB', '+0.00 dB [+]'],
  ])
  const failed = [...page.querySelectorAll('svg.length-chart')].map(chart =>
    textsOf(chart, 'g[font-weight=bold] text:first-of-type'),
  )
  // The labels come from the highest fiber down. F02 is marked in the second chart alone, as its
  // 0.61 dB is over the 0.6 for 1550 nm while its 0.5 dB is within the 0.75 for 1310 nm.
  expect(failed).toEqual([['F04', 'F03'], ['F04', 'F03', 'F02'], ['F04'], ['F04']])
})

test('a fiber in the wrong place has not passed, and its cable carries no application', () => {
  const crossed = [fiber(1, [0.5, 0.4], undefined, 2), fiber(2, [0.5, 0.4], undefined, 1)]
  const result = mpoResult([...crossed, fiber(3, [0.5, 0.4]), fiber(4, [0.5, 0.4])], {
    PortMapTestStatus: Status.FAIL,
    Networks: ['400GBASE-DR4'],
  })
  // Here the job wants every fiber straight, so the crossed 1 and 2 fail although their losses are
  // within the limits. That leaves two of four, and the stored network gives way to "-".
  const wiremapConfiguration = [1, 2, 3, 4].map(main => ({ main, remote: main }))
  Object.assign(result.ProjectProfileDetail, { wiremapConfiguration })
  expect(figuresOf(show(result)).slice(1, 3)).toEqual([
    ['Fibers Tested', '4', '-'],
    ['Pass Rate', '50%'],
  ])
})

test('positions that a smaller cable leaves open are no fibers that did not pass', () => {
  const open = (main: number) => fiber(main, [40, 40], [0, 0], 0)
  const result = mpoResult([open(1), fiber(2, [0.5, 0.4]), fiber(3, [0.5, 0.4]), open(4)], {
    PortMapTestStatus: Status.PASS,
  })
  // Only 2 and 3 belong to the job, so the open positions 1 and 4 are not counted at all and the
  // rate is two of two. An open position that the job does list counts as a failed fiber.
  result.ProjectProfileDetail.wiremapConfiguration = [2, 3].map(main => ({ main, remote: main }))
  expect(figuresOf(show(result)).slice(1, 3)).toEqual([
    ['Fibers Tested', '2', '-'],
    ['Pass Rate', '100%'],
  ])
})

test('a cable that is too long or too slow for its job shows it', () => {
  const result = withLimit(mpoResult([mpoFiber(1), mpoFiber(2)]), {
    isMPOLengthLimitEnabled: true,
    MPOLengthLimit: '9',
    isMPODelayLimitEnabled: true,
    MPODelayLimit: '51.5',
  })
  // The third chart is the one of length and delay. Both of its limits are exceeded, by lengths of
  // 10.0 m against 9 and a delay of 52.0 ns against 51.5.
  const chart = show(result).querySelectorAll('svg.length-chart')[2]!
  expect(chart.textContent).toContain('Limit=51.50 ns, Limit=9.00 m')
  const failed = chart.querySelectorAll(`text[fill="${MpoChartPalette.fail}"]`)
  expect([...failed].map(({ textContent }) => textContent)).toEqual(['52.0 ns', '10.0 m', '10.0 m'])
})

test('one limit for all is said once', () => {
  const page = show(mpoResult([mpoFiber(1)]))
  // The four rows are two averages and two worst losses. They can share a cell only because both
  // wavelengths have the same limit here.
  expect(page.querySelector('[rowspan="4"]')?.textContent).toBe('2.5 dB')
})

test.each([
  [8, 'A4', 1],
  [24, 'A4', 1],
  [24, 'Letter', 1],
  [48, 'A4', 2],
  [200, 'Letter', 3],
] as const)('the charts of %d fibers on %s fill so many sheets: %d', (count, pageSize, pages) => {
  const fibers = Array.from({ length: count }, (_, index) => mpoFiber(index + 1))
  const page = show(mpoResult(fibers), pageSize)
  // Each sheet has one footer, so counting footers counts sheets. The number of charts stays at
  // four throughout, since a long chart moves to another sheet but is not cut in two.
  expect(textsOf(page, '.page > .footer')).toHaveLength(pages)
  expect(page.querySelectorAll('svg.length-chart')).toHaveLength(4)
})

test('a record with gaps still makes its page', () => {
  const whole = mpoResult([mpoFiber(1)])
  const records = [
    {},
    { ...whole, fiberResults: 'none', Networks: 'A' },
    { ...whole, fiberResults: [null, {}, ...whole.fiberResults] },
    ...damaged(whole),
    ...[...damaged(mpoFiber(1))].map(part => ({ ...whole, fiberResults: [part] })),
  ]
  // Guards the loop below: if the damaged copies ran out, it would pass without having tried much.
  expect(records.length).toBeGreaterThan(150)
  for (const record of records) {
    // The last row of the loss table must be there, which shows that the tables were drawn to
    // their end. The pattern then catches gaps that were turned into text instead of a dash.
    const page = write(record as MPOTestResult)
    expect(page).toContain('Worst Loss (R→M)')
    expect(page).not.toMatch(/undefined|null|NaN|Infinity|\[object/)
  }
})
