import { listWaitingChanges } from '../repositories/queueLog'
import { TriggerManager } from '../repositories/syncState'

/** The phone's own changes come first. */
export class ChangesWait extends Error {}

/**
 * Throws unless the phone may follow the cloud now. Asked again in each step: a test may have been saved,
 * or a name be edited, since the last one.
 */
export async function confirmQuiet(): Promise<void> {
  const isBusy = !TriggerManager.downloadProjects || (await listWaitingChanges()).length > 0
  if (isBusy) throw new ChangesWait()
}
