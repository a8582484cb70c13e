// What a restore unpacks, and what it leaves for the next start of the app.
import { ActionFileType, LogCategory } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { logError } from '../../core/log'
import { persistor } from '../../core/store'
import { oneAtATime } from '../../platform/oneAtATime'
import { platform } from '../../platform/platform'
import { changeSettings } from '../../repositories/changeSettings'
import { StorageManager } from '../../storage/storageManager'

/** Beside the app's folder: what a restore unpacks, and what it has replaced. */
const AREA = 'Restore'
export const [RESTORED, REPLACED] = [`${AREA}/restored`, `${AREA}/replaced`] as const
/** Comes with the restored data, in the same step, and tells the next start of it. */
export const MARK = `${AREA}/isRestored`
/** What it says where the phone had no results before. */
export const NEW_HERE = 'new'

const inTurn = oneAtATime()

async function clear(): Promise<void> {
  if (await platform.files.exists(AREA)) await platform.files.remove(AREA)
}

const tidyUp = (): Promise<void> =>
  clear().catch(error =>
    logError('What a restore has left is not deleted', LogCategory.ACTION, error),
  )

/** Gives back the room of what a restore has unpacked or replaced. */
export const clearRestore = (): Promise<void> => inTurn(tidyUp)

/** Gives a restore an empty place of its own, of which nothing is left when it fails. */
export const inRestoreArea = (restore: () => Promise<void>): Promise<void> =>
  inTurn(async () => {
    try {
      await clear()
      await restore()
    } catch (error) {
      await tidyUp()
      throw error
    }
  })

/** At a start: whether data have just been restored to a phone that had no results of its own. */
export const areDataNewHere = async (): Promise<boolean> =>
  (await platform.files.exists(MARK)) && (await platform.files.readText(MARK)) === NEW_HERE

/** At a start: the settings of data that have just been restored are the app's from now on. */
export async function takeRestoredSettings(): Promise<void> {
  if (!(await platform.files.exists(MARK))) return
  const settings = await new StorageManager().readIfSound(ActionFileType.SETTINGS, {})
  if (!settings) return
  setCurrentSettingsInfo(settings)
  changeSettings(settings)
  await persistor.flush()
}
