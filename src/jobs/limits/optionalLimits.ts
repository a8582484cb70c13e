// The limits that an MPO job can have besides the losses of its fibers.
import { UnitOptions } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import { convertLengthToMeter } from '../../core/lengths'
import type { LimitModel, ProjectProfileModel } from '../../core/records'
import { roundHalfUp } from '../../core/rounding'
import { lengthOf, nanoseconds } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { getFiniteMPONumber, isValidEnabledMPOLimit } from '../../measurement/mpoGrading'
import { saveCurrentJob } from '../../projects/currentJob'
import { Draft, type Fault } from '../../ui/frames/draft'
import { tidyNumber } from './copperLimits'

/**
 * Cuts from the first opening bracket to a closing one at the very end, with the space before it:
 * 'Delay (ns)' becomes 'Delay'. Other labels stay as they are.
 */
const withoutUnit = (label: string): string => label.replace(/\s*\(.*\)$/, '')

/**
 * Reading, tidying, checking and storing all walk through this table, and its order is that of the
 * faults. The types below are derived from its literal names, which is why it needs 'as const'.
 */
export const optionalLimits = [
  {
    field: 'MPOLengthLimit',
    flag: 'isMPOLengthLimitEnabled',
    // A function, so the text is looked up when it is shown and not once when the module loads.
    label: () => strings.ProfileDetailsScreen.LENGTH,
    measure: lengthOf,
  },
  {
    field: 'MPODelayLimit',
    flag: 'isMPODelayLimitEnabled',
    label: () => withoutUnit(strings.SummaryAutoTestScreen.DELAY),
    measure: nanoseconds,
  },
  {
    field: 'MPODelaySkewLimit',
    flag: 'isMPODelaySkewLimitEnabled',
    label: () => withoutUnit(strings.SummaryAutoTestScreen.DELAY_SKEW),
    measure: nanoseconds,
  },
] as const

export type OptionalLimit = (typeof optionalLimits)[number]
/** What is typed has a point, and a length is in the user's unit. */
export type OptionalLimits = Record<OptionalLimit['flag'], boolean> &
  Record<OptionalLimit['field'], string>

type Limits = Pick<LimitModel, OptionalLimit['field' | 'flag']>

/** In the user's unit, without needless digits. */
export function readOptionalLimit(limit: Limits, { field, measure }: OptionalLimit): string {
  // A stored value that gives no finite number is shown as an empty field. With feet as the unit,
  // a stored '100' is shown as '328.08'.
  const stored = getFiniteMPONumber(limit[field])
  return stored === undefined ? '' : String(roundHalfUp(Number(measure(stored).value)))
}

/** Only digits and one point can be typed; who switches a limit off gives up its value. */
function tidyEntry(entry: Partial<OptionalLimits>) {
  // A copy, so the caller's entry stays untouched.
  const values = { ...entry }
  for (const { field, flag } of optionalLimits) {
    const text = values[field]
    // An entry holds just what has changed. A field without text in it is left out here, and
    // storeLimits empties the value of a limit that is off in any case.
    if (text === undefined) continue
    const [whole, ...fraction] = text.replace(/[^\d.]/g, '').split('.')
    // The first point stays and later ones go: '1.2.3' splits into '1', '2' and '3' and becomes
    // '1.23'. A point at the end survives, or nobody could type on from '5.' to '5.5'.
    const number = fraction.length > 0 ? `${whole}.${fraction.join('')}` : whole!
    values[field] = values[flag] === false ? '' : tidyNumber(number)
  }
  return { values }
}

/**
 * A limit that is off may be empty; one that is on is refused when it is empty or zero.
 */
const checkLimits = (values: Readonly<OptionalLimits>): Fault<OptionalLimits>[] =>
  optionalLimits
    .filter(({ field, flag }) => !isValidEnabledMPOLimit(values[flag], values[field]))
    .map(({ field }) => ({
      field,
      text: strings.ProfileDetailsScreen.OPTIONAL_MPO_LIMITS_FIELD_ERROR,
    }))

/**
 * The result is not rounded: '100' feet become '30.47999902464003'. In metres the text is kept as
 * typed, so '12.50' keeps its last zero.
 */
const toMetres = (length: string): string =>
  CurrentSettingsInfo.unitValue === UnitOptions.FEET ? String(convertLengthToMeter(length)) : length

/**
 * Expects the limit as it was before the edit, to tell changed fields from those that merely show
 * a rounded value.
 */
function storeLimits(values: Readonly<OptionalLimits>, before: Limits): Limits {
  const stored = optionalLimits.map(limit => {
    const { field, flag } = limit
    const text = values[field]
    // What is shown is rounded: a limit that nobody has changed must not get any lower by that.
    const isKept = text === readOptionalLimit(before, limit)
    // Example in feet: a stored '100' is shown as '328.08', which would come back as about 99.999
    // metres. As the text is the same as shown, '100' itself is stored again.
    const value = isKept ? before[field] : field === 'MPOLengthLimit' ? toMetres(text) : text
    return { [flag]: values[flag], [field]: values[flag] ? value : '' }
  })
  // Holds the three flags and their values and nothing else, so spreading it over the job's limit
  // leaves the other properties there alone.
  return Object.assign({}, ...stored)
}

/**
 * Works for a job without a limit too: its flags then start as false and its fields empty. On
 * saving, the values are merged into the limit of the job that saveCurrentJob hands over, not into
 * the one read here.
 */
export function openOptionalLimits({ Limit }: ProjectProfileModel) {
  const read = optionalLimits.map(limit => ({
    [limit.flag]: Limit?.[limit.flag] === true,
    [limit.field]: readOptionalLimit(Limit ?? {}, limit),
  }))
  return new Draft<OptionalLimits>(
    Object.assign({}, ...read),
    checkLimits,
    values =>
      saveCurrentJob(
        job => ({ Limit: { ...job.Limit, ...storeLimits(values, job.Limit ?? {}) } }),
        { isWrittenFirst: true },
      ),
    tidyEntry,
  )
}
