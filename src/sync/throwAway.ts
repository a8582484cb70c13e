import { Name } from '../core/names'
import {
  type CloudFolder,
  findProjects,
  findResultFolders,
  jobsOf,
  listCloudFolders,
} from './cloudFolders'
import { CloudError, type CloudItem } from './drives/cloudStore'
import { JOB, PROJECT } from './phoneFolders'
import type { SyncContext } from './syncContext'

/**
 * Removes an item from the cloud. One that belongs to another account gets a name by which all phones
 * take it for deleted, and its owner's phone clears it away.
 */
export async function throwAway({ tree }: SyncContext, item: CloudItem): Promise<void> {
  try {
    await tree.remove(item)
  } catch (error) {
    if (!(error instanceof CloudError) || error.kind !== 'refused') throw error
    await tree.rename(item, Name.DeletePrefix + item.name)
  }
}

/** Live folders of a project, or of a job in it: there may be two while one takes the place of the other. */
async function findAll(
  context: SyncContext,
  project: string | undefined,
  job?: string,
): Promise<CloudFolder[]> {
  const folders = await listCloudFolders(context, PROJECT, await findProjects(context), true)
  const projects = folders.filter(({ identity }) => identity === project)
  if (!job) return projects
  const jobs = projects.map(folder => listCloudFolders(context, JOB, jobsOf(folder), true))
  return (await Promise.all(jobs)).flat().filter(({ identity }) => identity === job)
}

/** With its twin, which the owner's phone may have just made. */
export async function throwAwayFolder(
  context: SyncContext,
  project: CloudFolder,
  job?: CloudFolder,
): Promise<void> {
  await throwAway(context, (job ?? project).item)
  for (const { item } of await findAll(context, project.identity, job?.identity)) {
    await throwAway(context, item)
  }
}

/** With its copy, which the owner's phone may be making. */
export async function throwAwayResult(
  context: SyncContext,
  job: CloudFolder,
  name: string,
): Promise<void> {
  for (const { id } of await findResultFolders(context, job)) {
    const items = await context.tree.list(id, { name, folder: false })
    for (const item of items) await throwAway(context, item)
  }
}
