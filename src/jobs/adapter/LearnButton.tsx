import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { ProgressBar } from '../../ui/ProgressBar'
import styles from './AdapterPolarityScreen.module.css'
import type { CableLearning } from './cableLearning'

/** Takes over how the cable at the tester is wired. */
export function LearnButton({ learning }: { learning: CableLearning }) {
  const progress = useLiveValue(learning.progress)
  const texts = strings.AdapterPolarityScreen
  return (
    <div className={styles.learn}>
      <ActionButton
        tag="negative"
        label={texts.LEARN_CONFIG}
        fitLabel
        isLoading={progress !== undefined}
        onPress={() => learning.press()}
        testID="LearnCable"
      />
      {progress === undefined ? (
        <p>{texts.LEARN_HELP}</p>
      ) : (
        <ProgressBar label={texts.LEARN_CONFIG} share={progress} />
      )}
    </div>
  )
}
