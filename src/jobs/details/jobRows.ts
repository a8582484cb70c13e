// What a job asks for, row by row, and which editor each row opens.
import { ProfileType } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { getJobWavelengths, isCopperJob } from '../../core/kinds'
import type { DecimalValue, ProjectProfileModel } from '../../core/records'
import { formatDecimalNumber, formatNumericForDisplay } from '../../i18n/decimals'
import {
  copperLength,
  INDEX_DECIMALS,
  lengthOf,
  type MeasuredValue,
  ohms,
  withUnit,
} from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { getTestOptionLabel, getTestOptionText } from '../../i18n/texts'
import { getMaximumLength } from '../../measurement/jobLimits'
import { getEditedLimitDisplayName, isMarkedAsEdited } from '../../measurement/limitNames'
import { isConfiguredMPOLimit } from '../../measurement/mpoGrading'
import { getPolarityLabel } from '../../mpo/polarity'
import { isPerKilometre } from '../limits/limitEdit'
import { optionalLimits, readOptionalLimit } from '../limits/optionalLimits'

/**
 * Rows only read the job. Readonly bars assigning its own fields, but not those of nested objects
 * such as Limit.
 */
type Job = Readonly<ProjectProfileModel>

export interface Figure {
  label: string
  text: string
  /** Unless the label or the text says it. */
  unit?: string
}

/**
 * One row of the screen. Nearly all parts are functions of the job, so texts, units and visibility
 * are worked out when the row is read, not when the module loads. A part left out shows nothing,
 * except isShown: without it the row is always there.
 */
export interface JobRow {
  label: (job: Job) => string
  /**
   * An entry may be undefined, since a text lookup can miss or an optional part of the job can be
   * absent.
   */
  lines?: (job: Job) => readonly (string | undefined)[]
  /** The user has changed what it stands for. */
  isEdited?: (job: Job) => boolean
  /** Beneath, in small letters. */
  details?: (job: Job) => readonly string[]
  /** What is read from a ladder. */
  figures?: (job: Job) => readonly Figure[]
  /**
   * Has the shape of figures but is kept apart from them; the optional MPO limits use it.
   */
  table?: (job: Job) => readonly Figure[]
  isShown?: (job: Job) => boolean
  /** Of the screen or sheet that changes it. */
  route?: (job: Job) => string
  /** Is chosen right here. */
  isOperator?: boolean
  /**
   * Also serves as the React key of the row, so it must be unique within jobRows.
   */
  testID: string
}

// Not by its pinout: a fiber job may have been left with one.
const isCopper = ({ ProfileType }: Job): boolean => isCopperJob({ ProfileType })
const isMpo = (job: Job): boolean => job.ProfileType === ProfileType.MPOF
/**
 * Includes MPO jobs; a row meant for other fiber jobs must rule those out as well.
 */
const isFiber = (job: Job): boolean => !isCopper(job)

const texts = () => strings.ProfileDetailsScreen
/**
 * String(key) lets a missing value through: undefined looks up 'undefined' and, finding nothing,
 * gives undefined instead of throwing.
 */
const textOf = (section: Partial<Record<string, string>>, key: unknown): string | undefined =>
  section[String(key)]

/**
 * Carries the edit mark in the text itself, as in "#TIA-568.3-E MultiMode REF Grade#"; isEdited of
 * the limit row reads it back from there.
 */
const limitName = ({ Limit, ProfileLimit }: Job): string =>
  getEditedLimitDisplayName(Limit, ProfileLimit)

/**
 * A limit that is switched off is passed on as '-', so its line stays visible without a value.
 * CUPOE jobs get a fixed class line in addition.
 */
function copperLimits({ Limit, ProfileType: type }: Job): Figure[] {
  const { RESISTANCE, LENGTH, CLASS } = texts()
  // Moves the unit into the label and leaves the number bare: 120 m with feet chosen becomes
  // "Length (ft)" and "394".
  const figure = (label: string, { text, unit }: MeasuredValue) => ({
    label: `${label} (${unit})`,
    text,
  })
  return [
    figure(RESISTANCE, ohms(Limit.isResistanceEnabled ? Limit.Resistance : '-')),
    figure(LENGTH, copperLength(Limit.isLengthEnabled ? Limit.Length : '-')),
    ...(type === ProfileType.CUPOE ? [{ label: CLASS, text: 'Class 3 (15)' }] : []),
  ]
}

/** The greatest length of an application, which differs by the grade of the fiber. */
function maximumLength({ Limit, ProfileLimit }: Job): Figure[] {
  // Undefined when the limit has no such length, in which case no figure is added.
  const length = getMaximumLength({ Limit, ProfileLimit })
  if (length === undefined) return []
  // The spread supplies text and unit, without decimals: 400 m for OM4 in feet gives "Length
  // (OM4)", "1312" and "ft".
  return [{ label: `${texts().LENGTH} (${Limit.Type})`, ...lengthOf(length, 0) }]
}

