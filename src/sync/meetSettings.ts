// The settings of a project or a job meet those in the cloud: on their way up, on their way down, or when
// two phones have made the same thing.
import { logInfo } from '../core/log'
import { changeIdentityInBin } from '../repositories/binPlaces'
import type { Envelope } from '../storage/envelopes'
import type { StorageManager } from '../storage/storageManager'
import { type CloudFolder, readCloudSettings } from './cloudFolders'
import { areSame, joinSettings, marksOf, type Settings } from './joinSettings'
import {
  jobPathOf,
  type Level,
  type PhoneFolder,
  PROJECT,
  readPhoneFolder,
  writeSettings,
} from './phoneFolders'
import { changePhone, MustWait, type SyncContext } from './syncContext'

/** As they are on the phone once both sides have them. */
const asArrived = (
  level: Level,
  { organisation }: SyncContext,
  settings: Settings,
  ...times: unknown[]
): Settings => ({
  ...settings,
  [level.time]: Math.max(...times.map(time => Number(time) || 0)),
  IsLocal: false,
  ...(level === PROJECT && { doNotSync: false, organisation }),
})

/** What concerns only this phone stays here. */
function asSent({ organisation: _, ...settings }: Settings): Settings {
  return { ...settings, IsLocal: false }
}

type Finish = (storage: StorageManager) => Promise<void>

/** Sends the phone's changes, on top of what others have changed. The answer belongs to the next step on the phone. */
export async function sendSettings(
  context: SyncContext,
  level: Level,
  mine: PhoneFolder,
  folder: CloudFolder,
): Promise<Finish> {
  const { records, tree } = context
  const { identity, envelope } = mine
  // Another project may have taken the place on the phone while the cloud was asked.
  if (folder.identity && folder.identity !== identity) {
    throw new MustWait(`"${mine.name}" is another one by now`)
  }
  const theirs = await readCloudSettings(context, folder)
  const common = (await records.folderOf(identity))?.marks
  const joined = theirs ? joinSettings(common, envelope.Data, theirs.Data, true) : envelope.Data
  let { settings } = folder
  if (!settings || !theirs || !areSame(joined, theirs.Data)) {
    // Older copies of the app take only what is newer than theirs.
    const time = Math.max(
      Number(envelope.Data[level.time]) || 0,
      (Number(theirs?.Data[level.time]) || 0) + 1,
    )
    const Data = asSent({ ...joined, [level.time]: time })
    settings = await tree.write(folder.item.id, level.file, JSON.stringify({ ...envelope, Data }))
  }
  const record = { folder: folder.item.id, tag: settings.tag, marks: marksOf(joined) }
  return async storage => {
    const now = await readPhoneFolder(level, mine.path)
    if (now?.identity === identity) {
      // What was changed on the phone meanwhile waits for its own turn.
      const Data = joinSettings(marksOf(envelope.Data), now.envelope.Data, joined, true)
      const settled = asArrived(level, context, Data, Data[level.time])
      if (JSON.stringify(settled) !== JSON.stringify(now.envelope.Data)) {
        await writeSettings(level, mine.path, { ...now.envelope, Data: settled }, storage)
      }
    }
    await records.noteFolder(identity, record, storage)
  }
}

/**
 * Takes what others have changed, in a step. `mine`: what the phone has; nothing for what is new here.
 * With `isWhole` nothing of it counts.
 */
export async function takeSettings(
  context: SyncContext,
  level: Level,
  path: string,
  {
    theirs,
    folder,
    isWhole = false,
  }: {
    theirs: Envelope<Settings>
    folder: CloudFolder
    isWhole?: boolean
  },
  storage: StorageManager,
): Promise<void> {
  const { records } = context
  const identity = folder.identity!
  const now = await readPhoneFolder(level, path)
  const common = isWhole ? undefined : (await records.folderOf(identity))?.marks
  const mine = now?.envelope.Data ?? {}
  const joined = joinSettings(common, mine, theirs.Data, false)
  const Data = asArrived(level, context, joined, mine[level.time], theirs.Data[level.time])
  if (JSON.stringify(Data) !== JSON.stringify(mine)) {
    await writeSettings(level, path, { ...theirs, Data }, storage)
  }
  const record = { folder: folder.item.id, tag: folder.settings?.tag, marks: marksOf(theirs.Data) }
  await records.noteFolder(identity, record, storage)
}

/**
 * Two phones have made the same thing: the phone's becomes the cloud's, with the identity and the settings
 * there. Its user may have moved it while the cloud was asked, and have something else in its place.
 */
export const becomeOne = (
  context: SyncContext,
  level: Level,
  mine: PhoneFolder,
  folder: CloudFolder,
  theirs: Envelope<Settings>,
): Promise<void> =>
  changePhone(context, async storage => {
    if ((await readPhoneFolder(level, mine.path))?.identity !== mine.identity) {
      throw new MustWait(`"${mine.name}" has moved`)
    }
    context.isSettled = false
    logInfo(`The same as in the cloud:: ${mine.path}, Id:: ${mine.identity} > ${folder.identity}`)
    const path = level === PROJECT ? { ProjectName: mine.name } : jobPathOf(mine.path)
    await changeIdentityInBin(storage, path, theirs.Data[level.identity])
    await takeSettings(context, level, mine.path, { theirs, folder, isWhole: true }, storage)
    await context.records.noteJoined(mine.identity, folder.identity!, storage)
  })
