/*
 * Draws the verdict of a label's last test as an icon and a word, or nothing while there is none
 * to show. It holds no state itself: useLastVerdict supplies the verdict for the label and job
 * given.
 */
import { Status } from '../../core/constants'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { describeStatus } from '../../i18n/texts'
import { classNames } from '../../ui/classNames'
import { Picture } from '../../ui/Picture'
import styles from './LastVerdict.module.css'
import { useLastVerdict } from './useLastVerdict'
import { verdictIcons } from './verdictIcons'

interface LastVerdictProps {
  label: string
  job: ProjectProfileModel
}

/** Stands beside a label that was tested before. */
export function LastVerdict({ label, job }: LastVerdictProps) {
  const verdict = useLastVerdict(label, job)
  if (!verdict) return null
  // Compares beginnings, so a status whose text starts like a pass or a fail shares its look. The
  // rest get no extra class.
  const look = verdict.startsWith(Status.PASS)
    ? styles.pass
    : verdict.startsWith(Status.FAIL) && styles.fail
  return (
    <span className={styles.verdict} data-testid="LastVerdict">
      <span>{strings.home_Autotest.LASTDONETODAY.trim()}</span>{' '}
      <span className={classNames(styles.word, look)}>
        <Picture source={verdictIcons[verdict]} size={14} className={styles.sign} />
        {describeStatus(verdict)}
      </span>
    </span>
  )
}
