import type { ReactNode } from 'react'
import { useLiveValue } from '../core/liveValue'
import { CheckboxWithText } from '../ui/CheckboxWithText'
import { CustomCheckbox } from '../ui/CustomCheckbox'
import { classNames } from '../ui/classNames'
import type { RowList } from '../ui/frames/rowList'
import { ListRows } from '../ui/frames/SelectionList'
import { IMAGE_CONSTANT } from '../ui/images'
import type { NoticeProps } from '../ui/Notice'
import { Picture } from '../ui/Picture'
import styles from './TickList.module.css'

/** For lists that stay as they come. */
export const asLoaded = [{ label: '', compare: () => 0 }]

interface TickListProps<Row> {
  list: RowList<Row>
  /** Of the box that ticks all rows; without it there is none. */
  allLabel?: string
  areAllTicked?: boolean
  onTickAll?: () => void
  none?: Partial<Pick<NoticeProps, 'icon' | 'text' | 'action'>>
  testID: string
  children: (row: Row) => ReactNode
  /** Of what or whom the list tells. */
  head?: ReactNode
  /** What can be done with the ticked rows. */
  buttons: ReactNode
}

/** The rows of a screen that are ticked for what can be done with them below the list. */
export function TickList<Row>({
  list,
  allLabel,
  areAllTicked = list.areAllSelected(),
  onTickAll = () => list.toggleAll(),
  children,
  head,
  buttons,
  ...rows
}: TickListProps<Row>) {
  useLiveValue(list.state)
  return (
    <div className={styles.page}>
      <div className={styles.head}>{head}</div>
      {allLabel && (
        <div className={styles.all}>
          <CheckboxWithText
            isChecked={areAllTicked}
            onPress={onTickAll}
            label={allLabel}
            testID="SelectAll"
          />
        </div>
      )}
      <main className={styles.rows}>
        <ListRows list={list} {...rows}>
          {children}
        </ListRows>
      </main>
      <div className={styles.buttons}>{buttons}</div>
    </div>
  )
}

interface TickRowProps {
  /** What the box is read out as. */
  label: string
  isTicked?: boolean
  /** Without it there is no box. */
  onTick?: () => void
  /** Has a lock in place of the box. */
  isLocked?: boolean
  /** Not for this user: a tap says why. */
  isFaded?: boolean
  /** Of the text. */
  onPress?: () => void
  children: ReactNode
  /** At the right end. */
  end?: ReactNode
  testID: string
}

export function TickRow({
  label,
  isTicked,
  onTick,
  isLocked,
  isFaded,
  onPress,
  children,
  end,
  testID,
}: TickRowProps) {
  const text = { className: styles.text, 'data-testid': testID }
  return (
    <div
      className={classNames(styles.row, isTicked && styles.ticked, isFaded && styles.faded)}
      data-testid="TickRow"
    >
      {isLocked ? (
        <Picture source={IMAGE_CONSTANT.Lock} size={20} testID="LockedRow" />
      ) : (
        onTick && (
          <CustomCheckbox isChecked={isTicked} onPress={onTick} accessibilityLabel={label} />
        )
      )}
      {onPress ? (
        <button type="button" onClick={onPress} {...text}>
          {children}
        </button>
      ) : (
        <span {...text}>{children}</span>
      )}
      {end}
    </div>
  )
}
