import { UnitOptions } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { isCopperConfig } from '../core/kinds'
import { convertLengthToFeet } from '../core/numbers'
import type { DecimalValue, PoEData } from '../core/records'
import { localizeDecimalString } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { getTestOptionText } from '../i18n/texts'
import summary from '../ui/summary.module.css'
import { Card } from '../ui/theme'
import styles from './CopperSummary.module.css'
import { EthernetMapConverted } from './EthernetMapConverted'
import { formatPoEWattage } from './poeWattage'
import { BASE_WIREMAP_ROW_HEIGHT } from './wiremapPicture'
import type { WiremapFaults } from './wiremapVerdict'

export interface CopperSummaryInfo extends WiremapFaults {
  /** Ohms by pair. */
  resistance?: readonly DecimalValue[]
  /** Metres by pair. */
  length?: readonly number[]
  minimumLength: number
  main?: readonly number[]
  remote?: readonly number[]
  short?: readonly number[]
  /** The job's wiring standard. */
  type?: string
  shieldInfo?: boolean
  isPatched?: boolean
  isHighVoltage?: boolean
  remoteId?: DecimalValue
  expectedMain?: readonly number[]
  PoEClassInfo?: PoEData
}

type Row = [title: string, value: DecimalValue | undefined]

function poeRows(result: PoEData): Row[] {
  const texts = strings.SummaryAutoTestScreen
  return [
    [texts.POECLASS, result.class],
    [texts.POEType, result.type],
    [texts.POEVoltage, localizeDecimalString(result.voltage)],
    [texts.POEWattage, formatPoEWattage(result)],
    [texts.POEPair, result.pair],
  ]
}

function smallestResistance(values: readonly DecimalValue[] = []): string {
  const smallest = Math.min(...values.map(Number))
  return Number.isFinite(smallest) ? localizeDecimalString(smallest) : ''
}

function cableRows(info: CopperSummaryInfo): Row[] {
  const texts = strings.SummaryAutoTestScreen
  // On a live line the tester gives volts in place of ohms.
  const isMeasured = info.isPatched && !info.isHighVoltage
  const isMetric = (CurrentSettingsInfo.unitValue ?? UnitOptions.METER) === UnitOptions.METER
  const isCopper = isCopperConfig({ TestOption: info.type } as Parameters<typeof isCopperConfig>[0])
  return [
    [
      isMetric ? texts.LENGTH : texts.LENGTH_FEET,
      isMeasured ? Math.round(convertLengthToFeet(info.minimumLength)) : '-',
    ],
    [`${texts.RESISTANCE} (Ω)`, isMeasured ? smallestResistance(info.resistance) : '-'],
    [
      isCopper ? texts.COPPER_PINOUT : strings.ProfileDetailsScreen.TESTOPTION,
      getTestOptionText(info.type ?? ''),
    ],
  ]
}

/** High enough for the cable's wires to stay apart, and no higher. */
function pictureHeight({ main = [], remote = [] }: CopperSummaryInfo): number {
  const rows = Math.max(main.length, remote.length, 2)
  const drawn = (BASE_WIREMAP_ROW_HEIGHT * rows + 50) * 0.9 + 28
  return Math.min(Card.COPPER_WIREMAP_HEIGHT, Math.max(150, drawn + 8 * rows + 20))
}

/** A finished copper result at a glance. */
export function CopperSummary({ summaryInfo: info }: { summaryInfo: CopperSummaryInfo }) {
  const isPoE = info.PoEClassInfo?.isPoE === true
  const rows = isPoE ? poeRows(info.PoEClassInfo!) : cableRows(info)
  return (
    <section className={summary.summary} data-testid="CopperSummary">
      <dl className={summary.rows}>
        {rows.map(([title, value]) => (
          <div key={title} className={summary.row}>
            <dt>{title}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {!isPoE && (
        <div className={styles.picture} style={{ height: `${pictureHeight(info) / 10}rem` }}>
          <EthernetMapConverted
            {...info}
            type={info.type?.includes('A') ? 'A' : 'B'}
            lengthUnit={CurrentSettingsInfo.unitValue ?? UnitOptions.METER}
            sheildStatus={info.shieldInfo}
            remoteId={info.remoteId ?? '-'}
            showConfiguredPairsOnly={false}
          />
        </div>
      )}
    </section>
  )
}
