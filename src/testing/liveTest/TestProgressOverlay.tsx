import { CurrentTRCProfile } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { SetupPicture } from '../../results/ConnectionPicture'
import { AndroidProgressBar } from '../../ui/AndroidProgressBar'
import { FitText } from '../../ui/FitText'
import { LabelText } from '../LabelText'
import styles from './TestProgressOverlay.module.css'

export interface TestProgressProps {
  /** Of the cable under test. */
  label: string
  /** The measurement is over and is being judged. */
  isPreparingResult: boolean
  /** A live port is measured, not a cable. */
  isPoEMode: boolean
}

function progressMessage({ isPreparingResult, isPoEMode }: TestProgressProps): string {
  const texts = strings.AutoTestScreen
  if (isPoEMode) return texts.GETTINGPOEINFORMATION
  return isPreparingResult ? texts.UPDATINGTESTSTATUSONDEVICE : texts.AUTOTESTINPROGRESS
}

/** What is tested, and what happens right now. */
export function TestProgressOverlay(props: TestProgressProps) {
  const texts = strings.AutoTestScreen
  const job = useCurrent(() => CurrentProfile)
  const cord = useCurrent(() => CurrentTRCProfile)
  const limit = job.ISTRCON ? cord.Limit : job.Limit
  const rows = [
    [texts.CABLE, job.Cable?.Name],
    [texts.CONNECTOR, job.Connector?.Name],
    [texts.LABLESOURCE, job.LabelScheme?.Name],
    [texts.OPERATOR, job.OperatorDetails?.userName],
  ]
  return (
    <section className={styles.card} data-testid="TestProgress">
      <strong className={styles.label} data-testid="TestProgressLabel">
        <LabelText>{props.label}</LabelText>
      </strong>
      <span className={styles.limit}>
        <FitText smallest={0.5}>{limit?.Name}</FitText>
      </span>
      <div className={styles.progress}>
        {!isCopperJob(job) && <SetupPicture job={job} />}
        <p role="status">{progressMessage(props)}</p>
        <AndroidProgressBar barColor="var(--primary)" />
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
