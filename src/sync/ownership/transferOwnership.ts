// The phones write to Google Drive in the name of a common account, to which all new things belong. The
// owner's phone gives them to the owner, one at a time: whatever is cut off is found again as it lies.
// - A file gets a copy beside it. Once all can see that, the file goes, unless somebody has changed it.
// - A folder gets an empty twin with the same settings. All phones know how to make one folder of two.
import { logError, logInfo, toJson } from '../../core/log'
import { Name } from '../../core/names'
import { Path } from '../../storage/paths'
import { findProjects, isLive } from '../cloudFolders'
import { CloudError, type CloudItem } from '../drives/cloudStore'
import { ChangesWait, confirmQuiet } from '../quiet'
import type { OwnersWay, SyncContext } from '../syncContext'
import { findOwner } from './findOwner'
import { isHousekeeping } from './housekeeping'

/** So many things in one cycle, which then looks for news. */
const AT_ONCE = 50
/** What has such a name may be in the making on another phone. */
const HALF_MADE_MS = 600_000

/** The rest follows in the next cycle. */
class Enough extends Error {}

interface Run {
  context: SyncContext
  owner: OwnersWay
  email: string
  left: number
}

/** Before each thing: the phone's own changes come first. */
async function takeTurn(run: Run): Promise<void> {
  run.context.confirm()
  if (!isHousekeeping.read() || run.left === 0) throw new Enough()
  await confirmQuiet()
  run.left--
}

/** Others may rename or delete it at this very moment. */
async function unlessGone(work: () => Promise<void>): Promise<void> {
  try {
    await work()
  } catch (error) {
    const isOver = error instanceof CloudError && ['gone', 'refused'].includes(error.kind)
    if (!isOver) throw error
    logError(`Ownership stays as it is:: ${toJson(error)}`)
  }
}

const hiddenSince = new Map<string, number>()

/** Deletes what has the name of something deleted. */
async function clear(run: Run, parent: string): Promise<void> {
  const { tree } = run.context
  for (const item of await tree.list(parent)) {
    if (!item.name.startsWith(Name.DeletePrefix)) continue
    const since = hiddenSince.get(item.id) ?? Date.now()
    hiddenSince.set(item.id, since)
    if (item.owner !== run.email && Math.abs(Date.now() - since) < HALF_MADE_MS) {
      run.context.isHandedOver = false
      continue
    }
    await takeTurn(run)
    await unlessGone(() => tree.remove(item))
  }
}

/** The copy takes the place of the file, if it still is one. */
async function replace(run: Run, file: CloudItem, copy: CloudItem): Promise<void> {
  const { tree } = run.context
  const { name, parent, tag } = await tree.store.item(copy.id)
  if (name !== file.name || parent !== file.parent) return
  if (tag !== file.tag) return tree.remove(copy)
  const hidden = await tree.rename(file, Name.DeletePrefix + name)
  if (hidden.tag === tag) return tree.remove(hidden)
  // Somebody has changed it in the meantime.
  await tree.rename(hidden, name)
  await tree.remove(copy)
}

const isFileOf = (email: string) => (item: CloudItem) =>
  !item.folder && item.owner === email && !item.name.startsWith(Name.DeletePrefix)

async function takeOverFiles(run: Run, parent: string, files: readonly CloudItem[]): Promise<void> {
  const { context, owner, email } = run
  if (files.length === 0) return
  context.isHandedOver = false
  // As all phones see it: a new copy may be missing for a while.
  const listed = await context.tree.store.list(parent)
  const copies = new Map(listed.filter(isFileOf(email)).map(item => [item.name, item]))
  const now = new Map(listed.map(item => [item.id, item]))
  for (const { id } of files) {
    const file = now.get(id)
    if (!file) continue
    await takeTurn(run)
    const copy = copies.get(file.name)
    await unlessGone(async () => {
      if (copy) await replace(run, file, copy)
      else context.tree.keep(await owner.store.copy(id, parent), parent)
    })
  }
}

/** At the very last moment. If others have moved it into the twin by now, there is more than its settings. */
async function isThrownAway(
  run: Run,
  folder: CloudItem,
  twin: CloudItem,
  settings?: CloudItem,
): Promise<boolean> {
  const { store } = run.context.tree
  const isThere = await store.item(folder.id).then(isLive, error => {
    if (error instanceof CloudError && error.kind === 'gone') return false
    throw error
  })
  return !isThere && (await store.list(twin.id)).every(({ name }) => name === settings?.name)
}

async function makeTwin(run: Run, folder: CloudItem, settings?: CloudItem): Promise<void> {
  const { context, owner } = run
  const parent = folder.parent!
  await takeTurn(run)
  // Out of sight of all phones until it is whole. If it never is, the next run deletes it.
  const hidden = await owner.store.makeFolder(parent, Name.DeletePrefix + folder.id)
  if (settings) await owner.store.copy(settings.id, hidden.id)
  const now = await context.tree.store.item(folder.id)
  if (now.parent !== parent || now.name !== folder.name) return
  // The two have yet to become one.
  context.isSettled = false
  const twin = context.tree.keep(await owner.store.rename(hidden.id, folder.name), parent)
  if (await isThrownAway(run, folder, twin, settings)) await context.tree.remove(twin)
  logInfo(`Root folder Rename Complete in ownership transfer:: ${toJson(folder)}`)
}

/** What has to be in a folder of projects, and in one of jobs. */
const settingsFiles = [Name.Projectsettings, Name.Jobsettings]

/** `depth`: 0 for the folder of all projects. */
async function takeOver(run: Run, parent: string, depth = 0): Promise<void> {
  const { context, email, owner } = run
  const { tree } = context
  await clear(run, parent)
  const items = (await tree.list(parent)).filter(item => !item.name.startsWith(Name.DeletePrefix))
  const files = items.filter(item => !item.folder && item.owner === owner.team)
  if (depth > 0) await takeOverFiles(run, parent, files)
  for (const folder of items.filter(item => item.folder && isLive(item))) {
    if (folder.owner === email) {
      await takeOver(run, folder.id, depth + 1)
      continue
    }
    // Of others' things, nobody could remove what is left.
    if (folder.owner !== owner.team) continue
    context.isHandedOver = false
    if (items.some(other => other.owner === email && other.name === folder.name)) continue
    const inside = await tree.list(folder.id)
    const settings = inside.find(({ name }) => name === settingsFiles[depth])
    const isWhole = settings || (depth === 2 && folder.name === Path.TestResultsPath)
    if (isWhole) await unlessGone(() => makeTwin(run, folder, settings))
  }
}

/** Goes on until all belongs to the owner, or something else has to be done first. */
export async function transferOwnership(context: SyncContext): Promise<void> {
  const { owner, root, tree } = context
  if (!owner || context.isHandedOver || !isHousekeeping.read()) return
  try {
    const email = await findOwner(context)
    if (!email) return
    const run = { context, owner, email, left: AT_ONCE }
    context.isHandedOver = true
    const users = (await tree.list(root)).filter(
      item => item.name === Name.UsersFileName && item.owner === owner.team,
    )
    await takeOverFiles(run, root, users)
    await takeOver(run, (await findProjects(context)).id)
    if (context.isHandedOver) logInfo('All Projects Ownership Transferred Successfully')
  } catch (error) {
    context.isHandedOver = false
    if (error instanceof Enough || error instanceof ChangesWait) return
    // The sync itself is done.
    if (!(error instanceof CloudError)) throw error
    logError(`Ownership is not transferred:: ${toJson(error)}`)
  }
}
