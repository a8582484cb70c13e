import { type ReactNode, use, useId } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { classNames } from '../classNames'
import { DecimalInput } from '../DecimalInput'
import type { TextFieldProps } from '../TextField'
import styles from './DecimalRow.module.css'
import { DoneKey } from './doneKey'
import type { Draft } from './draft'

interface DecimalRowProps<T extends object>
  extends Pick<
    TextFieldProps,
    'ref' | 'isEditable' | 'placeholder' | 'maxLength' | 'returnKeyType' | 'onSubmitEditing'
  > {
  draft: Draft<T>
  /** Holds a number, or its text with a point. */
  field: keyof T & string
  label: ReactNode
  /** Between the label and the field. */
  control?: ReactNode
  unit?: string
  /** The field has a line of its own. */
  isWide?: boolean
  /** What the value is rounded to when the field is left; "preserve" keeps it as typed. */
  decimals?: number | 'preserve'
  /** Shown for a value that the record lacks; what the user empties is empty. */
  missing?: string
}

/** Only this is rounded: "1-2" and "1e3" would become numbers that nobody meant. */
const isRoundable = (text: unknown): boolean => /^\d*\.?\d*$/.test(String(text ?? ''))

/** A number of a draft, with what is wrong with it. */
export function DecimalRow<T extends object>({
  draft,
  field,
  label,
  control,
  unit,
  isWide,
  decimals,
  missing,
  ...rest
}: DecimalRowProps<T>) {
  const value = useLiveValue(draft.state, ({ values }) => values[field])
  const fault = useLiveValue(draft.state, ({ faults }) =>
    faults.find(({ field: place }) => place === field),
  )
  const onDone = use(DoneKey)
  const change = (text: string) => draft.change({ [field]: text } as Partial<T>)
  const id = useId()
  return (
    <div className={styles.row}>
      <div className={classNames(styles.line, isWide && styles.wide)}>
        <label htmlFor={id} className={styles.label}>
          {label}
        </label>
        {control}
        <DecimalInput
          id={id}
          name={field}
          className={styles.field}
          isWrong={fault !== undefined}
          value={value as string | null}
          decimals={isRoundable(value) ? decimals : 'preserve'}
          onChangeValue={change}
          returnKeyType="done"
          onSubmitEditing={onDone}
          testID={field}
          placeholder={value == null ? missing : undefined}
          {...rest}
        />
        {unit && <span>{unit}</span>}
      </div>
      {fault && (
        <p role="alert" className={styles.fault}>
          {fault.text}
        </p>
      )}
    </div>
  )
}
