// One meeting of this phone with the organisation's folder.
import { logInfo } from '../core/log'
import { listWaitingChanges } from '../repositories/queueLog'
import { prune } from './prune'
import { ChangesWait } from './quiet'
import { receive } from './receive'
import { sendChanges, type Tries } from './sendChanges'
import type { SyncContext } from './syncContext'
import { tidyTwins } from './tidyTwins'

/** How often a cycle begins anew because something was saved meanwhile. The next one goes on. */
const ROUNDS = 20

async function follow(context: SyncContext): Promise<void> {
  await tidyTwins(context)
  await receive(context)
  await prune(context)
}

/**
 * The phone's changes go up, then those of the others come down. False when some of its own still wait.
 * It rejects when it cannot go on.
 */
export async function runCycle(context: SyncContext, tries: Tries): Promise<boolean> {
  await context.tree.refresh()
  for (let round = 0; round < ROUNDS; round++) {
    const areHeld = await sendChanges(context, tries)
    try {
      await follow(context)
      return true
    } catch (error) {
      if (!(error instanceof ChangesWait)) throw error
      logInfo('Skipping Project/Job Deletion as Queue Logs are pending to execute')
    }
    // Whatever has failed is tried again by the next cycle; a name that is being edited may take long.
    if (areHeld || (await listWaitingChanges()).length === 0) return false
  }
  return false
}
