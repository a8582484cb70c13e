import type { ReactNode } from 'react'
import { Breakable } from './Breakable'
import { classNames } from './classNames'
import styles from './TabStrip.module.css'

interface TabStripProps<Value> {
  tabs: readonly { value: Value; label: string; isDisabled?: boolean }[]
  selected: Value
  onSelect: (value: Value) => void
  className?: string
}

/** The views between which the user chooses. */
export const TabStrip = <Value extends string>({
  tabs,
  selected,
  onSelect,
  className,
}: TabStripProps<Value>) => (
  <div
    role="tablist"
    className={classNames(styles.strip, tabs.length > 4 && styles.crowded, className)}
  >
    {tabs.map(({ value, label, isDisabled }) => (
      <button
        key={value}
        type="button"
        role="tab"
        aria-selected={value === selected}
        disabled={isDisabled}
        className={styles.tab}
        onClick={() => onSelect(value)}
        data-testid={`ResultTab-${value}`}
      >
        <Breakable text={label} />
      </button>
    ))}
  </div>
)

/** One of several views of the same thing, which scrolls beneath its tabs. */
export const TabbedView = <Value extends string>({
  children,
  ...strip
}: TabStripProps<Value> & { children: ReactNode }) => (
  <section className={styles.card}>
    <TabStrip {...strip} />
    <div className={styles.view}>{children}</div>
  </section>
)
