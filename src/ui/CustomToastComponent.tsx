import { useEffect, useState } from 'react'
import { useAppDispatch, useAppSelector } from '../core/store'
import styles from './CustomToastComponent.module.css'
import { classNames } from './classNames'
import { Overlay } from './overlays'
import { ToastCard } from './ToastCard'

/** Milliseconds of the way out. */
const SLIDE = 300

const colors: Record<string, string | undefined> = { error: '#ff4d4f', warning: '#FFC107' }
const SUCCESS = '#4CAF50'

/**
 * The banner that the store asks for with "SHOW_TOAST": only when Bluetooth can't be switched on. All other
 * notices are shown by `ToastProvider.tsx`.
 */
export function CustomToastComponent() {
  const { visible, msg, toastType, duration, icon } = useAppSelector(state => state.toastInfo)
  return (
    visible && (
      <Banner
        key={`${duration} ${toastType} ${msg}`}
        message={msg}
        color={colors[toastType] ?? SUCCESS}
        duration={duration * 1000}
        icon={icon}
      />
    )
  )
}

interface BannerProps {
  message: string
  color: string
  duration: number
  icon: string | null
}

function Banner({ message, color, duration, icon }: BannerProps) {
  const dispatch = useAppDispatch()
  const [isLeaving, setLeaving] = useState(false)
  useEffect(() => {
    const leave = setTimeout(() => setLeaving(true), duration)
    const end = setTimeout(() => dispatch({ type: 'HIDE_TOAST' }), duration + SLIDE)
    return () => {
      clearTimeout(leave)
      clearTimeout(end)
    }
  }, [duration, dispatch])

  return (
    <Overlay>
      <ToastCard
        message={message}
        color={color}
        icon={icon}
        className={classNames(styles.banner, isLeaving && styles.leaving)}
      >
        <span className={styles.progress} style={{ animationDuration: `${duration}ms` }} />
      </ToastCard>
    </Overlay>
  )
}
