/*
 * Draws the input rows for a limit, in the groups that getLimitGroups gives for the job. Each row
 * reads and changes its own field of the shared draft. The two wavelength losses may be left open
 * with a dash, by typing it or by the button beside the field. Callers pass a heading, a unit or
 * neither.
 */
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { getJobWavelengths } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { DecimalRow } from '../../ui/frames/DecimalRow'
import type { Draft } from '../../ui/frames/draft'
import styles from './LimitRows.module.css'
import {
  getLimitGroups,
  isCount,
  isPerKilometre,
  isWavelengthLossField,
  type LimitEdit,
  type LimitField,
  type LimitValues,
} from './limitEdit'

const NONE = '-'

/**
 * The Record type makes the compiler ask for a label whenever LimitField gets another member.
 */
function getLabels(): Record<LimitField, string> {
  // The wavelengths depend on the job and the device, so they are put into the texts here and are
  // not part of them.
  const [short, long] = getJobWavelengths(CurrentProfile, CurrentDeviceInfo)
  const texts = strings.Limits
  return {
    ShortLoss: formatString(texts.EIGHTFIFTYNM, short),
    LongLoss: formatString(texts.THIRTEENHUNDREDNM, long),
    NoOfEndConnector: texts.NOOFENDCONECTORS,
    EndAdapterLoss: texts.ENDCONNECTORLOSS,
    NoOfAdaptor: texts.NOOFCONNECTORS,
    AdapterLoss: texts.CONNECTORLOSS,
    NoOfSplice: texts.NOOFSPLICES,
    SpliceLoss: texts.SPLICELOSS,
  }
}

interface NoLimitProps {
  draft: Draft<LimitValues>
  field: LimitField
  label: string
}

/** Leaves a wavelength open. The number pad of many phones has no "-". */
const NoLimit = ({ draft, field, label }: NoLimitProps) => (
  <button
    type="button"
    aria-label={`${label}: ${NONE}`}
    className={styles.none}
    // The field keeps the focus, and the phone its keyboard.
    onPointerDown={event => event.preventDefault()}
    onClick={() => draft.change({ [field]: NONE })}
  >
    {NONE}
  </button>
)

interface LimitRowsProps {
  /** What the values at the two wavelengths are. */
  heading?: string
  edit: LimitEdit
  unit?: string
}

/** The values of a limit. */
export function LimitRows({ heading, edit: { job, draft }, unit }: LimitRowsProps) {
  // The function itself is handed over, not its result, since it reads the current job and device,
  // which can change while the screen is open.
  const labels = useCurrent(getLabels)
  // The first field of a group is its key, so no group may be empty and no two may start with the
  // same field. Counts take no decimals, while losses keep those that were typed. Four characters
  // hold a loss per kilometre such as 2.75; a whole link needs five.
  return (
    <>
      {heading && <h3 className={styles.heading}>{heading}</h3>}
      {getLimitGroups(job).map(fields => (
        <div key={fields[0]} className={styles.group}>
          {fields.map(field => (
            <DecimalRow
              key={field}
              draft={draft}
              field={field}
              label={labels[field]}
              unit={unit}
              decimals={isCount(field) ? 0 : 'preserve'}
              missing={isWavelengthLossField(field) ? NONE : undefined}
              control={
                isWavelengthLossField(field) && (
                  <NoLimit draft={draft} field={field} label={labels[field]} />
                )
              }
              // The allowed loss of a whole link may be 12.75 dB.
              maxLength={isPerKilometre(job) ? 4 : 5}
            />
          ))}
        </div>
      ))}
    </>
  )
}
