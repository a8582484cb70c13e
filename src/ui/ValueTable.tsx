/*
 * Draws a table of texts with a heading for each column and row, in which failures stand out and
 * verdicts carry a sign. Callers pass finished cells, with `verdictOf` for those that state an
 * outcome, and `CellText` picks the look of each from its status.
 */
import type { ReactNode } from 'react'
import { Status } from '../core/constants'
import { describeStatus } from '../i18n/texts'
import { Breakable } from './Breakable'
import { classNames } from './classNames'
import { FitText } from './FitText'
import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'
import styles from './ValueTable.module.css'

export interface Cell {
  text: string
  /** A value that failed stands out. */
  status?: Status | ''
  /** Not a value but what became of it. */
  isVerdict?: boolean
}

export const verdictOf = (status: Status | ''): Cell => ({
  text: describeStatus(status),
  status,
  isVerdict: true,
})

interface ValueTableProps {
  /** What the titles of the rows have in common, or what chooses the values. */
  title?: ReactNode
  /**
   * The texts serve as React keys for headings and cells, so they must differ. More than three
   * make the table crowded.
   */
  columns: readonly string[]
  /**
   * Cells are matched to columns by position alone, so each row must keep their order.
   */
  rows: readonly { title: string; cells: readonly Cell[] }[]
  /** Of a cell, before its row and column, which count from 1. */
  cellID?: string
}

function CellText({ text, status = '', isVerdict }: Cell) {
  // Compares only the beginning, so a status that adds something to the plain one counts as well.
  const isPass = status.startsWith(Status.PASS)
  const isFail = status.startsWith(Status.FAIL)
  // A failure is marked in any cell, a pass only in a verdict; a measured value that passed looks
  // like one without a status.
  const look = (isFail && styles.fail) || (isPass && isVerdict && styles.pass)
  const sign = isPass ? IMAGE_CONSTANT.Pass_Circle : IMAGE_CONSTANT.Fail_Circle
  // Splits off one closing star, so that it stays outside the styled word: "Pass*" gives "Pass"
  // and "*", while "Pass" gives an empty star. The text must be a single line, since the dot
  // matches no line break.
  const [, word, star] = /^(.*?)(\*?)$/.exec(text)!
  return (
    <span
      className={classNames(look)}
      {...(isVerdict && look && { role: 'img', 'aria-label': text })}
    >
      <FitText smallest={0.625} mostLines={isVerdict ? 2 : 1}>
        {isVerdict && look ? (
          <>
            <Picture source={sign} size={14} className={styles.sign} />
            <span className={styles.word}>{word}</span>
            {star}
          </>
        ) : (
          text
        )}
      </FitText>
    </span>
  )
}

/** Measured values side by side. */
export const ValueTable = ({ title, columns, rows, cellID }: ValueTableProps) => (
  <table className={classNames(styles.table, columns.length > 3 && styles.crowded)}>
    <thead>
      <tr>
        {title ? <th scope="col">{title}</th> : <td />}
        {columns.map(column => (
          <th key={column} scope="col">
            <Breakable text={column} />
          </th>
        ))}
      </tr>
    </thead>
    <tbody>
      {rows.map((row, rowIndex) => (
        <tr key={rowIndex}>
          <th scope="row">{row.title}</th>
          {row.cells.map((cell, index) => (
            <td
              key={columns[index]}
              data-testid={cellID && `${cellID}-${rowIndex + 1}-${index + 1}`}
            >
              <CellText {...cell} />
            </td>
          ))}
        </tr>
      ))}
    </tbody>
  </table>
)
