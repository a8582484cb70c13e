/*
 * Asks for a range of labels by a name, a start and an end, and previews the result below. The
 * values live in the draft that the caller passes in, so the fields and the preview share them
 * without knowing of each other. The refs serve only to move the focus from one field to the next.
 */
import { useRef } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { LONGEST_LABEL } from '../../repositories/labelNames'
import type { Draft } from '../../ui/frames/draft'
import { TextRow } from '../../ui/frames/TextRow'
import { Section } from '../../ui/Section'
import type { FieldElement } from '../../ui/TextField'
import styles from './CreateNewLabelsScreen.module.css'
import { countLabelsOf, type SchemeValues } from './labelScheme'

/** Its ends, and how many labels there are. */
function Preview({ draft }: { draft: Draft<SchemeValues> }) {
  // Follows the draft as the user types. The ends are trimmed for display only; the count is taken
  // from the values as typed. One label shows its start alone, while three might show "A-1 … A-3"
  // and 3.
  const { start, end, count } = useLiveValue(draft.state, ({ values }) => ({
    start: values.start.trim(),
    end: values.end.trim(),
    count: countLabelsOf(values),
  }))
  // Nothing to count means no preview at all, instead of ends beside a zero.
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
      <TextRow
        draft={draft}
        maxLength={LONGEST_LABEL}
        field="name"
        title={texts.LABELSOURCENAME}
        onNext={() => start.current?.focus()}
      />
      <TextRow
        draft={draft}
        maxLength={LONGEST_LABEL}
        field="start"
        title={texts.START}
        refVal={start}
        onNext={() => end.current?.focus()}
      />
      <TextRow draft={draft} maxLength={LONGEST_LABEL} field="end" title={texts.END} refVal={end} />
      <Preview draft={draft} />
    </Section>
  )
}
