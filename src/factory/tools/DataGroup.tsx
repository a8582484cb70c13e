import styles from './DataGroup.module.css'
import { type Data, formatValue, toLabel } from './testerData'

const isNested = (value: unknown): value is Data | unknown[] =>
  typeof value === 'object' && value !== null

interface DataRowProps {
  label: string
  text: string
  testID?: string
}

export const DataRow = ({ label, text, testID }: DataRowProps) => (
  <div className={styles.row} data-testid={testID}>
    <dt>{label}</dt>
    <dd>{text}</dd>
  </div>
)

interface DataGroupProps {
  data: Data | readonly unknown[]
  /** The outermost group stands under the title of its card. */
  title?: string
}

/** A record as it is: its fields in their order, and what they hold further in. */
export function DataGroup({ data, title }: DataGroupProps) {
  const isList = Array.isArray(data)
  const entries = Object.entries(data)
  if (entries.length === 0) return null
  const rows = entries.map(([name, value]) => {
    const label = isList ? `${title} ${Number(name) + 1}` : toLabel(name)
    return isNested(value) ? (
      <DataGroup key={name} data={value} title={label} />
    ) : (
      <DataRow
        key={name}
        label={label}
        text={formatValue(value)}
        testID={title ? undefined : name}
      />
    )
  })
  return (
    <div className={title ? styles.nested : undefined}>
      {title && <h3 className={styles.title}>{title}</h3>}
      {rows}
    </div>
  )
}
