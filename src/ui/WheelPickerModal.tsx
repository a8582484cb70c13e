/*
 * Lets the user pick one entry by scrolling a column of rows or tapping one, inside a sheet with
 * Cancel and Save. The choice stays local until Save. Scrolling turns the offset into an index,
 * while a tap sets the index at once and then scrolls there. A marker tells a scroll begun by a
 * tap from one made by hand, so that the two do not overwrite each other.
 */
import { type UIEvent, useLayoutEffect, useRef, useState } from 'react'
import { strings } from '../i18n/strings'
import { Sheet } from './Sheet'
import styles from './WheelPickerModal.module.css'

interface WheelPickerProps {
  title?: string
  visible?: boolean
  data?: readonly string[]
  selectedIndex?: number
  /** Both are called on Save, in this order. */
  onChange?: (index: number) => void
  onDone?: (index: number) => void
  /** Cancel, or a tap beside the panel. */
  onClose?: () => void
}

/** Chooses one entry of a short list. Only the caller hides it. */
export const WheelPickerModal = ({ visible, onClose, ...wheel }: WheelPickerProps) => (
  <Sheet
    isOpen={Boolean(visible)}
    title={wheel.title}
    header={null}
    onClose={onClose}
    onBackdropPress={onClose}
  >
    <Wheel {...wheel} onClose={onClose} />
  </Sheet>
)

/**
 * The first row stands for all, so rows must be equally high. The result is at least 1, as an
 * empty list or one without layout would otherwise lead to a division by zero.
 */
const rowHeight = (list: Element): number =>
  list.firstElementChild instanceof HTMLElement ? list.firstElementChild.offsetHeight || 1 : 1

function Wheel({
  title,
  data = [],
  selectedIndex = 0,
  onChange,
  onDone,
  onClose,
}: Omit<WheelPickerProps, 'visible'>) {
  const list = useRef<HTMLDivElement>(null)
  const [current, setCurrent] = useState(selectedIndex)
  /** The row that was tapped: those that pass on the way to it are not chosen. */
  const goal = useRef<number | null>(null)
  // Without data the upper bound is -1, and the outer maximum still gives 0.
  const limited = (index: number) => Math.max(0, Math.min(data.length - 1, index))

  // Runs before the browser paints, so the wheel is not seen jumping from its top. A new
  // selectedIndex replaces a choice that was not saved.
  useLayoutEffect(() => {
    setCurrent(selectedIndex)
    const rows = list.current
    if (rows) rows.scrollTop = selectedIndex * rowHeight(rows)
  }, [selectedIndex])

  const choose = (index: number) => {
    // Set before the scrolling starts, or the rows on the way would replace the choice.
    goal.current = index
    setCurrent(index)
    const rows = list.current
    rows?.scrollTo({ top: index * rowHeight(rows), behavior: 'smooth' })
  }
  const save = () => {
    onChange?.(current)
    onDone?.(current)
  }
  const followScroll = ({ currentTarget }: UIEvent) => {
    // With rows of 40 pixels, an offset of 95 gives 2.375 and so row 2.
    const index = limited(Math.round(currentTarget.scrollTop / rowHeight(currentTarget)))
    // Until the goal is reached, offsets change nothing; reaching it lets later scrolling choose
    // again.
    if (goal.current === null) setCurrent(index)
    else if (goal.current === index) goal.current = null
  }
  // A touch or a turn of the wheel can stop the way to a tapped row. Without this the goal might
  // never be reached, and scrolling would go on being ignored.
  const takeOver = () => {
    goal.current = null
  }

  return (
    <>
      <header className={styles.header}>
        <button
          type="button"
          className={styles.cancel}
          onClick={onClose}
          data-testid="wheelPickerCancelBtn"
        >
          {strings.ModalComponent.CANCEL}
        </button>
        <h2 data-testid="wheelPickerTitle">{title}</h2>
        <button
          type="button"
          className={styles.save}
          onClick={save}
          data-testid="wheelPickerSaveBtn"
        >
          {strings.ModalComponent.SAVE}
        </button>
      </header>
      <div className={styles.window}>
        <div
          ref={list}
          role="listbox"
          tabIndex={-1}
          aria-label={title}
          className={styles.list}
          onScroll={followScroll}
          onPointerDown={takeOver}
          onWheel={takeOver}
        >
          {data.map((text, index) => (
            <button
              key={index}
              type="button"
              role="option"
              aria-selected={index === current}
              className={styles.row}
              data-distance={Math.min(2, Math.abs(index - current))}
              data-start={index === selectedIndex}
              onClick={() => choose(index)}
              data-testid={`wheelPickerValue${index}`}
            >
              {text}
            </button>
          ))}
        </div>
      </div>
    </>
  )
}
