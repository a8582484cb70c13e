import { useEffect, useState } from 'react'
import { platform } from '../platform/platform'
import { IMAGE_CONSTANT } from './images'
import styles from './OfflineNote.module.css'
import { Picture } from './Picture'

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

export const title = 'No internet connection'
export const text =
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
