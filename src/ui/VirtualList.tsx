import {
  measureElement,
  observeElementRect,
  useVirtualizer,
  type Virtualizer,
} from '@tanstack/react-virtual'
import { type ReactNode, useCallback, useLayoutEffect, useRef } from 'react'
import styles from './VirtualList.module.css'

/**
 * In pixels, until a row or the list has been drawn. Rows of another height than thought move all that
 * follow: this is that of a row with one or two lines, and the line beneath it.
 */
const USUAL = { rowHeight: 57, listHeight: 900 }

type List = Virtualizer<HTMLElement, HTMLLIElement>

// A covered screen is not laid out: what lies in it keeps the size that it had.
const sizes = {
  initialRect: { width: 0, height: USUAL.listHeight },
  observeElementRect: (list: List, tell: (rect: { width: number; height: number }) => void) =>
    observeElementRect(list, rect => rect.height > 0 && tell(rect)),
  measureElement: (row: HTMLLIElement, entry: ResizeObserverEntry | undefined, list: List) =>
    measureElement(row, entry, list) ||
    (list.measurementsCache[list.indexFromElement(row)]?.size ?? USUAL.rowHeight),
}

interface VirtualListProps<Row> {
  rows: readonly Row[]
  keyOf: (row: Row) => string
  children: (row: Row, index: number) => ReactNode
  /** The list goes back to its top when this changes, such as what is searched for. */
  subject?: unknown
  /** The list opens where this row stands. */
  isFirstSeen?: (row: Row) => boolean
}

/**
 * A list of any length, of which only the rows that are seen are drawn. They may differ in height.
 * The element around it scrolls.
 */
export function VirtualList<Row>({
  rows,
  keyOf,
  children,
  subject,
  isFirstSeen,
}: VirtualListProps<Row>) {
  const element = useRef<HTMLUListElement>(null)
  // With another function all rows are counted up again.
  const getItemKey = useCallback((index: number) => keyOf(rows[index]!), [rows, keyOf])
  const list = useVirtualizer<HTMLElement, HTMLLIElement>({
    ...sizes,
    count: rows.length,
    getItemKey,
    getScrollElement: () => element.current?.parentElement ?? null,
    estimateSize: () => USUAL.rowHeight,
    overscan: 8,
  })

  const shown = useRef(subject)
  useLayoutEffect(() => {
    if (shown.current === subject) return
    shown.current = subject
    list.scrollToOffset(0)
  }, [subject, list])

  const isEmpty = rows.length === 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: afterwards the user scrolls
  useLayoutEffect(() => {
    const first = isFirstSeen ? rows.findIndex(isFirstSeen) : -1
    if (first > 0) list.scrollToIndex(first, { align: 'center' })
  }, [isEmpty])

  const drawn = list.getVirtualItems()
  return (
    <ul
      ref={element}
      className={styles.list}
      style={{ height: list.getTotalSize(), paddingTop: drawn[0]?.start }}
    >
      {drawn.map(({ key, index }) => (
        <li
          key={key as string}
          ref={list.measureElement}
          data-index={index}
          aria-setsize={rows.length}
          aria-posinset={index + 1}
        >
          {children(rows[index]!, index)}
        </li>
      ))}
    </ul>
  )
}
