import { LabelText } from '../LabelText'
import styles from './ResultTabs.module.css'
import type { Outcome } from './testOutcome'

interface ResultTabsProps {
  outcome: Outcome
  onSelect: (index: number) => void
}

/** The results of a test that gave more than one. */
export function ResultTabs({ outcome: { records, shown }, onSelect }: ResultTabsProps) {
  if (records.length < 2) return null
  return (
    <div role="tablist" className={styles.strip}>
      {records.map(({ ID, Id = '' }, index) => (
        <button
          key={ID}
          type="button"
          role="tab"
          aria-selected={index === shown}
          className={styles.tab}
          onClick={() => onSelect(index)}
          data-testid="TestResultTab"
        >
          <span>Test Result</span>
          <strong>
            <LabelText>{Id}</LabelText>
          </strong>
        </button>
      ))}
    </div>
  )
}
