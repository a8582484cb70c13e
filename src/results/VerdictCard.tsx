import type { CSSProperties } from 'react'
import { Status } from '../core/constants'
import { strings } from '../i18n/strings'
import { classNames } from '../ui/classNames'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import styles from './VerdictCard.module.css'

type Look = 'pass' | 'fail' | 'info'

const marks = {
  pass: IMAGE_CONSTANT.Check,
  fail: IMAGE_CONSTANT.Cancel,
  info: IMAGE_CONSTANT.ChargingIcon,
} as const

function verdictOf(status: Status | undefined, isJudged: boolean): { look: Look; word: string } {
  const { PASS, FAIL } = strings.SummaryAutoTestScreen
  switch (status) {
    case Status.PASS:
      return { look: 'pass', word: PASS }
    case Status.PASS_BORDER:
      return { look: 'pass', word: `${PASS}*` }
    case Status.FAIL_BORDER:
      return { look: 'fail', word: `${FAIL}*` }
    case Status.INFO:
      // A fiber without a verdict has not passed.
      return { look: isJudged ? 'fail' : 'info', word: strings.TestResults.INFO }
    default:
      return { look: 'fail', word: FAIL }
  }
}

interface VerdictCardProps {
  status: Status | undefined
  /** Off for what is described rather than tested, such as a live port. */
  isJudged?: boolean
}

/** The verdict, to be read from across the room. */
export function VerdictCard({ status, isJudged = true }: VerdictCardProps) {
  const { look, word } = verdictOf(status, isJudged)
  return (
    <section className={classNames(styles.card, styles[look])}>
      <Picture source={marks[look]} size={64} tint="currentcolor" />
      <strong style={{ '--letters': word.length } as CSSProperties} data-testid="TestVerdict">
        {word}
      </strong>
    </section>
  )
}
