import type { UserInfo } from '../../core/records'
import type { CloudItem } from './cloudStore'
import { driveCall } from './driveCall'
import {
  accessOf,
  addressOf,
  byAge,
  FIELDS,
  FILES,
  FOLDER,
  quote,
  readPages,
  toItem,
} from './googleRequests'

/** Folders of that name at the top of the shared drives that the user belongs to, the oldest first. */
export async function findInSharedDrives(
  user: UserInfo,
  name: string,
  signal?: AbortSignal,
): Promise<CloudItem[]> {
  const parameters = {
    q: `name = ${quote(name)} and mimeType = ${quote(FOLDER)} and trashed = false`,
    corpora: 'allDrives',
    includeItemsFromAllDrives: 'true',
    fields: `nextPageToken,incompleteSearch,files(${FIELDS})`,
  }
  const found = await readPages(parameters, accessOf(user, signal))
  return found
    .filter(file => file.name === name && file.driveId && file.parents?.[0] === file.driveId)
    .sort(byAge)
    .map(toItem)
}

/** Lets an account write to a folder; in a shared drive, it joins the whole drive. */
export async function shareFolder(
  user: UserInfo,
  { id, sharedDrive }: CloudItem,
  emailAddress: string,
  signal?: AbortSignal,
): Promise<void> {
  // Writers cannot bin or move anything in a shared drive.
  const role = sharedDrive ? 'fileOrganizer' : 'writer'
  const path = `${FILES}/${sharedDrive ?? id}/permissions`
  const request = { method: 'POST', body: { role, type: 'user', emailAddress } }
  const address = addressOf(path, { sendNotificationEmail: 'false' })
  await driveCall(address, accessOf(user, signal), request)
}
