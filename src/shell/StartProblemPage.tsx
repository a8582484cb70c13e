import buttonStyles from '../ui/ActionButton.module.css'
import { PhoneFrame } from '../ui/PhoneFrame'
import styles from './StartProblemPage.module.css'

interface Props {
  text: string
  action?: string
  onPress?: () => void
}

/**
 * In place of an app that cannot start, or not yet. Pictures and texts of the app need a running
 * platform.
 */
export const StartProblemPage = ({
  text,
  action = 'Try again',
  // An app that was added to the home screen has no other way to reload.
  onPress = () => location.reload(),
}: Props) => (
  <PhoneFrame>
    <main className={styles.page}>
      <p role="alert">{text}</p>
      <div className={styles.action}>
        <button
          type="button"
          className={buttonStyles.button}
          onClick={onPress}
          data-testid="TryAgain"
        >
          {action}
        </button>
      </div>
    </main>
  </PhoneFrame>
)
