import type { PoEData } from '../../core/records'
import { withUnit } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { readPort } from '../../results/copperValues'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import styles from './PoEWiremap.module.css'

/** What a copper tester measures on a live port, in place of a wiremap. */
export function PoEWiremap({ poeData }: { poeData: PoEData }) {
  const texts = strings.SummaryAutoTestScreen
  const port = readPort(poeData)
  const rows = [
    [texts.POEType, port.type.text],
    [texts.POECLASS, port.class.text],
    [texts.POEVoltage, port.voltage.text],
    [texts.POEWattage, withUnit(port.wattage)],
    [texts.POEPair, port.pair.text],
  ]
  return (
    <section className={styles.card} data-testid="PoEWiremap">
      <dl>
        {rows.map(([label, value]) => (
          <div key={label} className={styles.row}>
            <dt>{label}</dt>
            <dd>{value}</dd>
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
