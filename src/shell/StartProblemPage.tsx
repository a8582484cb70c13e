import { PhoneFrame } from '../ui/PhoneFrame'
import styles from './StartProblemPage.module.css'

/** In place of an app that cannot start. Pictures and texts of the app need a running platform. */
export const StartProblemPage = ({ text }: { text: string }) => (
  <PhoneFrame>
    <main className={styles.page}>
      <p role="alert">{text}</p>
      {/* An app that was added to the home screen has no other way to reload. */}
      <button
        type="button"
        className={styles.button}
        onClick={() => location.reload()}
        data-testid="TryAgain"
      >
        Try again
      </button>
    </main>
  </PhoneFrame>
)
