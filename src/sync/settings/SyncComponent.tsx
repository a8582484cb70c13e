import { useEffect, useState } from 'react'
import { CurrentUser } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { logError } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { formatEpochDateTime } from '../../core/times'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import { Separator } from '../../ui/separators'
import { lastOutcome } from '../syncService'
import { SetAsideSection } from './SetAsideSection'
import styles from './SyncComponent.module.css'
import { syncByHand } from './syncByHand'
import { explainTrouble } from './trouble'
import { createWaitingReader, type Waiting } from './waiting'

const REFRESH_MS = 1000

/** Undefined until it is known. */
function useWaiting(): Waiting | undefined {
  const [waiting, setWaiting] = useState<Waiting>()
  useEffect(() => {
    const read = createWaitingReader()
    let timer: ReturnType<typeof setTimeout> | undefined
    let isShown = true
    const refresh = async () => {
      try {
        const found = await read()
        if (isShown) setWaiting(found)
      } catch (error) {
        logError(`The waiting changes cannot be read:: ${error}`)
      }
      if (isShown) timer = setTimeout(refresh, REFRESH_MS)
    }
    void refresh()
    return () => {
      isShown = false
      clearTimeout(timer)
    }
  }, [])
  return waiting
}

/** How phone and cloud stand: what waits, since when, why, and what to press. */
export function SyncComponent() {
  const texts = strings.SyncComponent
  const home = strings.Home_screen
  const waiting = useWaiting()
  const outcome = useLiveValue(lastOutcome)
  const lastSync = useCurrent(() => CurrentUser.lastSyncTime)
  const [isBusy, setBusy] = useState(false)
  const trouble = waiting && explainTrouble(waiting, outcome)
  // That nothing is pending would be untrue above what could not be sent.
  const isOnlyAside = waiting?.count === 0 && waiting.aside.length > 0
  const sync = async () => {
    setBusy(true)
    await syncByHand().catch(error => logError(`Error in onPressSync ${error}`))
    setBusy(false)
  }
  return (
    <>
      <Section>
        <header className={styles.header}>
          <Picture source={IMAGE_CONSTANT.Sync} size={28} tint="var(--primary)" />
          <div>
            <h2>{texts.CLOUDSYNC}</h2>
            <p>{texts.CLOUDSYNC_DESC}</p>
          </div>
        </header>
        <Separator />
        <div className={styles.state}>
          <p>
            <Picture source={IMAGE_CONSTANT.RestoreIcon} size={20} tint="var(--muted)" />
            <span>
              {home.LASTSYNCTEXT}
              <b data-testid="lastSyncTime">{formatEpochDateTime(lastSync, home.LASTSYNCTIME)}</b>
            </span>
          </p>
          {!isOnlyAside && (
            <p>
              <Picture source={IMAGE_CONSTANT.Docs} size={20} tint="var(--muted)" />
              <span>
                <span data-testid="pendingFilesCount">
                  {waiting?.count ? `${waiting.count} ${home.LASTSYNCSTMT}` : texts.DATA_UPTODATE}
                </span>
                {waiting?.since && (
                  <small>
                    {formatString(texts.WAITINGSINCE, formatEpochDateTime(waiting.since))}
                  </small>
                )}
              </span>
            </p>
          )}
          <div role="status">
            {trouble && !isBusy && (
              <p className={styles.trouble} data-testid="SyncTrouble">
                <Picture source={IMAGE_CONSTANT.Warning} size={20} tint="currentcolor" />
                {trouble}
              </p>
            )}
          </div>
        </div>
        <div className={styles.action}>
          <ActionButton
            label={home.RESYNCNOW}
            icon={IMAGE_CONSTANT.SyncCloudIcon}
            isLoading={isBusy}
            onPress={() => void sync()}
            testID="ReSync"
          />
        </div>
      </Section>
      {waiting && waiting.aside.length > 0 && <SetAsideSection items={waiting.aside} />}
    </>
  )
}
