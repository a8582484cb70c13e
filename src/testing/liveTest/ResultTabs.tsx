import { strings } from '../../i18n/strings'
import { describeStatus } from '../../i18n/texts'
import { isPassed } from '../../measurement/grading'
import { IMAGE_CONSTANT } from '../../ui/images'
import { LabelText } from '../../ui/LabelText'
import { Picture } from '../../ui/Picture'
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
      {records.map(({ ID, Id = '', TestStatus }, index) => (
        <button
          key={ID}
          type="button"
          role="tab"
          aria-selected={index === shown}
          className={styles.tab}
          onClick={() => onSelect(index)}
          data-testid="TestResultTab"
        >
          <span className={styles.name}>
            <span>{strings.SummaryAutoTestScreen.TESTRESULT}</span>
            <strong>
              <LabelText>{Id}</LabelText>
            </strong>
          </span>
          <Picture
            source={isPassed(TestStatus) ? IMAGE_CONSTANT.Pass_Circle : IMAGE_CONSTANT.Fail_Circle}
            size={20}
            label={describeStatus(TestStatus ?? '')}
          />
        </button>
      ))}
    </div>
  )
}
