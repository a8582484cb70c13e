/*
 * Shows what is being measured and how far it is: the label, the limit, a message with the
 * progress, and a few details of the job. All details come from the test that was passed in,
 * except for the limit of a reference cord, which is read from the TRC profile. The component has
 * no state of its own.
 */
import { CurrentTRCProfile } from '../../core/current'
import { isMpoJob, isSimpleFiberJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { LastVerdict } from '../../jobs/labels/LastVerdict'
import { SetupPicture } from '../../results/ConnectionPicture'
import { FitText } from '../../ui/FitText'
import { LabelText } from '../../ui/LabelText'
import { MeasurementProgress } from '../MeasurementProgress'
import type { LiveTest } from './liveTest'
import styles from './TestProgressOverlay.module.css'

interface TestProgressProps {
  test: LiveTest
  /** Of the cable under test. */
  label: string
  /** The measurement is over and is being judged. */
  isPreparingResult: boolean
  /** A live port is measured, not a cable. */
  isPoEMode: boolean
}

function progressMessage({
  isPreparingResult,
  isPoEMode,
}: Pick<TestProgressProps, 'isPreparingResult' | 'isPoEMode'>): string {
  const texts = strings.AutoTestScreen
  // The port is looked at first, so its message stays even while a result is being prepared.
  if (isPoEMode) return texts.GETTINGPOEINFORMATION
  return isPreparingResult ? texts.UPDATINGTESTSTATUSONDEVICE : texts.AUTOTESTINPROGRESS
}

/** What is tested, and what happens right now. */
export function TestProgressOverlay({ test, ...props }: TestProgressProps) {
  const texts = strings.AutoTestScreen
  const { tested } = test
  // The job belongs to the test and is not the current one, which may be changed while the test is
  // under way.
  const { job } = tested
  // An MPO tester does not hear of its results.
  const isPreparingResult = props.isPreparingResult && !isMpoJob(job)
  // The corrected flag follows the spread and so replaces the one from the props.
  const message = progressMessage({ ...props, isPreparingResult })
  const cord = useCurrent(() => CurrentTRCProfile)
  // A cord is measured against the limit of the TRC profile, so that one is named here; a cable
  // shows the limit of its job.
  const limit = tested.cord ? cord.Limit : job.Limit
  // The captions serve as keys of the rows below and must differ from each other. A detail that
  // the job lacks leaves its value empty.
  const rows = [
    [texts.CABLE, job.Cable?.Name],
    [texts.CONNECTOR, job.Connector?.Name],
    [texts.LABLESOURCE, job.LabelScheme?.Name],
    [texts.OPERATOR, job.OperatorDetails?.userName],
  ]
  return (
    <section className={styles.card} data-testid="TestProgress">
      <div className={styles.label}>
        <strong data-testid="TestProgressLabel">
          <LabelText>{props.label}</LabelText>
        </strong>
        {!tested.cord && <LastVerdict label={props.label} job={job} />}
      </div>
      <span className={styles.limit}>
        <FitText smallest={0.5}>{limit?.Name}</FitText>
      </span>
      <div className={styles.progress}>
        {isSimpleFiberJob(job) && <SetupPicture job={job} />}
        <p role="status">{message}</p>
        <MeasurementProgress progress={test.progress} label={message} />
      </div>
      <dl className={styles.rows}>
        {rows.map(([caption, value]) => (
          <div key={caption}>
            <dt>{caption}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
