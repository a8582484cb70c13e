import { classNames } from '../../ui/classNames'
import { useListKeys } from '../../ui/useListKeys'
import styles from './TappablePositions.module.css'

interface TappablePositionsProps {
  name: string
  /** Of each position, from 1. */
  labels: readonly string[]
  /** Of the middle of the dots. */
  x: number
  getY: (index: number) => number
  gap: number
  radius: number
  selected?: number
  onTap: (position: number) => void
  testID: string
}

/**
 * Lies over the dots of one end and is one control: a finger hits the nearest dot, and the arrow keys
 * go from one to the next.
 */
export function TappablePositions(props: TappablePositionsProps) {
  const { name, labels, x, getY, gap, radius, selected, onTap, testID } = props
  const { active, list, option } = useListKeys(labels.length, index => onTap(index + 1))
  return (
    <div
      {...list}
      role="listbox"
      aria-label={name}
      className={styles.positions}
      style={{ left: x, top: getY(0) - gap / 2 }}
      data-testid={testID}
    >
      {labels.map((label, index) => {
        const position = index + 1
        return (
          // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus
          <div
            key={position}
            {...option(index)}
            role="option"
            aria-label={label}
            aria-selected={position === selected}
            className={classNames(styles.position, index === active && styles.active)}
            style={{ height: gap }}
            data-testid={`${testID}${position}`}
          >
            <span className={styles.mark} style={{ padding: radius + 3 }} />
          </div>
        )
      })}
    </div>
  )
}
