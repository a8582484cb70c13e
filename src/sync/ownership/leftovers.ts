// Older copies of the app hand things over by way of a folder of their own. What they leave there when they
// are cut off may be all that there is of it, and keeps all phones from what has its name.
import { ActionFileType } from '../../core/constants'
import { logInfo, toJson } from '../../core/log'
import { Name } from '../../core/names'
import { convertJobToProfile } from '../../storage/envelopes'
import { Path } from '../../storage/paths'
import {
  type CloudFolder,
  findProjects,
  findResultFolders,
  jobsOf,
  listCloudFolders,
} from '../cloudFolders'
import type { CloudItem } from '../drives/cloudStore'
import { JOB, PROJECT, parseSettings } from '../phoneFolders'
import type { SyncContext } from '../syncContext'
import { moveInto } from '../tidyTwins'

/** Until then another phone of the owner may still be at it. */
const UNDER_WAY_MS = 600_000
/** Ends the name of what belongs nowhere any more. */
const KEPT = '.kept'

const seenSince = new Map<string, number>()

async function findJob(context: SyncContext, id: unknown): Promise<CloudFolder | undefined> {
  for (const project of await listCloudFolders(context, PROJECT, await findProjects(context))) {
    const jobs = await listCloudFolders(context, JOB, jobsOf(project))
    const job = jobs.find(({ identity }) => identity === `${project.identity}/${id}`)
    if (job) return job
  }
  return undefined
}

/** Where the results lie with which a file belongs. */
async function findResultsOf(
  context: SyncContext,
  file: CloudItem | undefined,
): Promise<CloudItem | undefined> {
  if (!file || file.folder) return undefined
  const text = await context.tree.read(file.id)
  if (!parseSettings(text)) return undefined
  const { Data } = convertJobToProfile(text, ActionFileType.TESTRESULT)
  const job = await findJob(context, Data.ProjectProfileDetail?.Id)
  return job && (await findResultFolders(context, job))[0]
}

interface Home {
  /** The folder in which it belongs. */
  parent?: string
  /** The same thing, which is there already. */
  same?: CloudItem
}

async function findHome(context: SyncContext, item: CloudItem): Promise<Home> {
  const { root, tree } = context
  if (!item.folder) {
    const parent =
      item.name === Name.UsersFileName ? root : (await findResultsOf(context, item))?.id
    const there = parent ? await tree.listAfresh(parent) : []
    return { parent, same: there.find(({ folder, name }) => !folder && name === item.name) }
  }
  const inside = await tree.listAfresh(item.id)
  const readSettings = async (name: string) => {
    const file = inside.find(other => !other.folder && other.name === name)
    return file && parseSettings(await tree.read(file.id))?.Data
  }
  const parent = await findProjects(context)
  const projects = await listCloudFolders(context, PROJECT, parent, true)
  const project = await readSettings(PROJECT.file)
  if (project) {
    const same = projects.find(({ identity }) => identity === project.projectId)?.item
    return { parent: parent.id, same }
  }
  const job = await readSettings(JOB.file)
  if (job) {
    const { Name: name } = (job.Project ?? {}) as { Name?: string }
    const own = projects.find(other => other.item.name === name)
    return { parent: own?.item.id, same: (await findJob(context, job.Id))?.item }
  }
  return { same: await findResultsOf(context, inside[0]) }
}

async function bringHome(context: SyncContext, item: CloudItem): Promise<void> {
  const { tree } = context
  if (item.folder && (await tree.listAfresh(item.id)).length === 0) return tree.remove(item)
  const { parent, same } = await findHome(context, item)
  logInfo(`Brought back from a transfer of ownership:: ${toJson({ item, parent, same })}`)
  if (same && !item.folder) await tree.remove(item)
  else if (same) await moveInto(context, { identity: '', from: item, to: same, isSource: false })
  else if (parent) await tree.move(item, parent)
  else await tree.rename(item, item.name + KEPT)
}

/** Before anything is sent: what waits may wait for this. */
export async function settleLeftovers(context: SyncContext): Promise<void> {
  const { owner, root, tree } = context
  const area = (await tree.list(root)).find(
    ({ folder, name }) => folder && name === Path.TransferOwnerShipArea,
  )
  if (!owner || !area) return
  for (const item of await tree.list(area.id)) {
    if (item.name.endsWith(KEPT)) continue
    const since = seenSince.get(item.id) ?? Date.now()
    seenSince.set(item.id, since)
    if (Math.abs(Date.now() - since) >= UNDER_WAY_MS) await bringHome(context, item)
  }
}
