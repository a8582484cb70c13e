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
      <button type="button" className={styles.button} onClick={onPress} data-testid="TryAgain">
        {action}
      </button>
    </main>
  </PhoneFrame>
)
