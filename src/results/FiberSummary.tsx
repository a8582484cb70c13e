import { type DeviceConfigurationType, ProfileType, UnitOptions } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { convertLengthToFeet } from '../core/numbers'
import type { DecimalValue } from '../core/records'
import { Limit_Simplex } from '../core/sharedConstants'
import { strings } from '../i18n/strings'
import styles from '../ui/summary.module.css'
import { PrimaryColor } from '../ui/theme'
import { SetupPicture } from './ConnectionPicture'
import { SummaryRow, type SummaryRowProps } from './SummaryRow'

export interface FiberSummaryProps {
  /** Captions of the margins at the short and the long wavelength. */
  marginW1: string
  marginW2: string
  /** dB, or "-". */
  marginShortWLVal: DecimalValue
  marginLongWLVal: DecimalValue
  /** Metres. */
  lengthValue: DecimalValue
  /** Nanoseconds. */
  delayValue?: DecimalValue | null
  configuration: DeviceConfigurationType
  cableType: string
  limitName?: string
  /** In place of the usual rows. */
  summaryRows?: readonly SummaryRowProps[]
}

const quiet = { color: PrimaryColor.blue_6B7C9D }

function usualRows(props: FiberSummaryProps): SummaryRowProps[] {
  const texts = strings.SummaryAutoTestScreen
  const isInFeet = CurrentSettingsInfo.unitValue === UnitOptions.FEET
  const rows: SummaryRowProps[] = [
    { label: props.marginW1, value: props.marginShortWLVal, testID: 'mrgSWLSummaryTxt' },
    { label: props.marginW2, value: props.marginLongWLVal, testID: 'mrgLWLSummaryTxt' },
    {
      label: isInFeet ? texts.LENGTH_FEET : texts.LENGTH,
      value: convertLengthToFeet(props.lengthValue),
      testID: 'lenSummaryTxt',
      valueStyle: quiet,
    },
  ]
  const { delayValue: value } = props
  if (value == null) return rows
  return [...rows, { label: texts.DELAY, value, testID: 'delaySummaryTxt', valueStyle: quiet }]
}

/** A fiber result at a glance, with the set-up in which it was measured. */
export function FiberSummary(props: FiberSummaryProps) {
  const { configuration, cableType, limitName, summaryRows } = props
  const rows = summaryRows ?? usualRows(props)
  return (
    <section className={styles.summary} data-testid="FiberSummary">
      {rows.length > 0 && (
        <dl className={styles.rows}>
          {rows.map(row => (
            <SummaryRow key={row.testID} {...row} />
          ))}
        </dl>
      )}
      {limitName !== Limit_Simplex && (
        <SetupPicture configuration={configuration} isMultimode={cableType === ProfileType.MMF} />
      )}
    </section>
  )
}
