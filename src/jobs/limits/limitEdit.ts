// What the user can change of a job's limit.
import { LogCategory, ProfileLimit_Type } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { readNumber } from '../../core/numbers'
import type {
  DecimalValue,
  LimitModel,
  ProfileLimitModel,
  ProjectProfileModel,
} from '../../core/records'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { getEditedLimitDisplayName, isMarkedAsEdited } from '../../measurement/limitNames'
import { saveCurrentJob } from '../../projects/currentJob'
import { Draft, type Fault } from '../../ui/frames/draft'

/** As they stand on the screen: what belongs together, together. */
const groups = [
  ['ShortLoss', 'LongLoss'],
  ['NoOfEndConnector', 'EndAdapterLoss'],
  ['NoOfAdaptor', 'AdapterLoss'],
  ['NoOfSplice', 'SpliceLoss'],
] as const
const losses = ['ShortLoss', 'LongLoss', 'EndAdapterLoss', 'AdapterLoss', 'SpliceLoss'] as const
const counts = ['NoOfEndConnector', 'NoOfAdaptor', 'NoOfSplice'] as const

export type LimitField = (typeof groups)[number][number]
/** As typed, with a point, or as the job has them. */
export type LimitValues = Record<LimitField, DecimalValue | null | undefined>
export type LimitGroups = readonly (readonly LimitField[])[]
export type LimitedJob = Pick<ProjectProfileModel, 'Limit' | 'ProfileLimit'>

export const isCount = (field: LimitField): boolean => counts.some(count => count === field)

/** A limit can leave a wavelength open, which reads "-". */
export const isWavelengthLossField = (field: string): boolean =>
  groups[0].some(loss => loss === field)

function mapFields<Name extends string, Value>(
  names: readonly Name[],
  read: (name: Name) => Value,
) {
  return Object.fromEntries(names.map(name => [name, read(name)])) as Record<Name, Value>
}

/** Digits, and a fraction where there is one: no sign, no exponent. */
export const isNumberOrFloat = (value: unknown): boolean =>
  /^\d+(\.\d+)?$/.test(String(value ?? '').trim())

export const isValidLimitValue = (field: string, value: unknown): boolean =>
  isNumberOrFloat(value) || (isWavelengthLossField(field) && String(value).trim() === '-')

export const isLossBudget = ({ Limit }: Pick<LimitedJob, 'Limit'>): boolean =>
  Limit.Name === ProfileLimit_Type.LossBudget

/** A certification limit grows with the length of the link; the others are the allowed loss itself. */
export const isPerKilometre = (job: LimitedJob): boolean =>
  !isLossBudget(job) && job.ProfileLimit?.Type !== ProfileLimit_Type.AppCertification

/** A loss budget has no parts to count; copper jobs have limits of another kind. */
export function getLimitGroups(job: LimitedJob): LimitGroups {
  if (!job.ProfileLimit) return []
  return isLossBudget(job) ? groups.slice(0, 1) : groups
}

/** Whose limits the user can lower, never raise. */
export const cappedStandards = {
  /** Counts when a limit is chosen. */
  chosen: ['TIA', 'ISO/IEC'],
  /** Counts for limits that have not been chosen, such as those of new jobs. */
  given: ['TIA', 'ISO'],
}

/** With all that its values are held against, also when it has never been edited. */
function readLimit({ Limit }: LimitedJob) {
  const { IsEditedLimit, EditedLimitFields, ...limit } = Limit
  return {
    ...limit,
    isTIAorISO: limit.isTIAorISO ?? cappedStandards.given.includes(limit.Standard ?? ''),
    OriginalValues: limit.OriginalValues ?? mapFields(losses, field => limit[field]),
    CappedLimitMax: limit.CappedLimitMax ?? Limit,
  } satisfies LimitModel
}

/** Marked as soon as a value differs from those that the limit was chosen with. */
export function getLimitDisplayName(job: LimitedJob, values: Readonly<LimitValues>): string {
  const typed = mapFields(losses, field => values[field] ?? undefined)
  return getEditedLimitDisplayName({ ...readLimit(job), ...typed }, job.ProfileLimit)
}

type LimitFault = Fault<LimitValues>

const fault = (field: LimitField, text: string, log: string): LimitFault => ({
  field,
  text,
  title: strings.Limits.ALERT,
  log,
})

/** What a standard allows can be lowered, never raised. */
function validateCappedLimitValues(job: LimitedJob, values: Partial<LimitValues>): LimitFault[] {
  const { isTIAorISO, CappedLimitMax: caps } = readLimit(job)
  if (!isTIAorISO) return []
  return losses.flatMap(field => {
    const cap = readNumber(caps[field])
    const value = values[field]
    if (cap === undefined || !isNumberOrFloat(value) || Number(value) <= cap) return []
    const text = formatString(strings.Limits.MAXVALUEVALIDATIONMESSAGE, caps[field])
    return fault(field, text, `${field} is greater than the selected limit value.`)
  })
}

