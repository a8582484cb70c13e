import { type CSSProperties, Fragment, isValidElement, type ReactNode, useState } from 'react'
import { strings } from '../i18n/strings'
import { ActionButton } from './ActionButton'
import { Modal } from './Modal'
import styles from './PopupModalComponent.module.css'

type Text = string | null | undefined

export interface PopupModalProps {
  /** Parts of a list follow each other without a blank; "\n" breaks the line, "**bold**" is bold. */
  labelName?: Text | Text[]
  titleStyle?: CSSProperties
  descriptionName?: ReactNode | Text[]
  /** Stands in place of the description. */
  descriptionView?: ReactNode
  errorMessage?: string
  /** Work that it answers with is waited for: until its end no button can be pressed. */
  onpressOK: () => unknown
  /** Without it there is no Cancel button. */
  onpressCancel?: () => void
  cancelButtonVisible?: 'true' | 'false'
  okButtonText?: string
  cancelButtonText?: string
  /** Asks yes or no. */
  isVFLPopup?: boolean
  /** Asks to continue or to exit. */
  isTRCTestedLabel?: boolean
  visible?: boolean
  /** Only `false` lets the back button close the popup. */
  disableBackClose?: boolean
  onRequestClose?: () => void
}

function FormattedText({ text, style }: { text: string; style?: CSSProperties }) {
  return text.split(/\n|\\n/).map((line, index) => (
    <p key={index} style={style}>
      {line
        .split(/(\*\*[^*]+\*\*)/)
        .map((piece, part) =>
          piece.startsWith('**') ? (
            <strong key={part}>{piece.replaceAll('**', '')}</strong>
          ) : (
            <Fragment key={part}>{piece}</Fragment>
          ),
        )}
    </p>
  ))
}

const isText = (value: unknown): value is Text | Text[] =>
  typeof value === 'string' || (Array.isArray(value) && !value.some(isValidElement))

const joined = (text: Text | Text[]): string =>
  Array.isArray(text) ? text.map(part => part ?? '').join('') : (text ?? '')

/** The app's one alert and question. Its buttons only tell the caller, who then removes it. */
export function PopupModalComponent({
  labelName,
  titleStyle,
  descriptionName,
  descriptionView,
  errorMessage,
  onpressOK,
  onpressCancel,
  cancelButtonVisible,
  okButtonText,
  cancelButtonText,
  isVFLPopup,
  isTRCTestedLabel,
  visible,
  disableBackClose,
  onRequestClose,
}: PopupModalProps) {
  const [isShown, setShown] = useState(true)
  const [isBusy, setBusy] = useState(false)
  const { YES, NO, CONTINUE, EXIT, OK, CANCEL } = strings.ModalComponent
  const [ok, cancel] = isVFLPopup ? [YES, NO] : isTRCTestedLabel ? [CONTINUE, EXIT] : [OK, CANCEL]
  const hasCancel = onpressCancel && cancelButtonVisible !== 'false'
  const title = joined(labelName)
  const description = isText(descriptionName) ? joined(descriptionName) : undefined

  const confirm = () => {
    const work = onpressOK()
    if (!(work instanceof Promise)) return
    setBusy(true)
    void work.finally(() => setBusy(false))
  }
  const closeByBackButton = () => {
    if (disableBackClose !== false) return
    if (onRequestClose) onRequestClose()
    else setShown(shown => !shown)
  }

  return (
    <Modal
      visible={visible ?? isShown}
      onRequestClose={closeByBackButton}
      label={title || description}
      testID="PopupModal"
    >
      <div className={styles.card}>
        {title && (
          <div className={styles.title}>
            <FormattedText text={title} style={titleStyle} />
          </div>
        )}
        <div className={styles.body}>
          {descriptionView ??
            (description === undefined ? descriptionName : <FormattedText text={description} />)}
        </div>
        {errorMessage && (
          <p role="alert" className={styles.error}>
            {errorMessage}
          </p>
        )}
        <div className={hasCancel ? styles.buttons : styles.oneButton}>
          {hasCancel && (
            <ActionButton
              tag="negative"
              label={cancelButtonText || cancel}
              onPress={onpressCancel}
              disabled={isBusy}
              testID="errCancelBtn"
            />
          )}
          <ActionButton
            label={okButtonText || ok}
            onPress={confirm}
            isLoading={isBusy}
            testID="errOkBtn"
          />
        </div>
      </div>
    </Modal>
  )
}
