import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import styles from './StatisticScreen.module.css'
import { StatisticsView } from './StatisticsView'

declare module '../../ui/navigation' {
  interface Routes {
    StatisticScreen: undefined
  }
}

/** The statistics of the current job as a screen of their own. */
export default function StatisticScreen() {
  return (
    <CustomScreen isSafe>
      <main className={styles.page}>
        <StatisticsView />
      </main>
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
