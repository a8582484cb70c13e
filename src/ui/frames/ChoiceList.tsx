import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { IMAGE_CONSTANT } from '../images'
import { Picture } from '../Picture'
import { Spinner } from '../Spinner'
import styles from './ChoiceList.module.css'

/** How the rows of a list read. */
export interface ChoiceRow<Row> {
  text: (row: Row) => ReactNode
  /** The present choice. */
  isCurrent?: (row: Row) => boolean
  /** A further choice follows. */
  leadsOn?: boolean
  testID: string | ((row: Row) => string)
}

interface ChoiceListProps<Row> {
  rows: readonly Row[]
  row: ChoiceRow<Row>
  onChoose: (row: Row) => void
  /** The row whose choice is being carried out. */
  busyRow?: Row
}

/** Rows of which one is chosen by a tap. It opens where the present choice stands. */
export function ChoiceList<Row>({ rows, row: look, onChoose, busyRow }: ChoiceListProps<Row>) {
  const list = useRef<HTMLUListElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows have another place to open at
  useLayoutEffect(() => {
    const current = list.current?.querySelector<HTMLElement>('[aria-current]')
    if (!list.current || !current) return
    list.current.scrollTop =
      current.offsetTop - (list.current.clientHeight - current.offsetHeight) / 2
  }, [rows])

  return (
    <ul ref={list} className={styles.list} aria-busy={busyRow !== undefined}>
      {rows.map((row, index) => {
        const isCurrent = look.isCurrent?.(row)
        return (
          <li key={index}>
            <button
              type="button"
              className={styles.row}
              aria-current={isCurrent || undefined}
              onClick={() => onChoose(row)}
              data-testid={typeof look.testID === 'string' ? look.testID : look.testID(row)}
            >
              <span className={styles.text}>{look.text(row)}</span>
              {row === busyRow && (
                <span className={styles.busy}>
                  <Spinner />
                </span>
              )}
              {isCurrent && <Picture source={IMAGE_CONSTANT.Check} size={20} tint="currentcolor" />}
              {look.leadsOn && <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />}
            </button>
          </li>
        )
      })}
    </ul>
  )
}
