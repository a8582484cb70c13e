import type { ReactNode } from 'react'
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Modal } from '../../ui/Modal'
import { Picture } from '../../ui/Picture'
import type { Card, Cell } from './card'
import styles from './ResultCard.module.css'

const Sign = ({ isPassed, size }: { isPassed: boolean; size: number }) => {
  const { PASS, FAIL } = strings.PreProdTestScreen
  const { Pass_Circle, Fail_Circle } = IMAGE_CONSTANT
  const label = isPassed ? PASS : FAIL
  return <Picture source={isPassed ? Pass_Circle : Fail_Circle} size={size} label={label} />
}

/** Some texts bring the ends of their lines. */
const Content = ({ cell }: { cell: Cell }) =>
  'isPassed' in cell ? (
    <Sign isPassed={cell.isPassed} size={20} />
  ) : (
    <span className={classNames(styles.text, cell.isOut && styles.out)} data-out={cell.isOut}>
      {cell.text}
    </span>
  )

interface ResultCardProps {
  card: Card
  isPassed: boolean
  /** Above the table. */
  children?: ReactNode
  onClose: () => void
  /** Where the phone's back button closes it, too. */
  onBack?: () => void
}

/** A verdict and its figures. It stays until the operator has read it. */
export function ResultCard({ card, isPassed, children, onClose, onBack }: ResultCardProps) {
  const { title, subtitle, fault, head, rows } = card
  const { PASS, FAIL, OKBTN } = strings.PreProdTestScreen
  return (
    <Modal label={title} onRequestClose={onBack} testID="SetRefTestResultCard_Modal">
      <div className={styles.card} data-passed={isPassed}>
        <header className={styles.title}>
          <h2>
            {title}
            {subtitle && <small>{subtitle}</small>}
          </h2>
          <strong className={styles.verdict} data-testid="CardVerdict">
            <Sign isPassed={isPassed} size={24} />
            {isPassed ? PASS : FAIL}
          </strong>
        </header>
        <div className={styles.content}>
          {children}
          {fault && (
            <p className={styles.fault} data-testid="CardFault">
              {fault}
            </p>
          )}
          <table className={styles.table}>
            {head && (
              <thead>
                <tr>
                  {head.map((text, column) =>
                    text ? (
                      <th key={column} scope="col">
                        <Content cell={{ text }} />
                      </th>
                    ) : (
                      <td key={column} />
                    ),
                  )}
                </tr>
              </thead>
            )}
            <tbody>
              {rows.map(([name, ...cells], row) => (
                <tr key={row}>
                  {name && (
                    <th scope="row">
                      <Content cell={name} />
                    </th>
                  )}
                  {cells.map((cell, column) => (
                    <td key={column}>
                      <Content cell={cell} />
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
        <button
          type="button"
          className={styles.ok}
          onClick={onClose}
          data-testid="SetRefTestResultCard_OK_Button"
        >
          {OKBTN}
        </button>
      </div>
    </Modal>
  )
}
