import { useEffect, useState } from 'react'
import { platform } from '../platform/platform'
import styles from './NoInternet.module.css'
import { screenScale } from './theme'

/** False until the phone has said that it is online. */
export function useInternetConnection(): boolean {
  const [isOnline, setOnline] = useState(false)
  useEffect(() => {
    let isWatching = true
    const unsubscribe = platform.network.onChange(setOnline)
    void platform.network.isOnline().then(online => isWatching && setOnline(online))
    return () => {
      isWatching = false
      unsubscribe()
    }
  }, [])
  return isOnline
}

/** Covers a screen that is of no use offline. */
export const NoInternet = ({ bottomOffset = 0 }: { bottomOffset?: number }) => (
  <div className={styles.overlay}>
    <div
      role="alert"
      className={styles.card}
      style={{ bottom: `calc(${screenScale(bottomOffset + 12)} + env(safe-area-inset-bottom))` }}
    >
      <strong>No internet connection</strong>
      <p>
        Check your Wi-Fi or mobile data connection. Cloud sync and online calibration actions will
        resume when you are back online.
      </p>
    </div>
  </div>
)
