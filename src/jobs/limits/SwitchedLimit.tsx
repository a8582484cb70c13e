import { useRef } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { DecimalRow } from '../../ui/frames/DecimalRow'
import type { Draft } from '../../ui/frames/draft'
import { Switch } from '../../ui/Switch'
import type { FieldElement } from '../../ui/TextField'
import styles from './SwitchedLimit.module.css'

interface SwitchedLimitProps<T extends object> {
  draft: Draft<T>
  field: keyof T & string
  /** Says whether the limit counts. */
  flag: keyof T & string
  /** With its unit. */
  title: string
  hint?: string
  placeholder: string
  /** The return key moves on; without it the keyboard closes. */
  onNext?: () => void
}

/** A limit that can be switched off. */
export function SwitchedLimit<T extends object>({
  draft,
  field,
  flag,
  title,
  hint,
  placeholder,
  onNext,
}: SwitchedLimitProps<T>) {
  const input = useRef<FieldElement>(null)
  const isOn = useLiveValue(draft.state, ({ values }) => values[flag] === true)
  const turn = (value: boolean) => {
    const text = draft.state.read().values[field]
    draft.change({ [flag]: value, [field]: text } as Partial<T>)
    // Only once it is drawn again can it be typed into.
    if (value) requestAnimationFrame(() => input.current?.focus())
  }
  return (
    <DecimalRow
      isWide
      draft={draft}
      field={field}
      label={
        <>
          <strong className={styles.title}>{title}</strong>
          {hint && <small className={styles.hint}>{hint}</small>}
        </>
      }
      control={<Switch value={isOn} onValueChange={turn} label={title} testID={flag} />}
      isEditable={isOn}
      placeholder={placeholder}
      maxLength={8}
      ref={input}
      {...(onNext && { returnKeyType: 'next', onSubmitEditing: onNext })}
    />
  )
}
