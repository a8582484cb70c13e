import type { LimitModel } from '../../core/records'
import { formatNumericForDisplay } from '../../i18n/decimals'
import { withUnit } from '../../i18n/measuredValues'
import { isConfiguredMPOLimit } from '../../measurement/mpoGrading'
import { optionalLimits, readOptionalLimit } from '../limits/optionalLimits'

export interface Figure {
  label: string
  text: string
  /** Unless the label or the text says it. */
  unit?: string
}

/** The optional limits by which an MPO job judges its fibers. */
export const listMpoLimits = (limit: LimitModel): Figure[] =>
  optionalLimits
    .filter(({ flag, field }) => isConfiguredMPOLimit(limit[flag], limit[field]))
    .map(row => {
      const text = formatNumericForDisplay(readOptionalLimit(limit, row))
      return { label: row.label(), text: withUnit({ ...row.measure(0), text }) }
    })
