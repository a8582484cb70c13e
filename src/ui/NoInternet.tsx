import { useEffect, useState } from 'react'
import { platform } from '../platform/platform'
import { IMAGE_CONSTANT } from './images'
import styles from './NoInternet.module.css'
import { Notice } from './Notice'
import { Picture } from './Picture'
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

const title = 'No internet connection'
const text =
  'Check your Wi-Fi or mobile data connection. Cloud sync and online calibration actions will resume when you are back online.'

/** Stands above the bottom bar of a screen on which some things can be done offline. */
export const OfflineNote = () => (
  <div className={styles.note} role="status" data-testid="OfflineNote">
    <Picture source={IMAGE_CONSTANT.CloudWithOutInternet} size={24} tint="var(--offline)" />
    <p>
      <strong>{title}</strong>
      {text}
    </p>
  </div>
)

/** Nothing shows this. It covers a screen that is of no use offline. */
export const NoInternet = ({ bottomOffset = 0 }: { bottomOffset?: number }) => (
  <div className={styles.overlay}>
    <div
      className={styles.card}
      style={{ bottom: `calc(${screenScale(bottomOffset + 12)} + env(safe-area-inset-bottom))` }}
    >
      <Notice icon={IMAGE_CONSTANT.CloudWithOutInternet} title={title} text={text} />
    </div>
  </div>
)
