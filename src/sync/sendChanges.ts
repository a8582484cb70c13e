// Works off the changes that wait for the cloud, the oldest first.
import { logError, logInfo, messageOf } from '../core/log'
import {
  type AsideReason,
  type DueChange,
  hasMoved,
  isResultUpload,
  listWaitingChanges,
  putAside,
  readDueChange,
  removeEntries,
  tidyNotes,
} from '../repositories/queueLog'
import type { StorageManager } from '../storage/storageManager'
import { CannotSend, type Finish, hideDeleted, prepare } from './carryOut'
import { CloudError, NameRefused } from './drives/cloudStore'
import { AT_ONCE } from './drives/driveCall'
import { changePhone, type SyncContext } from './syncContext'
import { tellUser } from './tellUser'

/** A change that fails so often for a reason of its own no longer holds up the others. */
const TRIES = 3

const faults: Partial<Record<string, AsideReason>> = {
  refused: 'refused',
  taken: 'badName',
  gone: 'gone',
}

/** Undefined where the change itself is not at fault, and the others would fare no better. */
function findFault(error: unknown): AsideReason | undefined {
  if (error instanceof NameRefused) return 'badName'
  if (error instanceof CloudError) return faults[error.kind]
  return error instanceof SyntaxError ? 'unreadable' : undefined
}

/** How often each change has failed, by its time. */
export type Tries = Map<number, number>

/** One lies in the other, or they are the same. */
const areRelated = (left: string, right: string): boolean =>
  `${left}/`.startsWith(`${right}/`) || `${right}/`.startsWith(`${left}/`)

/** False when it stays in the queue. Rejects with what keeps the others from going up, too. */
async function setAside(
  context: SyncContext,
  change: DueChange,
  error: unknown,
  tries: Tries,
): Promise<boolean> {
  const isFinal = error instanceof CannotSend
  const reason = isFinal ? error.reason : findFault(error)
  if (!reason) throw error
  const count = (tries.get(change.ActionDate) ?? 0) + 1
  tries.set(change.ActionDate, count)
  logError(
    `Task failed or timed out: ${messageOf(error)}, For QueueLog:: ${JSON.stringify(change)}`,
  )
  if (!isFinal && count < TRIES) return false
  tries.delete(change.ActionDate)
  const keepAway = await hideDeleted(context, change)
  await changePhone(context, async storage => {
    await keepAway(storage)
    await putAside(change, reason, storage)
  })
  tellUser(change, reason)
  return true
}

/** The names under which a result lies, or lay before it was changed. */
const namesOf = ({ Path, NewFolderName }: DueChange): string[] => [
  Path,
  ...(NewFolderName ? [Path.slice(0, Path.lastIndexOf('/') + 1) + NewFolderName] : []),
]

/** The changes that follow without a gap and may go up together. */
async function takeNext(
  context: SyncContext,
  names: string[],
  held: readonly string[],
): Promise<DueChange[]> {
  const group: DueChange[] = []
  while (names.length > 0 && group.length < AT_ONCE) {
    const change = await readDueChange(names[0]!)
    // What a damaged entry was about is looked for.
    if (!change) context.isSettled = false
    const isHeld = change && held.some(path => areRelated(path, change.CloudPath))
    if (change && !isHeld) {
      const taken = group.flatMap(namesOf)
      const isAlone = !isResultUpload(change) || namesOf(change).some(name => taken.includes(name))
      if (isAlone && group.length > 0) break
      group.push(change)
      names.shift()
      if (isAlone) break
    } else {
      names.shift()
    }
  }
  return group
}

/** A change leaves the queue in the step in which the phone hears what became of it. */
async function finish(
  done: readonly (readonly [DueChange, Finish])[],
  storage: StorageManager,
): Promise<void> {
  for (const [change, settle] of done) {
    const { ActionDate } = change
    // What has moved in the meantime was looked for in the wrong place, and is sent again.
    if (await hasMoved(change)) continue
    await settle(storage)
    await removeEntries([ActionDate], storage)
    logInfo(`Queue Log Execution Status: true, For QueueLog:: ${ActionDate}`)
  }
}

/** Answers the paths of those that stay in the queue. */
async function send(
  context: SyncContext,
  group: readonly DueChange[],
  tries: Tries,
): Promise<string[]> {
  const sends: (() => Promise<Finish>)[] = []
  const failures: [DueChange, unknown][] = []
  const sent: DueChange[] = []
  // In turn: the first result of a job may have to make its folder.
  for (const change of group) {
    try {
      sends.push(await prepare(context, change))
      sent.push(change)
    } catch (error) {
      failures.push([change, error])
    }
  }
  const outcomes = await Promise.allSettled(sends.map(start => start()))
  const done: [DueChange, Finish][] = []
  for (const [index, outcome] of outcomes.entries()) {
    if (outcome.status === 'rejected') failures.push([sent[index]!, outcome.reason])
    else done.push([sent[index]!, outcome.value])
  }
  if (done.length > 0) await changePhone(context, storage => finish(done, storage))
  const held: string[] = []
  for (const [change, error] of failures) {
    if (!(await setAside(context, change, error, tries))) held.push(change.CloudPath)
  }
  return held
}

/**
 * Sends what waits, and what comes meanwhile. It rejects when nothing more can go up now. What still fails
 * by itself stays in the queue, and whatever has to do with it: then the answer is true.
 */
export async function sendChanges(context: SyncContext, tries: Tries): Promise<boolean> {
  const held: string[] = []
  const seen = new Set<string>()
  while (true) {
    const names = (await listWaitingChanges()).filter(name => !seen.has(name))
    if (names.length === 0) break
    for (const name of names) seen.add(name)
    while (names.length > 0) {
      context.confirm()
      const group = await takeNext(context, names, held)
      if (group.length > 0) held.push(...(await send(context, group, tries)))
    }
  }
  await tidyNotes()
  return held.length > 0
}
