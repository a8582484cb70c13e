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
      <div className={styles.note}>
        {/* It keeps its room, or the map above would jump. */}
        <p style={{ visibility: progress === undefined ? 'visible' : 'hidden' }}>
          {texts.LEARN_HELP}
        </p>
        {progress !== undefined && <ProgressBar label={texts.LEARN_CONFIG} share={progress} />}
      </div>
    </div>
  )
}
