/*
 * Lists the type, class, voltage, wattage and pair of a live port, followed by a warning about the
 * port. The values are gathered as label and value pairs first, so that one place decides how a
 * missing value looks.
 */
import type { PoEData } from '../core/records'
import { localizeDecimalString } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import styles from './PoEWiremap.module.css'
import { formatPoEWattage } from './poeWattage'

/**
 * Null, undefined and the empty string become a dash, but a zero is a reading and stays "0".
 */
const shown = (value: unknown): string => (value == null || value === '' ? '-' : String(value))

/** What a copper tester measures on a live port, in place of a wiremap. */
export function PoEWiremap({ poeData }: { poeData: PoEData }) {
  const texts = strings.SummaryAutoTestScreen
  // The labels double as React keys below, so they must differ.
  const rows = [
    [texts.POEType, poeData.type],
    [texts.POECLASS, poeData.class],
    [texts.POEVoltage, localizeDecimalString(poeData.voltage)],
    [texts.POEWattage, formatPoEWattage(poeData)],
    [texts.POEPair, poeData.pair],
  ]
  return (
    <section className={styles.card} data-testid="PoEWiremap">
      <dl>
        {rows.map(([label, value]) => (
          <div key={label} className={styles.row}>
            <dt>{label}</dt>
            <dd>{shown(value)}</dd>
          </div>
        ))}
      </dl>
      <p className={styles.note}>
        <Picture source={IMAGE_CONSTANT.Warning} size={20} />
        {texts.POE_PORT_WARNING}
      </p>
    </section>
  )
}
