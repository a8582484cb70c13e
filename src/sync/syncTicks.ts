// Starts the sync by itself. It is small: the sync comes with its first start, long after the home screen.
import { isCloudMember } from '../core/cloudUser'
import { LiveValue } from '../core/liveValue'
import { logError, logInfo } from '../core/log'
import { sessionListeners, TriggerManager } from '../repositories/syncState'

/** So that nobody waits for the sync who has just opened the app or switched something on. */
const FIRST_MS = 5000
const PERIOD_MS = 30_000

let next: ReturnType<typeof setTimeout> | undefined

/** Meets the organisation's folder at once, unless that is being done. It never rejects. */
export async function requestSync(): Promise<void> {
  try {
    const { syncNow } = await import('./syncService')
    await syncNow()
  } catch (error) {
    logError(`The sync does not start:: ${error}`)
  }
}

function schedule(waitMs: number): void {
  clearTimeout(next)
  next = setTimeout(() => {
    schedule(PERIOD_MS)
    logInfo(`Background Service Executed :: TriggerManager.isActive:: ${TriggerManager.isActive}`)
    if (isCloudMember() && !TriggerManager.isActive) void requestSync()
  }, waitMs)
}

/** Why the sync has signed the user out, until he has read it. */
export const signedOut = new LiveValue<string | undefined>(undefined)

export const stopSyncTicks = (): void => clearTimeout(next)

/** Syncs from time to time whenever background sync is on. */
export const followSessions = (): (() => void) =>
  sessionListeners.add(isOn => (isOn ? schedule(FIRST_MS) : stopSyncTicks()))
