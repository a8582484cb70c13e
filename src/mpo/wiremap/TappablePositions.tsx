import { type KeyboardEvent, useId, useState } from 'react'
import { classNames } from '../../ui/classNames'
import styles from './TappablePositions.module.css'

const steps: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 }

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
  const id = useId()
  const [active, setActive] = useState(1)
  const press = (event: KeyboardEvent) => {
    const step = steps[event.key]
    if (step) setActive(Math.min(labels.length, Math.max(1, active + step)))
    else if (event.key === 'Enter' || event.key === ' ') onTap(active)
    else return
    event.preventDefault()
  }
  return (
    <div
      role="listbox"
      tabIndex={0}
      aria-label={name}
      aria-activedescendant={`${id}${active}`}
      className={styles.positions}
      style={{ left: x, top: getY(0) - gap / 2 }}
      onKeyDown={press}
      data-testid={testID}
    >
      {labels.map((label, index) => {
        const position = index + 1
        return (
          // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the list has the focus and the keys
          <div
            key={position}
            id={`${id}${position}`}
            role="option"
            aria-label={label}
            aria-selected={position === selected}
            className={classNames(styles.position, position === active && styles.active)}
            style={{ height: gap }}
            onClick={() => {
              setActive(position)
              onTap(position)
            }}
            data-testid={`${testID}${position}`}
          >
            <span className={styles.mark} style={{ padding: radius + 3 }} />
          </div>
        )
      })}
    </div>
  )
}
