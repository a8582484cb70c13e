import type { CSSProperties, ReactNode } from 'react'
import styles from './LabelText.module.css'

/** How much of the end stays in any case: there the labels of a job differ. */
const END = 8

/** A long label gets smaller; what still does not fit is left out in its middle. */
export const LabelText = ({ children: label }: { children: string }) => (
  <span className={styles.place}>
    <span className={styles.label} style={{ '--letters': label.length } as CSSProperties}>
      {label.length > END && <span>{label.slice(0, -END)}</span>}
      {label.slice(-END)}
    </span>
  </span>
)

interface NotedLabelProps {
  label: string
  note?: ReactNode
  testID: string
}

/** A label with a note beside it, or beneath it where the label needs the room. */
export const NotedLabel = ({ label, note, testID }: NotedLabelProps) => (
  <span className={styles.noted} style={{ '--letters': label.length } as CSSProperties}>
    <strong data-testid={testID}>
      <LabelText>{label}</LabelText>
    </strong>
    {note}
  </span>
)
