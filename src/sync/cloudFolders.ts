// Projects and jobs as they lie in the cloud. Names change on several phones at once; a folder is known
// by the identity in its settings.
import { Name } from '../core/names'
import { inGroups } from '../repositories/inGroups'
import type { Envelope } from '../storage/envelopes'
import { Path } from '../storage/paths'
import { isPathSegment } from '../storage/segments'
import type { CloudItem } from './drives/cloudStore'
import type { Settings } from './joinSettings'
import {
  JOB,
  joinIdentity,
  type Level,
  type PhoneFolder,
  PROJECT,
  parseSettings,
} from './phoneFolders'
import { confirmQuiet } from './quiet'
import { MustWait, type SyncContext } from './syncContext'

/** Where projects or jobs lie: the latter in a project. */
export interface CloudParent {
  id: string
  /** Of the project. */
  identity: string
}

export interface CloudFolder {
  item: CloudItem
  /** The file; missing where somebody is just making the folder, or was cut off. */
  settings?: CloudItem
  /** Missing also where the settings cannot be read. */
  identity?: string
}

/** No phone could store what has another name. */
export const isLive = ({ name }: CloudItem): boolean =>
  !name.startsWith(Name.DeletePrefix) && !name.startsWith('.') && isPathSegment(name)

/** The settings that were read in this run, by the ids of their files. */
const texts = new WeakMap<SyncContext, Map<string, { tag: string; text: string }>>()

/** Undefined where there are none, or broken ones. */
export async function readCloudSettings(
  context: SyncContext,
  { settings }: CloudFolder,
): Promise<Envelope<Settings> | undefined> {
  if (!settings) return undefined
  const known = texts.get(context) ?? new Map<string, { tag: string; text: string }>()
  texts.set(context, known)
  const { id, tag } = settings
  let text = known.get(id)?.tag === tag ? known.get(id)?.text : undefined
  if (text === undefined) {
    text = await context.tree.read(id)
    known.set(id, { tag, text })
  }
  return parseSettings(text)
}

async function identify(
  context: SyncContext,
  level: Level,
  folder: CloudFolder,
  parent: CloudParent,
): Promise<string | undefined> {
  const known = await context.records.identityOf(folder.item.id)
  const record = known && (await context.records.folderOf(known))
  if (record && record.tag === folder.settings?.tag) return known
  const settings = await readCloudSettings(context, folder)
  // Broken ones are replaced by a phone that knows them.
  if (!settings) return known
  const own = settings.Data[level.identity]
  if (typeof own !== 'string' || !own) return undefined
  return parent.identity ? joinIdentity(parent.identity, own) : own
}

export async function describeFolder(
  context: SyncContext,
  level: Level,
  item: CloudItem,
  parent: CloudParent,
): Promise<CloudFolder> {
  const inside = await context.tree.list(item.id)
  const settings = inside.find(({ folder, name }) => !folder && name === level.file)
  const folder = { item, settings }
  return { ...folder, identity: settings && (await identify(context, level, folder, parent)) }
}

/** `isFresh`: for a caller that is about to make or delete something. */
export async function listCloudFolders(
  context: SyncContext,
  level: Level,
  parent: CloudParent,
  isFresh = false,
): Promise<CloudFolder[]> {
  const items = await (isFresh ? context.tree.listAfresh(parent.id) : context.tree.list(parent.id))
  const folders = items.filter(item => item.folder && isLive(item))
  return Promise.all(folders.map(item => describeFolder(context, level, item, parent)))
}

/** The folder of all projects. Without it nothing is sent, fetched or deleted. */
export async function findProjects({ root, tree }: SyncContext): Promise<CloudParent> {
  const isProjects = ({ folder, name }: CloudItem) => folder && name === Path.ProjectBasePath
  const projects =
    (await tree.list(root)).find(isProjects) ?? (await tree.listAfresh(root)).find(isProjects)
  if (!projects) throw new MustWait(`The shared folder has no "${Path.ProjectBasePath}"`)
  return { id: projects.id, identity: '' }
}

/** Where the jobs of a project lie. */
export const jobsOf = ({ item, identity = '' }: CloudFolder): CloudParent => ({
  id: item.id,
  identity,
})

/** Where a project or job lies, whatever it is called there. */
export async function findCloudFolder(
  context: SyncContext,
  level: Level,
  parent: CloudParent,
  identity: string,
): Promise<CloudFolder | undefined> {
  const { arrived } = await context.records.organisationNow()
  const items = await context.tree.list(parent.id)
  const known = items.find(({ id }) => id === arrived[identity])
  if (known && isLive(known)) {
    const folder = await describeFolder(context, level, known, parent)
    if (folder.identity === identity) return folder
  }
  const folders = await listCloudFolders(context, level, parent)
  const found = folders.find(folder => folder.identity === identity)
  if (found || known || !arrived[identity]) return found
  // A listing may lack what is there.
  const item = await context.tree.find(arrived[identity], parent.id)
  const folder = item && isLive(item) && (await describeFolder(context, level, item, parent))
  return folder && folder.identity === identity ? folder : undefined
}

/** Two phones may each have made one at the same time. */
export async function findResultFolders({ tree }: SyncContext, job: CloudFolder) {
  const items = await tree.list(job.item.id)
  return items.filter(({ folder, name }) => folder && name === Path.TestResultsPath)
}

/** The files of a job's results, by name. */
export async function listCloudResults(
  context: SyncContext,
  job: CloudFolder,
  isFresh = false,
): Promise<Map<string, CloudItem>> {
  const { tree } = context
  const results = new Map<string, CloudItem>()
  for (const { id } of await findResultFolders(context, job)) {
    for (const item of await (isFresh ? tree.listAfresh(id) : tree.list(id))) {
      if (!item.folder && isLive(item) && !results.has(item.name)) results.set(item.name, item)
    }
  }
  return results
}

/** The same of a job that the phone has, by name; undefined where the cloud has no such job. */
export async function findCloudResults(
  context: SyncContext,
  project: PhoneFolder,
  job: PhoneFolder,
): Promise<ReadonlyMap<string, CloudItem> | undefined> {
  const top = await findCloudFolder(context, PROJECT, await findProjects(context), project.identity)
  const folder = top && (await findCloudFolder(context, JOB, jobsOf(top), job.identity))
  return folder && listCloudResults(context, folder)
}

/** How many projects are looked at together. */
const PROJECTS_AT_ONCE = 6

/** Lists all that has not been listed yet, as much at a time as a drive allows. */
export async function lookAround(context: SyncContext): Promise<void> {
  const projects = await listCloudFolders(context, PROJECT, await findProjects(context))
  await inGroups(projects, PROJECTS_AT_ONCE, async project => {
    // At first this takes a while, and nobody's result waits for it.
    await confirmQuiet()
    const jobs = await listCloudFolders(context, JOB, jobsOf(project))
    await Promise.all(jobs.map(job => listCloudResults(context, job)))
  })
}
