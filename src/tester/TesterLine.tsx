import { BatteryView } from '../ui/BatteryView'
import { FitText } from '../ui/FitText'
import { Picture } from '../ui/Picture'
import styles from './TesterLine.module.css'
import type { TesterKind } from './testerKinds'

/** The weakest signal, in dBm, of each bar. */
const BAR_LIMITS = [Number.NEGATIVE_INFINITY, -80, -70, -60]

const SignalView = ({ rssi }: { rssi: number }) => (
  <span role="img" aria-label={`${rssi} dBm`} className={styles.signal}>
    {BAR_LIMITS.map(limit => (
      <span key={limit} className={rssi >= limit ? styles.strong : undefined} />
    ))}
  </span>
)

interface TesterLineProps {
  kind: TesterKind
  name: string
  battery?: number
  isCharging?: boolean
  rssi?: number
}

/** A tester at a glance. */
export const TesterLine = ({ kind, name, battery, isCharging, rssi }: TesterLineProps) => (
  <>
    <Picture source={kind.image} size={40} />
    <span className={styles.name}>
      <FitText lines={2} smallest={0.75}>
        {name}
      </FitText>
    </span>
    {rssi !== undefined && <SignalView rssi={rssi} />}
    {battery !== undefined && (
      <BatteryView
        hasBars={kind.family === 'copper'}
        batteryPercentage={battery}
        batteryState={isCharging ? 'Charging' : undefined}
      />
    )}
  </>
)
