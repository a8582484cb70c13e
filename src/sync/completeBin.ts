import { inGroups } from '../repositories/inGroups'
import { TriggerManager } from '../repositories/syncState'
import { Path } from '../storage/paths'
import { pathSegment } from '../storage/segments'
import { type CloudFolder, jobsOf, listCloudFolders, listCloudResults } from './cloudFolders'
import type { CloudItem } from './drives/cloudStore'
import { AT_ONCE } from './drives/driveCall'
import {
  JOB,
  listPhoneJobs,
  listResultNames,
  type PhoneFolder,
  PROJECT,
  readPhoneFolder,
} from './phoneFolders'
import { changePhone, MustWait, type SyncContext } from './syncContext'

async function completeJob(
  context: SyncContext,
  job: PhoneFolder,
  folder: CloudFolder,
): Promise<void> {
  const known = await context.records.resultsOf(folder.identity!)
  const held = new Set(await listResultNames(job.path))
  const results = [...(await listCloudResults(context, folder)).values()]
  const unseen = results.filter(({ name }) => !held.has(name) && known[name] === undefined)
  await inGroups(unseen, AT_ONCE, async ({ id, name }: CloudItem) => {
    const text = await context.tree.read(id)
    await changePhone(context, async storage => {
      const now = await readPhoneFolder(JOB, job.path)
      if (now?.identity !== job.identity) throw new MustWait(`"${job.name}" has left the bin`)
      const file = `${job.path}/${Path.TestResultsPath}/${pathSegment(name)}`
      await storage.changer.writeText(file, text)
    })
  })
}

/**
 * Before jobs go from the cloud: what colleagues have saved in them and this phone has not got yet goes to
 * its bin, too, so that they come back whole. `recycled`: where their project lies in the bin.
 */
export async function completeBin(
  context: SyncContext,
  recycled: string,
  project: CloudFolder,
  only?: CloudFolder,
): Promise<void> {
  const bin = await readPhoneFolder(PROJECT, recycled)
  if (!bin || !TriggerManager.TestResultDownload) return
  const folders = only ? [only] : await listCloudFolders(context, JOB, jobsOf(project))
  for (const job of await listPhoneJobs(bin)) {
    const identity = await context.records.follow(job.identity)
    const folder = folders.find(other => other.identity === identity)
    if (folder) await completeJob(context, job, folder)
  }
}
