/*
 * Turns the status of a result into a coloured card with a mark and a word. The look and the word
 * are chosen together, and the look alone then selects both style and picture, so the colour
 * cannot contradict the mark. Below them stands what has become of the result: nothing while it is
 * open, a spinner while it is being saved, and afterwards a note with the next label.
 */
import { Status } from '../../core/constants'
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Spinner } from '../../ui/Spinner'
import { LabelText } from '../LabelText'
import type { Outcome } from './testOutcome'
import styles from './VerdictCard.module.css'

type Look = 'pass' | 'fail' | 'info'

const marks = {
  pass: IMAGE_CONSTANT.Check,
  fail: IMAGE_CONSTANT.Cancel,
  info: IMAGE_CONSTANT.ChargingIcon,
} as const

function verdictOf(status: Status | undefined, isPoE: boolean): { look: Look; word: string } {
  const { PASS, FAIL } = strings.SummaryAutoTestScreen
  switch (status) {
    case Status.PASS:
      return { look: 'pass', word: PASS }
    // The star sets a border verdict apart; its colour and mark are those of the plain one.
    case Status.PASS_BORDER:
      return { look: 'pass', word: `${PASS}*` }
    case Status.FAIL_BORDER:
      return { look: 'fail', word: `${FAIL}*` }
    case Status.INFO:
      // A live port is described, not judged; a fiber without a verdict has not passed.
      return { look: isPoE ? 'info' : 'fail', word: strings.TestResults.INFO }
    // Undefined ends up here too, so a result without a status reads as a fail and not as a pass.
    default:
      return { look: 'fail', word: FAIL }
  }
}

/** Where the result is now, and which cable comes next. */
function Whereabouts({ save, nextLabel }: Pick<Outcome, 'save' | 'nextLabel'>) {
  if (save === 'open') return null
  const saved = strings.SummaryAutoTestScreen.INSPECTION_SAVED
  // Without a next label this is dropped by the filter below, and the saved text stands alone.
  const next = nextLabel && `${strings.home_Autotest.NEXTCABLE}${nextLabel}`
  if (save === 'busy') {
    return (
      <p className={styles.whereabouts}>
        <Spinner size={16} />
      </p>
    )
  }
  return (
    <p className={styles.whereabouts} data-testid="TestSaved">
      <LabelText>{[saved, next].filter(Boolean).join(' · ')}</LabelText>
    </p>
  )
}

interface VerdictCardProps {
  status: Status | undefined
  isPoE?: boolean
  outcome: Outcome
}

/** The verdict, to be read at arm's length. */
export function VerdictCard({ status, isPoE = false, outcome }: VerdictCardProps) {
  const { look, word } = verdictOf(status, isPoE)
  return (
    <section className={classNames(styles.card, styles[look])} role="status">
      <div className={styles.verdict}>
        <Picture source={marks[look]} size={64} tint="#fff" />
        <strong data-testid="TestVerdict">{word}</strong>
      </div>
      <Whereabouts save={outcome.save} nextLabel={outcome.nextLabel} />
    </section>
  )
}
