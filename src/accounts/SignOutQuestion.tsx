/*
 * Asks whether to sign out and carries out the answer. Confirming ends the session, shows a toast,
 * closes the question and then tells the caller. A failure is logged and swaps the question for a
 * message, whose OK closes it.
 */
import { useState } from 'react'
import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { PopupModalComponent } from '../ui/PopupModalComponent'

interface SignOutQuestionProps {
  onSignedOut?: () => void
  /** After either answer. */
  onClose: () => void
}

export function SignOutQuestion({ onSignedOut, onClose }: SignOutQuestionProps) {
  const [hasFailed, setFailed] = useState(false)
  const confirm = async () => {
    try {
      // The home screen shows this, and must not wait for all that talks to drives.
      const { endSession } = await import('../sync/organisation/session')
      await endSession()
    } catch (error) {
      logError('Failed to sign out', LogCategory.ACTION, error)
      // Returning here leaves the question mounted with its message, and `onSignedOut` isn't
      // called: for the caller nobody has left.
      setFailed(true)
      return
    }
    ToastService.show(strings.Toast.SIGNOUTSUCCESSFUL, 'success', ToastTime.LONG)
    // Closes first, so a caller who navigates in `onSignedOut` has already dropped its dialog.
    onClose()
    onSignedOut?.()
  }
  const { ALERTTITLE, FAILTOSIGNOUT } = strings.Alert
  return hasFailed ? (
    <PopupModalComponent
      labelName={ALERTTITLE}
      descriptionName={FAILTOSIGNOUT}
      onpressOK={onClose}
    />
  ) : (
    <PopupModalComponent
      labelName={strings.ProjectList_screen.ALERTTITLE}
      descriptionName={strings.TopHeaderComponent.LOGOUTCONFIRMATION}
      onpressOK={confirm}
      onpressCancel={onClose}
    />
  )
}
