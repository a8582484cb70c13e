/*
 * Draws a row of tabs, alone or on top of a card with the content of the chosen view. Neither form
 * keeps the choice: a click goes to `onSelect`, and the parent passes back `selected` and, for the
 * card, the matching children.
 */
import type { ReactNode } from 'react'
import { Breakable } from './Breakable'
import { classNames } from './classNames'
import type { ImageSource } from './images'
import { Picture } from './Picture'
import styles from './TabStrip.module.css'

interface Tab<Value> {
  /**
   * Also the React key and the end of the default test identifier, so it must be unique within the
   * strip.
   */
  value: Value
  label: string
  icon?: ImageSource
  isDisabled?: boolean
  testID?: string
}

interface TabStripProps<Value> {
  tabs: readonly Tab<Value>[]
  /**
   * A value that no tab has leaves them all unselected.
   */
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
    {tabs.map(({ value, label, icon, isDisabled, testID = `ResultTab-${value}` }) => (
      <button
        key={value}
        type="button"
        role="tab"
        aria-selected={value === selected}
        disabled={isDisabled}
        className={styles.tab}
        onClick={() => onSelect(value)}
        data-testid={testID}
      >
        {icon && <Picture source={icon} size={20} />}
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
