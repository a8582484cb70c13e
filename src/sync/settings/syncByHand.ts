import { describeUserForLog, isCloudMember } from '../../core/cloudUser'
import { CurrentUser } from '../../core/current'
import { logInfo } from '../../core/log'
import { listWaitingChanges } from '../../repositories/queueLog'
import { TriggerManager } from '../../repositories/syncState'
import { syncNow } from '../syncService'

/** Syncs at once. Where the user has switched it off, it runs until the app ends all the same. */
export async function syncByHand(): Promise<void> {
  if (!isCloudMember()) return
  const { isActive, logExecutionStatus } = TriggerManager
  logInfo(
    [
      `Manual Resync Started:: Current Log Count:${(await listWaitingChanges()).length}`,
      `TriggerManager.isActive:${isActive}`,
      `TriggerManager.logExecutionStatus:${logExecutionStatus}`,
      `CurrentUser:${describeUserForLog()}`,
      `last sync time:${CurrentUser.lastSyncTime}`,
    ].join(' | '),
  )
  await new TriggerManager().startSession(false)
  await syncNow()
}
