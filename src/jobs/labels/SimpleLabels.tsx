import { type Ref, useRef } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { CustomInput } from '../../ui/CustomInput'
import type { Draft } from '../../ui/frames/draft'
import { Section } from '../../ui/Section'
import type { FieldElement } from '../../ui/TextField'
import styles from './CreateNewLabelsScreen.module.css'
import { countLabelsOf, type SchemeValues } from './labelScheme'

interface SchemeFieldProps {
  draft: Draft<SchemeValues>
  field: 'name' | 'start' | 'end'
  title: string
  refVal?: Ref<FieldElement>
  /** Without it the keyboard closes. */
  onNext?: () => void
}

function SchemeField({ draft, field, title, refVal, onNext }: SchemeFieldProps) {
  const value = useLiveValue(draft.state, ({ values }) => values[field])
  const fault = useLiveValue(draft.state, ({ faults }) =>
    faults.find(({ field: place }) => place === field),
  )
  return (
    <CustomInput
      name={field}
      title={title}
      value={value}
      onChangeText={text => draft.change({ [field]: text })}
      error={fault?.text}
      maxLength={60}
      refVal={refVal}
      returnKeyType={onNext ? 'next' : 'done'}
      onSubmitEditing={onNext}
      testID={field}
    />
  )
}

/** Its ends, and how many labels there are. */
function Preview({ draft }: { draft: Draft<SchemeValues> }) {
  const { start, end, count } = useLiveValue(draft.state, ({ values }) => ({
    start: values.start.trim(),
    end: values.end.trim(),
    count: countLabelsOf(values),
  }))
  if (count === 0) return null
  return (
    <p className={styles.preview} data-testid="LabelPreview">
      <span>{count === 1 ? start : `${start} … ${end}`}</span>
      <strong>{count.toLocaleString()}</strong>
    </p>
  )
}

/** A range that is counted up. */
export function SimpleLabels({ draft }: { draft: Draft<SchemeValues> }) {
  const start = useRef<FieldElement>(null)
  const end = useRef<FieldElement>(null)
  const texts = strings.CreateNewLabel
  return (
    <Section className={styles.fields}>
      <SchemeField
        draft={draft}
        field="name"
        title={texts.LABELSOURCENAME}
        onNext={() => start.current?.focus()}
      />
      <SchemeField
        draft={draft}
        field="start"
        title={texts.START}
        refVal={start}
        onNext={() => end.current?.focus()}
      />
      <SchemeField draft={draft} field="end" title={texts.END} refVal={end} />
      <Preview draft={draft} />
    </Section>
  )
}
