import { type ReactNode, useRef, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../ActionButton'
import { KeyboardAwareScrollContainer } from '../KeyboardAwareScrollContainer'
import { useNavigation } from '../navigation'
import { useWayBack } from '../overlays'
import { PopupModalComponent } from '../PopupModalComponent'
import { Sheet } from '../Sheet'
import { DraftNews } from './DraftNews'
import type { Draft } from './draft'
import { useJobSheet } from './useJobSheet'

interface EditSheetProps<T extends object> {
  title: string
  draft: Draft<T>
  children: ReactNode
  saveText: string
  cancelText: string
  /** Asked before changes are given up. */
  question: string
  /** Said when the changes could not be written. */
  failureText: string
  /** What the log says when the user leaves without saving. */
  cancelLog: string
  /** Called once the sheet has gone. */
  onSaved: () => void
}

/** A sheet over another screen, on which a few values of the current job are changed. */
export function EditSheet<T extends object>({
  title,
  draft,
  children,
  saveText,
  cancelText,
  question,
  failureText,
  cancelLog,
  onSaved,
}: EditSheetProps<T>) {
  const navigation = useNavigation()
  const { isOpen, close } = useJobSheet()
  const isSaving = useLiveValue(draft.state, state => state.isSaving)
  const [isAsking, ask] = useState(false)
  const isSaved = useRef(false)
  const content = useRef<HTMLDivElement>(null)

  const focusFault = () =>
    requestAnimationFrame(() => {
      const name = draft.state.read().faults[0]?.field
      content.current?.querySelector<HTMLElement>(`[name="${String(name)}"]`)?.focus()
    })
  const leave = () => {
    // Nobody would be told that the changes are not saved.
    if (isSaving) return
    logInfo(cancelLog)
    if (draft.isChanged()) ask(true)
    else close()
  }
  const save = async () => {
    isSaved.current = await draft.save()
    if (isSaved.current) close()
    else focusFault()
  }
  useWayBack(leave)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={() => {
        navigation.goBack()
        if (isSaved.current) onSaved()
      }}
      title={title}
      onBackdropPress={leave}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={cancelText}
            disabled={isSaving}
            onPress={leave}
            testID="CancelButton"
          />
          <ActionButton label={saveText} isLoading={isSaving} onPress={save} testID="SaveButton" />
        </>
      }
      testID="EditSheet"
    >
      <KeyboardAwareScrollContainer>
        <div ref={content} inert={isSaving}>
          {children}
        </div>
      </KeyboardAwareScrollContainer>
      <DraftNews draft={draft} failureText={failureText} onSettle={focusFault} />
      {isAsking && (
        <PopupModalComponent
          labelName={strings.ModalComponent.ALERT}
          descriptionName={question}
          onpressOK={() => {
            ask(false)
            close()
          }}
          onpressCancel={() => ask(false)}
        />
      )}
    </Sheet>
  )
}
