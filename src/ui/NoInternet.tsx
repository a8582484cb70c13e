import { useEffect, useState } from 'react'
import { platform } from '../platform/platform'
import { IMAGE_CONSTANT } from './images'
import styles from './NoInternet.module.css'
import { Notice } from './Notice'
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
      className={styles.card}
      style={{ bottom: `calc(${screenScale(bottomOffset + 12)} + env(safe-area-inset-bottom))` }}
    >
      <Notice
        icon={IMAGE_CONSTANT.CloudWithOutInternet}
        title="No internet connection"
        text="Check your Wi-Fi or mobile data connection. Cloud sync and online calibration actions will resume when you are back online."
      />
    </div>
  </div>
)
