/*
 * Offers the two logs of the app, each on a card from which it can be shared as a file or cleared
 * after a question. Sharing runs from the card through shareLog to writeLog, which makes the file,
 * and then to the platform's share function. Clearing differs for each log, so ShareLogScreen
 * passes it in as a function, and the card only handles the question, the toast and the errors. A
 * card holds its own state, so work on one log leaves the buttons of the other as they are.
 */
import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { LoggerManager } from '../../core/logger'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { ErrorCodeRepo } from '../../repositories/errorCodeRepo'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { type LogKind, writeLog } from './logTables'
import styles from './ShareLogScreen.module.css'
import { useEndingWork } from './useEndingWork'

declare module '../../ui/navigation' {
  interface Routes {
    ShareLogScreen: undefined
  }
}

/**
 * Failures stay visible for the long time, as do the other toasts of this screen.
 */
const tellError = (text: string): void => ToastService.show(text, 'error', ToastTime.LONG)

/**
 * Handles its own failures and reports them as toasts, so the caller can go on after it without a
 * try block.
 */
async function shareLog(kind: LogKind, emptyText: string, signal: AbortSignal): Promise<void> {
  try {
    const path = await writeLog(kind, signal)
    // No path means that the log was empty. That is a warning, not an error, and nothing is
    // shared.
    if (!path) return ToastService.show(emptyText, 'warning', ToastTime.LONG)
    const outcome = await platform.share.shareFile(path)
    // Only a failure is told: a user who cancelled the sharing knows it already.
    if (outcome === 'failed') tellError(strings.Toast.FILESHAREERROR)
  } catch (error) {
    // An error after the signal was aborted comes from work that was ended on purpose, so it is
    // neither logged nor shown.
    if (signal.aborted) return
    logError('The log is not shared', LogCategory.ACTION, error)
    tellError(strings.Toast.FILESHAREERROR)
  }
}

interface LogCardProps {
  /**
   * Selects the table that writeLog makes, and also ends the test ids, as in share_app and
   * clear_app.
   */
  kind: LogKind
  title: string
  shareText: string
  emptyText: string
  clearText: string
  question: { title: string; text: string }
  /** Answers what there is to tell of it. */
  clear: () => Promise<string | undefined>
}

/** One of the logs: it can be handed over, and cleared. */
function LogCard({ kind, title, shareText, emptyText, clearText, question, clear }: LogCardProps) {
  // Each call of startWork answers an AbortSignal, which share hands down to the writing of the
  // file.
  const startWork = useEndingWork()
  const [isSharing, setSharing] = useState(false)
  const [isAsking, setAsking] = useState(false)

  const share = async () => {
    setSharing(true)
    // The loading state can be reset right after this line because shareLog turns errors into
    // toasts; a rejection here would leave the button loading.
    await shareLog(kind, emptyText, startWork())
    setSharing(false)
  }
  // Runs when the question is answered with OK. The popup closes only once clear has succeeded;
  // after an error it stays open, so the user can try again or cancel.
  const confirm = async () => {
    try {
      const text = await clear()
      // No text means that there was nothing worth telling, and the popup closes without a toast.
      if (text) ToastService.show(text, 'success', ToastTime.LONG)
      setAsking(false)
    } catch (error) {
      logError('The log is not cleared', LogCategory.ACTION, error)
      tellError(strings.Toast.THEREISSOMEERRORINCLEARLOG)
    }
  }
  return (
    <Section title={title}>
      <div className={styles.actions}>
        <ActionButton
          label={shareText}
          icon={IMAGE_CONSTANT.ShareIcon}
          isLoading={isSharing}
          onPress={share}
          testID={`share_${kind}`}
        />
        <button
          type="button"
          className={styles.clear}
          onClick={() => setAsking(true)}
          data-testid={`clear_${kind}`}
        >
          <Picture source={IMAGE_CONSTANT.Delete} size={18} tint="currentcolor" />
          {clearText}
        </button>
      </div>
      {isAsking && (
        <PopupModalComponent
          labelName={question.title}
          descriptionName={question.text}
          onpressOK={confirm}
          onpressCancel={() => setAsking(false)}
        />
      )}
    </Section>
  )
}

export default function ShareLogScreen() {
  const { ShareLogScreen: texts, MobileAppComponent: app, Toast: toasts } = strings
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.SHARELOG} />
      <main className={styles.cards} data-testid="ShareLogScreen">
        <LogCard
          kind="device"
          title={texts.DEVICELOGHEADER}
          shareText={texts.NRFLOGS}
          emptyText={toasts.NRFLOGISNOTAVAILABLEATTHISMOMENT}
          clearText={texts.CLEARNRFLOGS}
          question={{ title: app.CLEARLOG, text: app.CLEARLOGDESCRIPTION }}
          clear={async () => {
            // Deleting from an empty table affects 0 rows and answers undefined, so no success is
            // claimed for it.
            const { rowsAffected } = await ErrorCodeRepo.delete()
            return rowsAffected > 0 ? toasts.DEBUGLOGCLEARSSUCCESFULLY : undefined
          }}
        />
        <LogCard
          kind="app"
          title={texts.DETAILSCOMMUNICATIONLOG}
          shareText={texts.ALLLOGS}
          emptyText={toasts.LOGISNOTAVAILABLEATTHISMOMENT}
          clearText={texts.CLEARALLLOGS}
          question={{ title: texts.CLEARALLLOGS, text: texts.CLEARALLLOGDESCRIPTION }}
          clear={async () => {
            // Unlike the device log, this one reports success whether or not there were any rows
            // to clear.
            await new LoggerManager().clearAll()
            return toasts.LOGCLEARSUCCESFULLY
          }}
        />
      </main>
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