/** A value that is too high is not even taken over. */
function updateCappedLimitValue(job: LimitedJob, values: Partial<LimitValues>) {
  const faults = validateCappedLimitValues(job, values)
  return faults.length > 0 ? { values: {}, faults } : { values }
}

/** The parts of a link count only where its limit is made up of them. */
const canBeEmpty = (job: LimitedJob, field: LimitField): boolean =>
  isCount(field) && !isPerKilometre(job)

function checkLimit(
  job: LimitedJob,
  values: Readonly<LimitValues>,
  { place }: EditLog,
): LimitFault[] {
  const { NEGATIVEVALUEVALIDATIONMESSAGE, VALIDATIONMESSAGE } = strings.Limits
  const fields = getLimitGroups(job)
    .flat()
    .filter(field => values[field] !== '' || !canBeEmpty(job, field))
  const negative = fields.filter(field => /^-./.test(String(values[field] ?? '')))
  if (negative.length > 0) {
    const log = `Negative values are not allowed in the ${place} field.`
    return negative.map(field => fault(field, NEGATIVEVALUEVALIDATIONMESSAGE, log))
  }
  const unreadable = fields.filter(field => !isValidLimitValue(field, values[field]))
  if (unreadable.length > 0) {
    const log = `Only numbers are required in the ${place} field.`
    return unreadable.map(field => fault(field, VALIDATIONMESSAGE, log))
  }
  return validateCappedLimitValues(job, values)
}

const toLoss = (value: unknown): DecimalValue => (value === '-' ? value : Number(value) || 0)

/** The job's records with checked values in them. */
function changeLimit(job: LimitedJob, values: Readonly<LimitValues>): LimitedJob {
  const limit = readLimit(job)
  const Name = getLimitDisplayName(job, values)
  const isBudget = isLossBudget(job)
  return {
    Limit: {
      ...limit,
      ...mapFields(losses, field => toLoss(values[field])),
      Name,
      OriginalValues: isBudget ? null : limit.OriginalValues,
      IsEditedLimit: isMarkedAsEdited(Name),
    },
    ProfileLimit: {
      ...job.ProfileLimit,
      ...mapFields(counts, field => Math.round(Number(values[field]) || 0)),
      Type: isBudget ? ProfileLimit_Type.LossBudget : job.ProfileLimit.Type,
    },
  }
}

/**
 * The job with a limit of another kind. What else its old one holds stays, but for the values that
 * edits were held against.
 */
export const giveLimit = (
  job: LimitedJob,
  limit: Partial<LimitModel>,
  parts: ProfileLimitModel,
): LimitedJob => ({
  Limit: {
    ...job.Limit,
    OriginalValues: undefined,
    CappedLimitMax: undefined,
    isTIAorISO: false,
    ...limit,
  },
  ProfileLimit: { ...job.ProfileLimit, ...parts },
})

export interface LimitEdit {
  job: LimitedJob
  draft: Draft<LimitValues>
  /** Whether the current job gets another limit, or something besides, when it is saved. */
  isNew: boolean
}

/** All that tells one limit from another. */
const nameLimit = ({ Limit, ProfileLimit }: LimitedJob): string =>
  [ProfileLimit?.Type, Limit.Standard, Limit.Name, Limit.Type].join(' | ')

interface EditLog {
  /** What the log calls the editor. */
  place: string
  saved?: string
}

interface EditOptions extends EditLog {
  /** What enters the job together with the limit. */
  besides?: Partial<ProjectProfileModel>
}

/**
 * Edits a limit that the current job has, or is to have. The job keeps its old one until the new one is
 * on disk.
 */
export function editLimit(job: LimitedJob, { besides, ...log }: EditOptions): LimitEdit {
  const values: LimitValues = {
    ...mapFields(losses, field => job.Limit[field]),
    ...mapFields(counts, field => job.ProfileLimit?.[field]),
  }
  const save = async (edited: Readonly<LimitValues>) => {
    await saveCurrentJob({ ...besides, ...changeLimit(job, edited) }, { isWrittenFirst: true })
    if (log.saved) logInfo(log.saved, LogCategory.DATABASE, CurrentProfile.ProfileName)
  }
  const draft = new Draft<LimitValues>(
    values,
    edited => checkLimit(job, edited, log),
    save,
    entry => updateCappedLimitValue(job, entry),
  )
  const isNew = besides !== undefined || nameLimit(job) !== nameLimit(CurrentProfile)
  return { job, draft, isNew }
}

export const openLimit = (job: LimitedJob): LimitEdit => editLimit(job, { place: 'limit' })
