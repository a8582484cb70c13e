import { CurrentUser } from '../core/current'
import { changeJobInTurn } from '../repositories/jobFiles'
import { changeSettingsInTurn } from '../repositories/projectSettings'
import type { DueChange } from '../repositories/queueLog'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import type { CloudTree } from './cloudTree'
import type { CloudStore } from './drives/cloudStore'
import type { Settings } from './joinSettings'
import type { SyncRecords } from './syncRecords'

/** What the signed-in member may do. What cannot be told just now rejects. */
export interface Rights {
  maySend(change: DueChange): Promise<boolean>
  mayMakeProjects(): boolean
  /** Keeps the member's role in a project for later questions. False when he is no member of it. */
  takeRole(project: string, settings: Settings): Promise<boolean>
  /** The roles in all projects have been taken. */
  endRoles(): void
  mayReceiveResults(project: string): Promise<boolean>
  /** Those that he has tested himself. */
  maySendResults(project: string): Promise<boolean>
}

/** The owner's own way into his drive, beside that of the account in whose name all phones write. */
export interface OwnersWay {
  store: CloudStore
  /** The e-mail address of that account. */
  team: string
}

/** An organisation's folder, and what this phone knows of it. */
export interface SyncContext {
  /** The shared folder. */
  root: string
  /** Marks the organisation in what the phone keeps. */
  organisation: string
  tree: CloudTree
  records: SyncRecords
  rights: Rights
  /** Only on the phone of the drive's owner. */
  owner?: OwnersWay
  /** Throws when the cycle is to end: its user has signed out, or it was cancelled. */
  confirm(): void
  /** False while something in the cloud has yet to reach the phone. */
  isSettled: boolean
  /** Nothing more can be given to the owner as things are. */
  isHandedOver?: boolean
}

/** The cycle ends where it is; nothing is wrong. */
export class SyncEnded extends Error {}

/** Something has to happen elsewhere first. */
export class MustWait extends Error {}

/** Ends with the session of the user who is signed in now. */
export function followSession(signal?: AbortSignal): () => void {
  const { Email, sharedfodlerurl } = CurrentUser
  return () => {
    const isSame = CurrentUser.Email === Email && CurrentUser.sharedfodlerurl === sharedfodlerurl
    if (signal?.aborted || !isSame || CurrentUser.isLocal !== false) throw new SyncEnded()
  }
}

/** Changes the phone in one step. Tests are saved and settings changed before it or after. */
export const changePhone = <T>(
  { confirm }: SyncContext,
  change: (storage: StorageManager) => Promise<T>,
): Promise<T> =>
  changeJobInTurn(() =>
    changeSettingsInTurn(() =>
      inOneStep(async storage => {
        const result = await change(storage)
        confirm()
        return result
      }),
    ),
  )
