import type { TestResultModel } from '../core/records'
import { nanoseconds } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { Limit_Simplex } from '../measurement/jobLimits'
import { SummaryRow, type SummaryRowProps } from '../ui/SummaryRow'
import styles from '../ui/summary.module.css'
import { SetupPicture } from './ConnectionPicture'
import { linkLength, marginLabels, smallestMargin } from './fiberValues'

function rowsOf(result: TestResultModel): SummaryRowProps[] {
  const texts = strings.SummaryAutoTestScreen
  const margins = marginLabels(result)
  const length = linkLength(result)
  return [
    {
      label: margins.short,
      value: smallestMargin(result, 'short'),
      testID: 'mrgSWLSummaryTxt',
    },
    {
      label: margins.long,
      value: smallestMargin(result, 'long'),
      testID: 'mrgLWLSummaryTxt',
    },
    {
      label: `${strings.ProfileDetailsScreen.LENGTH} (${length.unit})`,
      value: length,
      testID: 'lenSummaryTxt',
      isQuiet: true,
    },
    {
      label: texts.DELAY,
      value: nanoseconds(result.Delay),
      testID: 'delaySummaryTxt',
      isQuiet: true,
    },
  ]
}

/** A fiber result at a glance, with the set-up in which it was measured. */
export function FiberSummary({ result }: { result: TestResultModel }) {
  const { ProjectProfileDetail: job } = result
  return (
    <section className={styles.summary} data-testid="FiberSummary">
      <dl className={styles.rows}>
        {rowsOf(result).map(row => (
          <SummaryRow key={row.testID} {...row} />
        ))}
      </dl>
      {job.Limit?.Name !== Limit_Simplex && <SetupPicture job={job} />}
    </section>
  )
}
