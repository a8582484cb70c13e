import type { CSSProperties } from 'react'
import { Status } from '../core/constants'
import { describeStatus } from '../i18n/texts'
import { isPassed } from '../measurement/grading'
import { classNames } from '../ui/classNames'
import { FitText } from '../ui/FitText'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import styles from './VerdictCard.module.css'

type Look = 'pass' | 'fail' | 'info'

const marks = {
  pass: IMAGE_CONSTANT.Check,
  fail: IMAGE_CONSTANT.Cancel,
  info: IMAGE_CONSTANT.ChargingIcon,
} as const

function lookOf(status: Status, isJudged: boolean): Look {
  if (isPassed(status)) return 'pass'
  // A fiber without a verdict has not passed.
  return status === Status.INFO && !isJudged ? 'info' : 'fail'
}

interface VerdictCardProps {
  status: Status | undefined
  /** Off for what is described rather than tested, such as a live port. */
  isJudged?: boolean
  /** What it is due to. */
  cause?: string
}

/** The verdict, to be read from across the room. */
export function VerdictCard({ status = Status.FAIL, isJudged = true, cause }: VerdictCardProps) {
  const look = lookOf(status, isJudged)
  const word = describeStatus(status)
  return (
    <section className={classNames(styles.card, styles[look])}>
      <Picture source={marks[look]} size={64} tint="currentcolor" />
      <strong style={{ '--letters': word.length } as CSSProperties} data-testid="TestVerdict">
        {word}
      </strong>
      {cause && (
        <div className={styles.cause} data-testid="VerdictCause">
          <FitText smallest={0.6} mostLines={2}>
            {cause}
          </FitText>
        </div>
      )}
    </section>
  )
}
