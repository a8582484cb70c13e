/*
 * Condenses the rows it is given into polarity, length, worst loss and worst fiber. It keeps no
 * state: the caller owns the rows and decides by isMeasured whether their values count. The
 * polarity is that of the job's profile, so it shows even when nothing is measured.
 */
import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { lengthUnit } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { capitalize } from '../i18n/texts'
import { summarizeFibers } from './fiberRows'
import styles from './LiveSummary.module.css'
import type { MPOWireRow } from './mpoRows'

function polarityOf(polarity = ''): string {
  // 'POLARITY_A' becomes 'A', while 'CUSTOM' leaves an empty name, for which the dash stands in.
  const name = polarity.replace('POLARITY_', '').replace('CUSTOM', '')
  return capitalize(name) || '-'
}

interface LiveSummaryProps {
  rows: readonly MPOWireRow[]
  /** Without a set reference the values mean nothing. */
  isMeasured: boolean
}

/** The live MPO cable in four values. */
export function LiveSummary({ rows, isMeasured }: LiveSummaryProps) {
  const polarity = useCurrent(() => CurrentProfile.polarityType)
  const { length, worstLoss, worstFiber } = summarizeFibers(rows)
  // Stays undefined when no row has a loss. The cells test it before adding the unit, or the
  // placeholder of the summary would read '- dB'.
  const worst = worstFiber && `M${worstFiber.main_fiber}-R${worstFiber.remote_fiber}`
  const texts = strings.home_Autotest
  // A cell that does not apply is false or undefined and is drawn as a dash below.
  const cells = [
    [texts.POLARITY, polarityOf(polarity)],
    [strings.ProfileDetailsScreen.LENGTH, isMeasured && `${length} ${lengthUnit()}`],
    [texts.WORSTLOSS, isMeasured && worst && `${worstLoss} dB`],
    [texts.WORSTFIBER, isMeasured && worst],
  ]
  return (
    <dl className={styles.strip} data-testid="LiveSummary">
      {cells.map(([label, value]) => (
        <div key={String(label)} className={styles.cell}>
          <dt>{label}</dt>
          <dd>{value || '-'}</dd>
        </div>
      ))}
    </dl>
  )
}
