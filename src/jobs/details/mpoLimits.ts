import type { LimitModel } from '../../core/records'
import { roundHalfUp } from '../../core/rounding'
import { formatNumericForDisplay, readDecimal } from '../../i18n/decimals'
import { lengthOf, type MeasuredValue, nanoseconds, withUnit } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { isConfiguredMPOLimit } from '../../mpo/limits'

export interface Figure {
  label: string
  text: string
  /** Unless the label or the text says it. */
  unit?: string
}

/** Without the zeros that fill up its digits. */
const inShort = (measured: MeasuredValue): string => {
  const text = formatNumericForDisplay(roundHalfUp(readDecimal(measured.value) ?? 0))
  return withUnit({ ...measured, text })
}

const withoutUnit = (label: string): string => label.replace(/\s*\(.*\)$/, '')

/** The optional limits by which an MPO job judges its fibers. */
export function listMpoLimits(limit: LimitModel): Figure[] {
  const { DELAY, DELAY_SKEW } = strings.SummaryAutoTestScreen
  const rows = [
    {
      label: strings.ProfileDetailsScreen.LENGTH,
      isEnabled: limit.isMPOLengthLimitEnabled,
      value: limit.MPOLengthLimit,
      measure: lengthOf,
    },
    {
      label: withoutUnit(DELAY),
      isEnabled: limit.isMPODelayLimitEnabled,
      value: limit.MPODelayLimit,
      measure: nanoseconds,
    },
    {
      label: withoutUnit(DELAY_SKEW),
      isEnabled: limit.isMPODelaySkewLimitEnabled,
      value: limit.MPODelaySkewLimit,
      measure: nanoseconds,
    },
  ]
  return rows
    .filter(({ isEnabled, value }) => isConfiguredMPOLimit(isEnabled, value))
    .map(({ label, value, measure }) => ({ label, text: inShort(measure(value)) }))
}
