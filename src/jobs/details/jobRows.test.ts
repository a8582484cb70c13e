/*
 * Checks the texts of the job rows by turning template jobs into plain strings. The helper read
 * drops the hidden rows and joins the label, lines, details and figures of each other row with
 * bars, so a whole screen can be compared at once. Units come from shared settings, which are put
 * back after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { ProfileLimit_Type, ProfileType, TestOptionType, UnitOptions } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import type { LimitModel, ProjectProfileModel } from '../../core/records'
import { setApplicationLimits } from '../../measurement/jobLimits'
import { copyTemplateJob } from '../../projects/templateJobs'
import { jobRows } from './jobRows'

// The last cases switch to feet; left in place, that would reach tests that expect metres.
afterEach(() => setCurrentSettingsInfo({}))

/**
 * The changes replace whole top-level fields. To alter single values inside Limit, the tests use
 * Object.assign on the copy, which keeps the template's other limits.
 */
const templateOf = (type: ProfileType, changes: Partial<ProjectProfileModel> = {}) => ({
  ...copyTemplateJob(type)!,
  ...changes,
})

/** What stands in each row, from left to right. */
const read = (job: ProjectProfileModel) =>
  jobRows
    .filter(({ isShown }) => isShown?.(job) ?? true)
    .map(row =>
      [
        row.label(job),
        ...(row.lines?.(job) ?? []),
        ...(row.details?.(job) ?? []),
        ...[...(row.figures?.(job) ?? []), ...(row.table?.(job) ?? [])].map(
          ({ label, text, unit }) => `${label}: ${text}${unit ? ` ${unit}` : ''}`,
        ),
      ].join(' | '),
    )

/**
 * The limit is the second row for every type, right after the job type.
 */
const readLimit = (job: ProjectProfileModel) => read(job)[1]

// The full list also proves which rows are absent, such as the MPO ones. The operator label ends
// in a space of its own, hence the two spaces before its bar.
test('a fiber job says all that a test goes by', () => {
  const job = templateOf(ProfileType.MMF)
  Object.assign(job.Limit, { ShortLoss: 3, LongLoss: 1.5 })
  expect(read(job)).toEqual([
    'Job Type | MM Fiber Certification',
    'Limit | TIA-568.3-E MultiMode REF Grade | 850 nm: 3 dB/km | 1300 nm: 1.5 dB/km',
    'Configuration | Dual Ended Unidirection',
    'Cable | Generic MMF MultiMode OM4 | n1=1.4925 | n2=1.4925',
    'Connector | LC',
    'Label Scheme | Simple | A-0001 – A-5000',
    'Operator  | Default | -',
    'Test option | Duplex Fiber in same Label ID',
  ])
})

// The limit row has no name here, only figures, and the cable row shows no indexes.
test('a copper job has limits, constants and a pinout of its own', () => {
  expect(read(templateOf(ProfileType.LPCU))).toEqual([
    'Job Type | Copper Test',
    'Limit | Resistance (Ω): 25 | Length (m): 120',
    'Cable | Generic CAT 6A UTP',
    'Length Constants',
    'Label Scheme | Simple | A-0001 – A-5000',
    'Operator  | Default | -',
    'Pinout | T568A',
  ])
})

// Only the length survives: 12.50 is shown as 12.5 m, the delay is enabled but 0, and the skew has
// a value but is not enabled here. The undefined adapter and polarity fall back to 24 and Polarity
// A.
test('an MPO job has an adapter, and those optional limits that judge something', () => {
  const job = templateOf(ProfileType.MPOF, { adapterType: undefined, polarityType: undefined })
  Object.assign(job.Limit, {
    isMPOLengthLimitEnabled: true,
    MPOLengthLimit: '12.50',
    isMPODelayLimitEnabled: true,
    MPODelayLimit: '0',
    MPODelaySkewLimit: '7',
  })
  const rows = read(job)
  expect(rows.slice(2, 6)).toEqual([
    'Optional MPO Limits | Length: 12.5 m',
    'Cable | Generic SMF SingleMode OS2 | n1=1.4925 | n2=1.4925',
    'Connector | LC',
    'Adapter & Polarity | 24 - Polarity A',
  ])
  // The test option row would follow the operator, so this shows that MPO jobs lack it.
  expect(rows.at(-1)).toContain('Operator')
})

// Each case gives a title, the job type, limit values to lay over the template, the kind of limit
// if it changes, and the start of the expected row. Changed values put # around the name. In feet,
// 400 m reads 1312 and 120 m reads 394.
test.each<[string, ProfileType, Partial<LimitModel>, ProfileLimit_Type | undefined, string]>([
  [
    'an edited limit',
    ProfileType.MMF,
    { isTIAorISO: true, ShortLoss: 2, OriginalValues: { ShortLoss: 3 } as never },
    undefined,
    '#TIA-568.3-E MultiMode REF Grade# | 850 nm: 2 dB/km',
  ],
  [
    'a loss budget',
    ProfileType.SMF,
    { Name: 'Loss Budget', ShortLoss: 1.2, LongLoss: '-' },
    ProfileLimit_Type.LossBudget,
    'Loss Budget | 1310 nm: 1.2 dB | 1550 nm: -',
  ],
  [
    'an application',
    ProfileType.MMF,
    { Name: '10GBASE-S', Standard: 'IEEE', ShortLoss: '2.6', LongLoss: '-' },
    ProfileLimit_Type.AppCertification,
    '10GBASE-S | 850 nm: 2.6 dB | 1300 nm: - | Length (OM4): 1312 ft',
  ],
  [
    'copper limits in feet, one of them off',
    ProfileType.CUPOE,
    { Length: '120', Resistance: '25', isLengthEnabled: true, isResistanceEnabled: false },
    undefined,
    'Resistance (Ω): - | Length (ft): 394 | Class: Class 3 (15)',
  ],
])('reads %s', (_, type, limit, kind, expected) => {
  // Feet apply to every case, yet the loss of the edited limit stays in dB/km.
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  const application = { LimitName: '10GBASE-S', Standard: 'IEEE' }
  // The two entries differ only in grade and length, so 1312 ft proves that OM4 was picked; OM3
  // would give 984.
  setApplicationLimits([
    { ...application, FiberGrade: 'OM3', Length: 300 },
    { ...application, FiberGrade: 'OM4', Length: 400 },
  ])
  // The CUPOE job starts from the LPCU template and gets its own type on the next line.
  const job = templateOf(type === ProfileType.CUPOE ? ProfileType.LPCU : type)
  job.ProfileType = type
  Object.assign(job.Limit, limit)
  if (kind) job.ProfileLimit.Type = kind
  expect(readLimit(job)).toContain(`Limit | ${expected}`)
})

// If the pinout counted, the row would show copper figures and lose the limit's name.
test('a fiber job that was left with a pinout is still one', () => {
  const job = templateOf(ProfileType.MMF, { TestOption: TestOptionType.CU_T568A })
  expect(readLimit(job)).toContain('TIA-568.3-E MultiMode REF Grade')
})
