// A member gets into the organisation's folder with the key that a colleague has sent him.
import { CloudStorageType, LogCategory } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logError, logInfo, toJson } from '../../core/log'
import type { UserInfo } from '../../core/records'
import { isManagerRole } from '../../core/roles'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { changeSettingsInTurn, markOf } from '../../repositories/projectSettings'
import { readUsers, writeUsers } from '../../storage/usersFile'
import { CloudError, type CloudFailure } from '../../sync/drives/cloudStore'
import { renewToken } from '../../sync/drives/driveManagers'
import { openCloudStore } from '../../sync/drives/openCloudStore'
import { keepUser, startSync } from '../../sync/organisation/session'
import {
  findOrganizationName,
  isSameEmail,
  joinUsers,
  readCommonUsers,
} from '../../sync/organisation/users'
import { bringProjects, findProjectsLeft } from '../signIn/bringProjects'
import { stampCreators } from '../signIn/stampCreators'
import { type KeyGrant, type KeyRefusal, readKeyFile } from './keyFile'

/** Why a key lets nobody in. */
export interface KeyProblem {
  text: string
  /** What takes more than a glance stays until it has been read. */
  title?: string
}

const MOST_BYTES = 1_000_000

const alert = (text: string): KeyProblem => ({ title: strings.ProjectList_screen.ALERTTITLE, text })

/** What only the user can say. */
export interface KeyQuestions {
  /** The six digits of an owner's key; `find` tells what they open. Undefined when he gives up. */
  askCode(find: (code: string) => KeyGrant | undefined): Promise<KeyGrant | undefined>
  /** Whether projects that he has made for another folder belong to this organisation. */
  areProjectsOf(organisation: string, projects: readonly string[]): Promise<boolean>
}

const describeRefusal = (refusal: KeyRefusal): KeyProblem =>
  refusal === 'notAKey'
    ? alert(strings.UserScreen.OLD_ORGANIZATION_KEY)
    : { text: strings.Toast.DECRYPTIONFAILED }

/** Only the list itself can say that somebody isn't in it. */
function describeFailure({ cloudStorageType }: UserInfo, error: unknown): KeyProblem {
  const { Toast, LoginScreen, MasterDataScreen, SyncComponent } = strings
  const isOneDrive = cloudStorageType === CloudStorageType.ONE_DRIVE
  const refused = { text: Toast.UNAUTHORIZEDMESSAGE }
  const problems: Partial<Record<CloudFailure, KeyProblem>> = {
    offline: { text: Toast.INTERNETCONNECTIONFAILED },
    clock: alert(SyncComponent.WRONGCLOCK),
    refused,
    // Not shown to this account.
    gone: refused,
    signedOut:
      isOneDrive && platform.device.system === 'web'
        ? alert(LoginScreen.KEYSONLYONPHONES)
        : { text: Toast.DECRYPTIONFAILED },
  }
  const known = error instanceof CloudError ? problems[error.kind] : undefined
  return known ?? { text: MasterDataScreen.SOMETHINGWENTWRONG }
}

/** The user as the organisation knows him. Undefined when it doesn't. */
async function findMember(user: UserInfo, cancelled: AbortSignal): Promise<UserInfo | undefined> {
  const { sharedfodlerurl: folder = '', Email } = user
  const member = await renewToken({ ...user, token: '' }, cancelled)
  const list = await readCommonUsers(openCloudStore(member, cancelled), folder)
  const isListed = list?.Users.some(({ email }) => isSameEmail(email, Email))
  logInfo(`documentPicker: user existence check completed | continueLogin: ${isListed === true}`)
  if (!list || !isListed) return undefined
  cancelled.throwIfAborted()
  await changeSettingsInTurn(async () => {
    // A damaged list of this phone has nothing to add.
    const mine = await readUsers().catch(() => [])
    await writeUsers(joinUsers(mine, list.Users))
  })
  return { ...member, organizationName: findOrganizationName(list, Email) || user.organizationName }
}

/**
 * Lets the user into the organisation's folder with a key that was made for him. Answers what keeps him
 * out: then he stays who he was.
 */
export async function loadKey(
  file: File,
  { askCode, areProjectsOf }: KeyQuestions,
  cancelled: AbortSignal,
): Promise<KeyProblem | 'loaded' | 'givenUp'> {
  // Somebody has picked a film.
  if (file.size > MOST_BYTES) return describeRefusal('notAKey')
  const { Email = '' } = CurrentUser
  const picked = { name: file.name, type: file.type, text: await file.text() }
  const reading = readKeyFile(picked, Email)
  const find = (code: string) => {
    const answer = readKeyFile(picked, Email, code)
    return typeof answer === 'string' ? undefined : answer
  }
  const key = reading === 'needsCode' ? ((await askCode(find)) ?? 'givenUp') : reading
  if (key === 'givenUp') return key
  if (typeof key === 'string') {
    logError(`documentPicker: the key is refused: ${key}`)
    return describeRefusal(key)
  }
  const user = { ...CurrentUser, ...key }
  const isOneDrive = user.cloudStorageType === CloudStorageType.ONE_DRIVE
  if (isOneDrive && !user.oneDriveRefreshToken) {
    const { REDEEMTITLEMESSAGE: title, REDEEMERRORMESSAGE: text } = strings.UserScreen
    return { title, text }
  }
  let member: UserInfo | undefined
  try {
    member = await findMember(user, cancelled)
  } catch (error) {
    if (cancelled.aborted) return 'givenUp'
    logError(`documentPicker: the folder does not open: ${toJson(error)}`, LogCategory.ACTION)
    return describeFailure(user, error)
  }
  if (!member) return { text: strings.Toast.USERDOESNOTEXiSTSINCLOUD }
  const organisation = markOf(member.sharedfodlerurl)
  // He may work for two of them. Others than managers make no projects there.
  const left = isManagerRole(member.role) ? await findProjectsLeft(organisation) : []
  const areTheirs = left.length > 0 && (await areProjectsOf(member.organizationName ?? '', left))
  // The sync would refuse the jobs that he has made without a key as those of somebody else.
  await stampCreators(Email)
  if (areTheirs) await bringProjects(left, organisation)
  await keepUser(member)
  await startSync()
  logInfo('documentPicker: organization key flow completed successfully')
  return 'loaded'
}
