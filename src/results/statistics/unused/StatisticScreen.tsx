import { strings } from '../../../i18n/strings'
import { HomeBottomTabInner } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { NoRows } from '../../../ui/frames/NoRows'
import { StatisticsView } from '../StatisticsView'
import { useChartInputs } from '../useChartInputs'
import styles from './StatisticScreen.module.css'

declare module '../../../ui/navigation' {
  interface Routes {
    StatisticScreen: undefined
  }
}

/** Nothing leads here. The statistics of the current job as a screen of their own. */
export default function StatisticScreen() {
  const { job, inputs, count } = useChartInputs()
  return (
    <CustomScreen isSafe>
      <main className={styles.page}>
        {inputs ? (
          <StatisticsView {...inputs} job={job} />
        ) : (
          <NoRows
            rows={inputs}
            notFoundText={strings.MasterDataScreen.SOMETHINGWENTWRONG}
            onRetry={count}
            none={{}}
          />
        )}
      </main>
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
