import { CloudStorageType } from '../../core/constants'
import { Name } from '../../core/names'
import type { UserInfo } from '../../core/records'
import { Path } from '../../storage/paths'
import type { CloudItem } from './cloudStore'
import { findInSharedDrives } from './googleSharing'
import { openCloudStore } from './openCloudStore'

/**
 * In a shared drive the files belong to the company, and service accounts may make them. The owner chooses
 * that by putting the folder there; one with other things in it is none of ours.
 */
async function findShared(user: UserInfo, signal?: AbortSignal): Promise<CloudItem | undefined> {
  for (const folder of await findInSharedDrives(user, Name.ProjectFolderName, signal)) {
    const store = openCloudStore({ ...user, sharedfodlerurl: folder.id }, signal)
    const items = await store.list(folder.id)
    const isOurs = items.some(item => item.folder && item.name === Path.ProjectBasePath)
    if (isOurs || items.length === 0) return folder
  }
  return undefined
}

/**
 * The organisation's folder, made with "Projects" in it where it is missing. Needs the owner's drive, and
 * his own token.
 */
export async function openOrganisationFolder(
  owner: UserInfo,
  signal?: AbortSignal,
): Promise<CloudItem> {
  const isGoogle = owner.cloudStorageType === CloudStorageType.GOOGLE_DRIVE
  const shared = isGoogle ? await findShared(owner, signal) : undefined
  const top = openCloudStore({ ...owner, sharedfodlerurl: '' }, signal)
  const folder = shared ?? (await top.makeFolder('root', Name.ProjectFolderName))
  const store = openCloudStore({ ...owner, sharedfodlerurl: folder.id }, signal)
  await store.makeFolder(folder.id, Path.ProjectBasePath)
  return folder
}
