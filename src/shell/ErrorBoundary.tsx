import { Component, type ErrorInfo, type ReactNode } from 'react'
import { LogCategory } from '../core/constants'
import { LoggerManager } from '../core/logger'
import { platform } from '../platform/platform'
import { ActionButton } from '../ui/ActionButton'
import { IMAGE_CONSTANT } from '../ui/images'
import { Notice } from '../ui/Notice'
import { sendCrashReportMail } from './crashReport'
import styles from './ErrorBoundary.module.css'

/** Time for the mail app to come up before this one goes. */
const CLOSE_DELAY_MS = 750

interface State {
  error?: Error
  componentStack?: string
  isSending: boolean
  hasNoMailApp: boolean
}

const initialState: State = { isSending: false, hasNoMailApp: false }

const asError = (thrown: unknown): Error =>
  thrown instanceof Error ? thrown : new Error(String(thrown ?? ''))

/** What had it is gone. */
const takeFocus = (page: HTMLElement | null): void => page?.focus()

/** Shows what went wrong in place of a blank screen, and offers to report it. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = initialState

  static getDerivedStateFromError(thrown: unknown): Partial<State> {
    return { error: asError(thrown) }
  }

  override componentDidCatch(thrown: unknown, { componentStack }: ErrorInfo): void {
    const { name, message, stack } = asError(thrown)
    this.setState({ componentStack: componentStack ?? '' })
    // Only these three: a failed request carries credentials among its other properties.
    const text = JSON.stringify({ name, message, stack })
    new LoggerManager().Error(LogCategory.CRASH, Date.now(), 'ERROR_BOUNDARY', text)
  }

  private readonly report = async (): Promise<void> => {
    const { error, componentStack, isSending } = this.state
    if (isSending || !error) return
    this.setState({ isSending: true, hasNoMailApp: false })
    const isSent = await sendCrashReportMail({
      errorMessage: error.message || 'Unknown error',
      errorStack: error.stack ?? '',
      componentStack: componentStack ?? '',
    })
    if (isSent) {
      this.setState({ ...initialState, error: undefined, componentStack: undefined })
      setTimeout(() => void platform.lifecycle.exitApp?.(), CLOSE_DELAY_MS)
    } else {
      this.setState({ isSending: false, hasNoMailApp: true })
    }
  }

  override render(): ReactNode {
    const { error, isSending, hasNoMailApp } = this.state
    if (!error) return this.props.children
    return (
      <main ref={takeFocus} tabIndex={-1} className={styles.page} data-testid="CrashScreen">
        <div className={styles.report}>
          <Notice
            icon={IMAGE_CONSTANT.Warning}
            title="Something went wrong"
            text="The app encountered an unexpected error."
          />
          <div className={styles.details}>
            <p>{error.message || 'Unknown error'}</p>
            <pre className={styles.stack}>{error.stack}</pre>
          </div>
        </div>
        {hasNoMailApp && (
          <p className={styles.notice} role="alert">
            <strong>Email app not found</strong>
            <br />
            Please share a screenshot with App support.
          </p>
        )}
        <p className={styles.footer}>Please take a screenshot and share with App support.</p>
        <div className={styles.button}>
          <ActionButton
            label={isSending ? 'Sending…' : 'Report to Support Team'}
            // Not disabled, which would take the focus from it; a second press does nothing.
            style={{ opacity: isSending ? 0.5 : 1 }}
            onPress={this.report}
          />
        </div>
      </main>
    )
  }
}
