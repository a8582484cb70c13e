import { LogCategory, Role } from '../../core/constants'
import { LiveValue } from '../../core/liveValue'
import { logError } from '../../core/log'
import type { UserInfo } from '../../core/records'
import { platform } from '../../platform/platform'

const projectTroubles = ['noRight', 'elsewhere', 'staysHere'] as const
type ProjectTrouble = (typeof projectTroubles)[number]

interface DriveTrouble {
  /**
   * - `clock`: the phone's date or time is wrong, and Google lets nobody in.
   * - `expiredKey`: the user's access key has ended, as `hasKeyEnded` decides.
   * - `signIn`: the drive opens only when he signs in again.
   * - `noRoom`: the service account cannot make files where the organisation's folder lies.
   * - `noRight`, `elsewhere`, `staysHere`: nobody else gets what he tests in a project. He has no right to
   *   send it, or the project is another organisation's, or this phone's alone.
   */
  kind: 'clock' | 'expiredKey' | 'signIn' | 'noRoom' | ProjectTrouble
  /** The key, the folder, the project or the last sync: the next one is another trouble. */
  of: string
}

/** What the user has yet to hear, and only he can mend. */
export const driveTrouble = new LiveValue<DriveTrouble | undefined>(undefined)

/** The drive opens only when its user signs in again. An owner does so from the account menu. */
export const isSignInLost = new LiveValue(false)

const entryOf = (kind: DriveTrouble['kind']): string => `@told.${kind}`

/** Each on a line of its own. */
const readTold = async (kind: DriveTrouble['kind']): Promise<string[]> =>
  ((await platform.keyValue.get(entryOf(kind))) ?? '').split('\n')

/** Once, however often it is found: unless the user has closed the notice before. */
function tell(trouble: DriveTrouble): void {
  readTold(trouble.kind).then(
    told => {
      if (!told.includes(trouble.of)) driveTrouble.set(trouble)
    },
    error => logError('Nobody knows whether the user was told', LogCategory.ACTION, error),
  )
}

/** The user has read it. */
export async function endDriveTrouble(): Promise<void> {
  const trouble = driveTrouble.read()
  driveTrouble.set(undefined)
  if (!trouble) return
  const told = await readTold(trouble.kind)
  await platform.keyValue.set(entryOf(trouble.kind), [...told, trouble.of].join('\n'))
}

/** Tomorrow it may be wrong again. */
export const tellOfWrongClock = (): void => tell({ kind: 'clock', of: new Date().toDateString() })

export const tellOfExpiredKey = ({ keyExpiryTime }: UserInfo): void =>
  tell({ kind: 'expiredKey', of: `${keyExpiryTime}` })

/** Or nobody would hear of him for days. Who has no folder yet misses nothing. */
export function loseSignIn({ lastSyncTime, sharedfodlerurl }: UserInfo): void {
  isSignInLost.set(true)
  if (sharedfodlerurl) tell({ kind: 'signIn', of: `${lastSyncTime}` })
}

export function regainSignIn(): void {
  isSignInLost.set(false)
  if (driveTrouble.read()?.kind === 'signIn') driveTrouble.set(undefined)
}

export const tellOfProject = (kind: ProjectTrouble, project: string): void =>
  tell({ kind, of: project })

/** The user has other rights now, or is another one: what does not go up then is news. */
export async function tellOfProjectsAnew(): Promise<void> {
  try {
    for (const kind of projectTroubles) await platform.keyValue.remove(entryOf(kind))
  } catch (error) {
    logError('What does not go up may not be told again', LogCategory.ACTION, error)
  }
}

let folderWithoutRoom = ''

/** Whether another place for the organisation's folder helps, which its owner alone can find. */
export const needsAnotherFolder = ({ role, sharedfodlerurl }: UserInfo): boolean =>
  role === Role.SUPER_USER && Boolean(sharedfodlerurl) && sharedfodlerurl === folderWithoutRoom

export function tellOfNoRoom(user: UserInfo): void {
  folderWithoutRoom = user.sharedfodlerurl ?? ''
  if (needsAnotherFolder(user)) tell({ kind: 'noRoom', of: folderWithoutRoom })
}
