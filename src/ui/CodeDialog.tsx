/*
 * Hands the typed code to the caller's `find` and calls the function that comes back. A direct
 * answer is settled at once, while a promise puts the dialog into its loading state until it
 * resolves. No function means refusal, and the error stays until the user types again.
 */
import { useEffect, useRef, useState } from 'react'
import { strings } from '../i18n/strings'
import { GeneralModalComponent, type GeneralModalProps } from './GeneralModalComponent'

type Open = () => void

interface CodeDialogProps extends Pick<GeneralModalProps, 'title' | 'labelName' | 'placeholder'> {
  /** What the typed code opens; nothing when it is wrong. */
  find: (typed: string) => Open | undefined | Promise<Open | undefined>
  onCancel: () => void
}

/** Asks for a code, as often as it takes. */
export function CodeDialog({ find, onCancel, ...dialog }: CodeDialogProps) {
  const [typed, setTyped] = useState('')
  const [state, setState] = useState<'asking' | 'searching' | 'refused'>('asking')
  const isShown = useRef(false)
  useEffect(() => {
    // Set here as well as cleared below, because React's Strict Mode runs the effect, its cleanup
    // and the effect again in development.
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  const settle = (open: Open | undefined) => {
    // The user may have given up meanwhile.
    if (!isShown.current) return
    // Ends the loading state too, so a dialog that stays up can take another code.
    setState(open ? 'asking' : 'refused')
    open?.()
  }
  const check = () => {
    const found = find(typed)
    // Without a promise the loading state is skipped altogether.
    if (!(found instanceof Promise)) return settle(found)
    setState('searching')
    void found.then(settle)
  }
  const type = (text: string) => {
    setTyped(text)
    if (state === 'refused') setState('asking')
  }
  const errorMessage =
    state === 'refused' ? strings.TesterComponent.PASSWORDLDESCRIPTION : undefined
  return (
    <GeneralModalComponent
      {...dialog}
      isPassword
      onChangeText={type}
      errorMessage={errorMessage}
      okayBtn={check}
      isLoading={state === 'searching'}
      cancelBtn={onCancel}
    />
  )
}
