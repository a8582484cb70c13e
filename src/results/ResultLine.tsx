import { Status, TestStatus } from '../core/constants'
import { formatTimeStamp } from '../core/times'
import { describeStatus } from '../i18n/texts'
import type { TestResultFileFormat } from '../repositories/resultNames'
import { classNames } from '../ui/classNames'
import styles from './ResultLine.module.css'

const marks: Partial<Record<string, { letters: string; className?: string }>> = {
  [Status.PASS]: { letters: 'P', className: styles.pass },
  [Status.PASS_BORDER]: { letters: 'P*', className: styles.pass },
  [Status.FAIL]: { letters: 'F', className: styles.fail },
  [Status.FAIL_BORDER]: { letters: 'F*', className: styles.fail },
  // An inspection may have neither passed nor failed.
  [TestStatus.INFO]: { letters: 'i' },
}

interface ResultLineProps {
  result: TestResultFileFormat
  title: string
}

/** What a row of a list says of a result. */
export function ResultLine({ result: { TestStatus: status, TimeStamp }, title }: ResultLineProps) {
  const { letters, className } = marks[status] ?? { letters: '?' }
  return (
    <>
      <span
        role="img"
        aria-label={describeStatus(status)}
        className={classNames(styles.mark, className)}
      >
        {letters}
      </span>
      <span className={styles.text}>
        <span className={styles.title}>{title}</span>
        <small>{formatTimeStamp(Number(TimeStamp))}</small>
      </span>
    </>
  )
}
