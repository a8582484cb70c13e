import { type ReactNode, useEffect, useRef, useState } from 'react'
import { strings } from '../i18n/strings'
import { ActionButton } from './ActionButton'
import { CheckboxWithText } from './CheckboxWithText'
import styles from './GeneralModalComponent.module.css'
import { JobTypeCards } from './JobTypeCards'
import { Modal } from './Modal'
import { type FieldElement, TextField, type TextFieldProps } from './TextField'

export interface GeneralModalProps {
  title?: string
  labelName: string
  placeholder?: string
  /** What the field starts with; later changes leave the typed text alone. */
  value?: string
  onChangeText: (text: string) => void
  isPassword?: boolean
  keyboardType?: TextFieldProps['keyboardType']
  /** With it there is a second field. */
  labelName2?: string
  placeholder2?: string
  value2?: string
  onChangeText2?: (text: string) => void
  description?: string
  enableCheckBox?: boolean
  checkBoxState?: boolean
  checkBoxLabel?: string
  onCheckBoxChange?: (isChecked: boolean) => void
  errorMessage?: string
  /** Title of the job-type cards. */
  jobType?: string
  /** Shows the job-type cards; the choice is `profileInfo.radioValue` of the store. */
  showRadion?: boolean
  okayBtn: () => void
  cancelBtn: () => void
  isLoading?: boolean
  /** What was typed cannot be taken. */
  isRefused?: boolean
  onRequestClose?: () => void
  testIDs?: typeof ids
}

const ids = {
  field: 'generalModalTextInput1',
  cancel: 'generalCancelBtn',
  ok: 'generalOkBtn',
}

/** Asks for a text or two. Its buttons only tell the caller, who then removes it. */
export function GeneralModalComponent({
  title,
  labelName,
  placeholder,
  value = '',
  onChangeText,
  isPassword,
  keyboardType,
  labelName2,
  placeholder2 = placeholder,
  value2 = '',
  onChangeText2,
  description,
  enableCheckBox,
  checkBoxState = false,
  checkBoxLabel,
  onCheckBoxChange,
  errorMessage,
  jobType,
  showRadion,
  okayBtn,
  cancelBtn,
  isLoading,
  isRefused,
  onRequestClose,
  testIDs = ids,
}: GeneralModalProps) {
  const firstField = useRef<FieldElement>(null)
  const [isChecked, setChecked] = useState(checkBoxState)
  useEffect(() => setChecked(checkBoxState), [checkBoxState])
  useEffect(() => {
    const timer = setTimeout(() => firstField.current?.focus(), 100)
    return () => clearTimeout(timer)
  }, [])

  /** The done key answers where nothing else is asked. */
  const isWhole = !labelName2 && !showRadion && !isRefused && !isLoading
  const toggle = () => {
    setChecked(!isChecked)
    onCheckBoxChange?.(!isChecked)
  }
  return (
    <Modal placement="top" label={title || labelName} onRequestClose={onRequestClose}>
      <div className={styles.card}>
        <div className={styles.body}>
          {title && <h2 className={styles.title}>{title}</h2>}
          <LabelledField label={labelName}>
            <StartingText
              start={value}
              onChangeText={onChangeText}
              ref={firstField}
              label={labelName}
              placeholder={placeholder}
              isPassword={isPassword}
              keyboardType={keyboardType}
              returnKeyType="done"
              onSubmitEditing={isWhole ? okayBtn : undefined}
              testID={testIDs.field}
            />
          </LabelledField>
          {labelName2 && (
            <LabelledField label={labelName2}>
              <StartingText
                start={value2}
                onChangeText={onChangeText2}
                label={labelName2}
                placeholder={placeholder2}
                autoCapitalize="none"
                returnKeyType="done"
                testID="generalModalTextInput2"
              />
            </LabelledField>
          )}
          {description && <p className={styles.description}>{description}</p>}
          {enableCheckBox && (
            <CheckboxWithText
              isChecked={isChecked}
              onPress={toggle}
              label={checkBoxLabel}
              testID="generalModalCheckBox"
            />
          )}
          {errorMessage && (
            <p role="alert" className={styles.error} data-testid="popupErrMsg">
              {errorMessage}
            </p>
          )}
          {jobType && <p className={styles.label}>{jobType}</p>}
          {showRadion && <JobTypeCards />}
        </div>
        <div className={styles.buttons}>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCEL}
            onPress={cancelBtn}
            testID={testIDs.cancel}
          />
          <ActionButton
            label={strings.ModalComponent.OK}
            onPress={okayBtn}
            isLoading={isLoading}
            disabled={isRefused}
            testID={testIDs.ok}
          />
        </div>
      </div>
    </Modal>
  )
}

const LabelledField = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.field}>
    <span className={styles.label}>{label}</span>
    {children}
  </div>
)

function StartingText({
  start,
  onChangeText,
  ...field
}: { start: string } & Parameters<typeof TextField>[0]) {
  const [text, setText] = useState(start)
  return (
    <TextField
      {...field}
      className={styles.input}
      value={text}
      onChangeText={next => {
        setText(next)
        onChangeText?.(next)
      }}
    />
  )
}
