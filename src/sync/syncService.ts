// The sync as the app runs it: one cycle at a time, for the signed-in user.
import { isCloudMember } from '../core/cloudUser'
import { LogoutType } from '../core/constants'
import { CurrentUser, setCurrentUser } from '../core/current'
import { LiveValue } from '../core/liveValue'
import { logError, logInfo, toJson } from '../core/log'
import { organisationMark } from '../repositories/projectSettings'
import { tryAgain } from '../repositories/queueLog'
import { TriggerManager } from '../repositories/syncState'
import { CloudTree } from './cloudTree'
import { NoLongerMember, runCycle } from './cycle'
import { CloudFileManager } from './drives/cloudFileManager'
import { CloudError, type CloudFailure, type CloudStore } from './drives/cloudStore'
import { isSignInLost } from './drives/driveTrouble'
import { openCloudStore } from './drives/openCloudStore'
import { memberRights } from './memberRights'
import { completeRegistration } from './organisation/registration'
import { endSession, signIns } from './organisation/session'
import { isHousekeeping } from './ownership/housekeeping'
import { openOwnersWay, withOwner } from './ownership/ownersStore'
import type { Tries } from './sendChanges'
import { followSession, MustWait, type SyncContext, SyncEnded } from './syncContext'
import { SyncRecords } from './syncRecords'

/**
 * How a cycle ended: `done`, or why it could not go on. `waiting`: for another phone, for the user who is
 * editing a name, or for a change that is tried again. `off`: nobody is signed in to an organisation.
 */
export type SyncOutcome = 'done' | 'waiting' | 'off' | CloudFailure

/** Of the last cycle. */
export const lastOutcome = new LiveValue<SyncOutcome | undefined>(undefined)

/** Without any answer for so long the cycle is given up; the next one begins anew. */
const SILENCE_MS = 180_000

interface Session {
  context: SyncContext
  tries: Tries
  /** Whose it is, and with which rights. */
  key: string
  hasResults: boolean
}

let session: Session | undefined

/** What is known of the folder stays from cycle to cycle, as long as nothing about the user changes. */
async function openSession(store: CloudStore, confirm: () => void): Promise<Session> {
  const { cloudStorageType, Email, keyExpiryTime, role, sharedfodlerurl = '' } = CurrentUser
  const rights = [cloudStorageType, keyExpiryTime, role, sharedfodlerurl]
  const key = JSON.stringify([signIns, Email, ...rights])
  const hasResults = TriggerManager.TestResultDownload
  if (session?.key === key) {
    session.context.tree.store = store
    session.context.confirm = confirm
    if (hasResults !== session.hasResults) session.context.isSettled = false
    session.hasResults = hasResults
    return session
  }
  // The next user to sign in begins with it.
  if (session) isHousekeeping.set(true)
  const organisation = organisationMark()!
  session = {
    key,
    hasResults,
    tries: new Map(),
    context: {
      root: sharedfodlerurl,
      organisation,
      tree: new CloudTree(store),
      records: new SyncRecords(organisation),
      rights: memberRights,
      confirm,
      isSettled: false,
    },
  }
  // What was refused to another user, or under another role, may be welcome now.
  await tryAgain()
  return session
}

/** Has each answer pass a check before anybody works with it. */
function watchStore(store: CloudStore, check: () => void): CloudStore {
  const watch =
    <A extends unknown[], R>(verb: (...args: A) => Promise<R>) =>
    async (...args: A): Promise<R> => {
      const answer = await verb(...args)
      check()
      return answer
    }
  return {
    list: watch(store.list),
    item: watch(store.item),
    read: watch(store.read),
    write: watch(store.write),
    makeFolder: watch(store.makeFolder),
    rename: watch(store.rename),
    move: watch(store.move),
    copy: watch(store.copy),
    remove: watch(store.remove),
    changes: watch(store.changes),
  }
}

async function meet(): Promise<SyncOutcome> {
  const cancel = new AbortController()
  const confirm = followSession(cancel.signal)
  let silence = setTimeout(() => cancel.abort(), SILENCE_MS)
  const check = () => {
    clearTimeout(silence)
    silence = setTimeout(() => cancel.abort(), SILENCE_MS)
    confirm()
  }
  try {
    await new CloudFileManager(CurrentUser, cancel.signal).validateUserLogin()
    const store = watchStore(openCloudStore(CurrentUser, cancel.signal), check)
    const way = await openOwnersWay(cancel.signal)
    const owner = way && { ...way, store: watchStore(way.store, check) }
    const { context, tries } = await openSession(
      owner ? withOwner(store, owner.store) : store,
      confirm,
    )
    context.owner = owner
    const isDone = await runCycle(context, tries)
    if (!isDone) return 'waiting'
    setCurrentUser({ ...CurrentUser, lastSyncTime: Date.now() })
    return 'done'
  } finally {
    clearTimeout(silence)
    // What still runs is of no use to anybody.
    cancel.abort()
  }
}

async function signOut(): Promise<SyncOutcome> {
  logInfo('Current User Does Not Exists in Local Users:: false')
  await endSession()
  TriggerManager.callLogout(LogoutType.USERLOGOUT)
  return 'off'
}

async function explain(error: unknown): Promise<SyncOutcome> {
  if (error instanceof NoLongerMember) return signOut()
  if (error instanceof SyncEnded || !isCloudMember()) return 'off'
  logError(`(Skipping Sync Cycle):: ${toJson(error)}`)
  if (error instanceof CloudError) return error.kind
  return error instanceof MustWait ? 'waiting' : 'broken'
}

async function runOnce(): Promise<SyncOutcome> {
  if (!isCloudMember()) return 'off'
  if (!(await new TriggerManager().fetchNetworkStatus())) return 'offline'
  void completeRegistration()
  const outcome = await meet().catch(explain)
  // The token may have ended in the middle of a long cycle. The next one begins with a new token.
  const isSpent = outcome === 'signedOut' && !isSignInLost.read()
  return isSpent ? meet().catch(explain) : outcome
}

let running: Promise<SyncOutcome> | undefined
let isWantedAgain = false

async function run(): Promise<SyncOutcome> {
  TriggerManager.isActive = true
  let outcome: SyncOutcome
  do {
    isWantedAgain = false
    outcome = await runOnce()
  } while (isWantedAgain && outcome === 'done')
  lastOutcome.set(outcome)
  TriggerManager.isActive = false
  running = undefined
  return outcome
}

/** Answers how it went. A call while a cycle runs waits for that one, which takes new changes along. */
export function syncNow(): Promise<SyncOutcome> {
  if (running) isWantedAgain = true
  running ??= run()
  return running
}

/** The same, though nothing has changed there: it brings back what the phone has lost. */
export function syncAnew(): Promise<SyncOutcome> {
  if (session) session.context.isSettled = false
  return syncNow()
}
