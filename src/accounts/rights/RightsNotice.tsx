/*
 * Provides the two popups that the rights screens share. The notice holds one message at a time,
 * so a new one replaces the former, and the removal question leaves the work to its caller's
 * callbacks.
 */
import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { PopupModalComponent } from '../../ui/PopupModalComponent'

/** Says why the rights stay as they are; `notice` stands in the screen. */
export function useRightsNotice() {
  const [message, setMessage] = useState<{ text: string; then?: () => void }>()
  /** Nothing to tell is fine, too. */
  const tell = (text: string | undefined, then?: () => void) =>
    setMessage(text ? { text, then } : undefined)
  const notice = message && (
    <PopupModalComponent
      labelName={strings.UserAndProjectManagementScreen.ALERTTITLE}
      descriptionName={message.text}
      onpressOK={() => {
        // Clearing comes before `then`: should `then` tell something new, clearing afterwards
        // would wipe that out.
        setMessage(undefined)
        message.then?.()
      }}
    />
  )
  const refuse = () => tell(strings.ProjectManagementScreen.NOTPROJECTCREATOR)
  return { notice, tell, refuse }
}

interface RemovalQuestionProps {
  count: number
  /** What is removed. */
  subject: string
  remove: () => Promise<void>
  onCancel: () => void
}

/**
 * The message is prefix, count and subject joined without spaces, so the strings have to bring
 * their own.
 */
export const RemovalQuestion = ({ count, subject, remove, onCancel }: RemovalQuestionProps) => (
  <PopupModalComponent
    labelName={strings.UserAndProjectManagementScreen.ALERTTITLE}
    descriptionName={strings.UserAndProjectManagementScreen.DELETEMESSAGECON + count + subject}
    onpressOK={remove}
    onpressCancel={onCancel}
  />
)