/** What the fiber itself may lose, and how long it may be. */
function fiberLimits(job: Job): Figure[] {
  // The order matters: the first wavelength is paired with ShortLoss and the second with LongLoss,
  // such as 850 and 1300 nm for multimode.
  const [short, long] = getJobWavelengths(job, CurrentDeviceInfo)
  const unit = isPerKilometre(job) ? 'dB/km' : 'dB'
  const lossAt = (wavelength: number | undefined, loss: DecimalValue | null | undefined) => {
    // An empty result also becomes '-', and a dash gets no unit, so a missing loss reads "1550 nm:
    // -" and not "- dB".
    const text = formatNumericForDisplay(loss) || '-'
    return { label: `${wavelength} nm`, text, unit: text === '-' ? undefined : unit }
  }
  return [
    lossAt(short, job.Limit.ShortLoss),
    lossAt(long, job.Limit.LongLoss),
    ...maximumLength(job),
  ]
}

/** The optional limits by which an MPO job judges its fibers. */
const mpoLimits = ({ Limit }: Job): Figure[] =>
  optionalLimits
    .filter(({ flag, field }) => isConfiguredMPOLimit(Limit[flag], Limit[field]))
    .map(row => {
      // The number is formatted from the stored limit, while measure(0) is called only for its
      // unit. The text must follow the spread to replace that zero: "12.50" ends as "12.5 m".
      const text = formatNumericForDisplay(readOptionalLimit(Limit, row))
      return { label: row.label(), text: withUnit({ ...row.measure(0), text }) }
    })

/** The light's index in the fiber at both wavelengths. */
const groupIndexes = ({ Cable }: Job): string[] => [
  `n1=${formatDecimalNumber(Cable.RefractiveIndex1, INDEX_DECIMALS)}`,
  `n2=${formatDecimalNumber(Cable.RefractiveIndex2, INDEX_DECIMALS)}`,
]

/**
 * The order here is the order on the screen. Rows that do not apply to a job are left out by
 * isShown, so one list serves copper, fiber and MPO jobs.
 */
export const jobRows: readonly JobRow[] = [
  {
    label: () => texts().PROFILETYPE,
    lines: job => [textOf(strings.JobType, job.ProfileType)],
    testID: 'JobType',
  },
  {
    label: () => texts().LIMIT,
    // Copper jobs show their figures without a name, so the edit mark below is not looked for on
    // them either.
    lines: job => (isCopper(job) ? [] : [limitName(job)]),
    isEdited: job => isFiber(job) && isMarkedAsEdited(limitName(job)),
    figures: job => (isCopper(job) ? copperLimits(job) : fiberLimits(job)),
    route: job => (isCopper(job) ? 'CopperLimits' : 'Limits'),
    testID: 'JobLimit',
  },
  {
    label: () => texts().OPTIONAL_MPO_LIMITS,
    table: mpoLimits,
    isShown: isMpo,
    route: () => 'OptionalMPOLimits',
    testID: 'JobMpoLimits',
  },
  {
    label: () => texts().CONFIGURATION,
    lines: job => [textOf(strings.ConfigurationType, job.Configuration)],
    isShown: job => isFiber(job) && !isMpo(job),
    route: () => 'Configurations',
    testID: 'JobConfiguration',
  },
  {
    label: () => texts().CABLE,
    lines: ({ Cable }) => [`${Cable.Manufacture} ${Cable.Name}`],
    details: job => (isCopper(job) ? [] : groupIndexes(job)),
    route: () => 'Cables',
    testID: 'JobCable',
  },
  {
    label: () => texts().CAPACITANCE_CONFIGURATION,
    isShown: isCopper,
    route: () => 'LearnLengthConstantScreen',
    testID: 'JobLengthConstants',
  },
  {
    label: () => texts().CONNECTOR,
    lines: ({ Connector }) => [Connector?.Name],
    isShown: isFiber,
    route: () => 'Connectors',
    testID: 'JobConnector',
  },
  {
    label: () => texts().ADAPTER_POLARITY,
    // Jobs that lack these fields read as "24 - Polarity A".
    lines: ({ adapterType = 24, polarityType = 'POLARITY_A' }) => [
      `${adapterType} - ${getPolarityLabel(polarityType)}`,
    ],
    isShown: isMpo,
    route: () => 'AdapterPolarity',
    testID: 'JobAdapter',
  },
  {
    label: () => texts().LABLESCHEME,
    lines: ({ LabelScheme }) => [LabelScheme?.Name],
    // Without a first label there is no range to show, only the scheme's name; otherwise it reads
    // like "A-0001 – A-5000".
    details: ({ LabelScheme }) =>
      LabelScheme?.Start ? [`${LabelScheme.Start} – ${LabelScheme.End}`] : [],
    route: () => 'CreateNewLabels',
    testID: 'JobLabels',
  },
  {
    label: () => texts().OPERATOR,
    lines: ({ OperatorDetails }) => [OperatorDetails?.userName],
    // Uses || and not ??, because a typed name is kept with an empty e-mail, which should read as
    // a dash too.
    details: ({ OperatorDetails }) => [OperatorDetails?.email || '-'],
    isOperator: true,
    testID: 'JobOperator',
  },
  {
    // The label depends on the job: "Pinout" for copper, "Test option" for fiber.
    label: job => getTestOptionLabel(job),
    lines: ({ TestOption }) => [getTestOptionText(TestOption)],
    isShown: job => !isMpo(job),
    route: () => 'TestOption',
    testID: 'JobTestOption',
  },
]
