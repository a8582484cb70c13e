// The results of an organisation lie on its members' phones and in its shared folder.
import { isCloudMember } from '../core/cloudUser'
import { Name } from '../core/names'
import { listResultFiles } from './resultCounts'

export interface CloudItem {
  id: string
  name: string
}

/** The organisation's shared folder, as far as results are counted in it. */
export interface CloudResults {
  /** Rejects when the user cannot be signed in now. */
  validateUserLogin(): Promise<unknown>
  getFolderList(parentId: string, name?: string): Promise<{ files: CloudItem[] }>
  /** Results under the names that they were given, with ".json". */
  getFileList(folderId: string): Promise<CloudItem[]>
  getTestResultsByProjectAndProfile(project: string, job: string): Promise<string[]>
}

let open: (() => Promise<CloudResults>) | undefined

/** Filled in when the app starts. Until then only the phone's results are counted. */
export function setCloudResults(openResults: () => Promise<CloudResults>): void {
  open = openResults
}

export const openCloud = async (): Promise<CloudResults | undefined> =>
  isCloudMember() ? open?.() : undefined

async function listInCloud(project: string, job: string): Promise<string[]> {
  // Each phone has its own, which no cloud knows.
  if (project === Name.DefaultProjectName) return []
  return (await openCloud())?.getTestResultsByProjectAndProfile(project, job) ?? []
}

/** A result that lies in both places counts once. */
export const union = (...lists: (readonly string[])[]): string[] => [...new Set(lists.flat())]

/** File names of a job's results. A place that cannot be read has none. */
export async function getLocalCloudCombinedTestresultsByProjectProfile(
  project: string,
  job: string,
): Promise<string[]> {
  const places = [listResultFiles(project, job), listInCloud(project, job)]
  const names = await Promise.allSettled(places)
  return union(...names.map(place => (place.status === 'fulfilled' ? place.value : [])))
}
