import { type ReactNode, type TouchEvent, useRef, useState } from 'react'
import { classNames } from './classNames'
import styles from './PullToRefresh.module.css'
import { Spinner } from './Spinner'

/** Pixels that the list has to be pulled down. */
const THRESHOLD = 56
const MOST = 80

interface PullToRefreshProps {
  children: ReactNode
  isRefreshing: boolean
  onRefresh: () => void
  disabled?: boolean
  className?: string
  testID?: string
}

/** A scrolling list that is loaded anew when it is pulled down. */
export function PullToRefresh({
  children,
  isRefreshing,
  onRefresh,
  disabled,
  className,
  testID,
}: PullToRefreshProps) {
  const start = useRef<number | null>(null)
  const [pulled, setPulled] = useState(0)

  const begin = ({ currentTarget, touches }: TouchEvent) => {
    const isAtTop = currentTarget.scrollTop <= 0
    start.current = isAtTop && !disabled && !isRefreshing ? touches[0]!.clientY : null
  }
  const pull = ({ touches }: TouchEvent) => {
    if (start.current === null) return
    // The list follows the finger at half its speed, as if it were held back.
    const distance = (touches[0]!.clientY - start.current) / 2
    setPulled(Math.min(MOST, Math.max(0, distance)))
  }
  const end = () => {
    if (pulled >= THRESHOLD) onRefresh()
    start.current = null
    setPulled(0)
  }
  return (
    <div
      className={classNames(styles.list, className)}
      onTouchStart={begin}
      onTouchMove={pull}
      onTouchEnd={end}
      onTouchCancel={end}
      data-testid={testID}
    >
      <div
        className={styles.puller}
        style={{
          height: isRefreshing ? THRESHOLD : pulled,
          opacity: isRefreshing ? 1 : pulled / THRESHOLD,
        }}
      >
        {(isRefreshing || pulled > 0) && <Spinner size={26} />}
      </div>
      {children}
    </div>
  )
}
