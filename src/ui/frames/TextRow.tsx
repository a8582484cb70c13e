import { use } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { CustomInput, type CustomInputProps } from '../CustomInput'
import { DoneKey } from './doneKey'
import type { Draft } from './draft'

interface TextRowProps<T extends object>
  extends Pick<CustomInputProps, 'title' | 'placeholder' | 'star' | 'maxLength' | 'refVal'> {
  draft: Draft<T>
  /** Holds a text. */
  field: keyof T & string
  /** Moves on to the next field; without it the keyboard closes. */
  onNext?: () => void
}

/** A text of a draft, with what is wrong with it. */
export function TextRow<T extends object>({ draft, field, onNext, ...input }: TextRowProps<T>) {
  const value = useLiveValue(draft.state, ({ values }) => values[field])
  const fault = useLiveValue(draft.state, ({ faults }) =>
    faults.find(({ field: place }) => place === field),
  )
  const onDone = use(DoneKey)
  return (
    <CustomInput
      {...input}
      name={field}
      value={value as string}
      onChangeText={text => draft.change({ [field]: text } as Partial<T>)}
      error={fault?.text}
      returnKeyType={onNext ? 'next' : 'done'}
      onSubmitEditing={onNext ?? onDone}
      testID={field}
    />
  )
}
