/*
 * Shows a charge either as four bars or as a filled body with the percentage, plus a picture while
 * charging. The value is first made a number from 0 to 100, which both drawings and the spoken
 * label use.
 */
import { redSignLevel } from '../core/batteryLevels'
import styles from './BatteryView.module.css'
import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'

interface BatteryViewProps {
  /** Copper testers tell their charge only roughly. */
  hasBars?: boolean
  batteryPercentage?: number | string | null
  batteryState?: string
}

const RED = '#ea6565'
const GREEN = '#b9d5ab'
/**
 * Picked by the number of lit bars less one. The length is also the number of bars drawn, so it
 * must fit the 25 percent per bar below.
 */
const barColors = [RED, '#eeee94ff', GREEN, GREEN]

export function BatteryView({ hasBars, batteryPercentage, batteryState }: BatteryViewProps) {
  // `Number(null)` is 0, which would count as a known charge and light a bar. NaN leads to the
  // plain body with "0%" instead.
  const value = batteryPercentage == null ? Number.NaN : Number(batteryPercentage)
  const isKnown = Number.isFinite(value)
  const percent = isKnown ? Math.min(100, Math.max(0, value)) : 0
  // 60 percent gives ceil(2.4) = 3 bars, all in the third colour. At 0 percent one red bar stays
  // lit.
  const litBars = Math.max(1, Math.ceil(percent / 25))
  return (
    <span className={styles.battery} role="img" aria-label={`${percent}%`}>
      {hasBars && isKnown ? (
        <span className={styles.body}>
          {barColors.map((_, index) => (
            <span
              key={index}
              className={styles.bar}
              style={{ background: index < litBars ? barColors[litBars - 1] : '#B8B8B8DE' }}
            />
          ))}
        </span>
      ) : (
        <span className={styles.body}>
          {percent > 0 && (
            <span
              className={styles.fill}
              style={{ width: `${percent}%`, background: percent > redSignLevel ? GREEN : RED }}
            />
          )}
          <span className={styles.text}>{percent}%</span>
        </span>
      )}
      <span className={styles.head} />
      {batteryState === 'Charging' && <Picture source={IMAGE_CONSTANT.ChargingIcon} size={16} />}
    </span>
  )
}
