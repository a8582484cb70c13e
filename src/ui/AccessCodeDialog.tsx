/*
 * Compares the typed text with the code the caller passes in, and only when the confirm button is
 * pressed. An exact match calls `onGranted`; anything else shows the error. Nothing here closes
 * the dialog, so the parent has to remove it from either callback.
 */
import { useState } from 'react'
import { strings } from '../i18n/strings'
import { GeneralModalComponent, type GeneralModalProps } from './GeneralModalComponent'

interface AccessCodeDialogProps
  extends Pick<GeneralModalProps, 'title' | 'labelName' | 'placeholder'> {
  code: string
  onGranted: () => void
  onCancel: () => void
}

/** Asks for the code of a hidden screen, as often as it takes. */
export function AccessCodeDialog({ code, onGranted, onCancel, ...dialog }: AccessCodeDialogProps) {
  const [typed, setTyped] = useState('')
  const [isRefused, setRefused] = useState(false)
  const check = () => (typed === code ? onGranted() : setRefused(true))
  return (
    <GeneralModalComponent
      {...dialog}
      isPassword
      onChangeText={setTyped}
      errorMessage={isRefused ? strings.TesterComponent.PASSWORDLDESCRIPTION : undefined}
      okayBtn={check}
      cancelBtn={onCancel}
    />
  )
}
