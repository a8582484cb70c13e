import { hasKeyEnded } from '../../core/cloudUser'
import { ActionFileType } from '../../core/constants'
import { CurrentUser, setCurrentUser } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import { pause } from '../../core/pause'
import type { UserInfo } from '../../core/records'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { checksumOf, convertJobToProfile, type Envelope } from '../../storage/envelopes'
import { restoreSanitizedFileName } from '../../storage/fileNames'
import { FileType, Path } from '../../storage/paths'
import { CloudError, type CloudItem, type CloudStore } from './cloudStore'
import { type DriveManager, managerOf, renewToken } from './driveManagers'
import { loseSignIn, regainSignIn, tellOfExpiredKey, tellOfWrongClock } from './driveTrouble'
import { openCloudStore } from './openCloudStore'

const isSameAccount = (one: UserInfo, other: UserInfo): boolean =>
  (['Email', 'cloudStorageType', 'sharedfodlerurl', 'isLocal'] as const).every(
    field => one[field] === other[field],
  )

/** Without the folder he can load a new key. A phone whose clock was wrong finds it at the next start. */
function endAccess(user: UserInfo): void {
  if (!isSameAccount(CurrentUser, user)) return
  setCurrentUser({ ...CurrentUser, sharedfodlerurl: '' }, { isKept: false })
  tellOfExpiredKey(user)
}

/**
 * The organisation's drive in the app's own words: whether the user still gets in, and which results lie
 * there, to be counted. What is synchronised goes through `CloudStore`.
 */
export class CloudFileManager {
  private readonly driveManager: DriveManager

  constructor(
    private user: UserInfo = CurrentUser,
    private readonly signal?: AbortSignal,
  ) {
    this.driveManager = managerOf(user)
  }

  private get store(): CloudStore {
    return openCloudStore(this.user, this.signal)
  }

  async checkInternetWithRetry(attempts = 3, pauseMs = 500): Promise<boolean> {
    for (let attempt = 1; attempt <= attempts; attempt++) {
      if (await platform.network.isOnline()) return true
      if (attempt === attempts) break
      logInfo(`Attempt ${attempt}: No internet connectivity. Retrying in ${pauseMs}ms...`)
      await pause(pauseMs)
    }
    return false
  }

  /**
   * Sees to it that the user's token opens his drive for some time, and keeps a new one in his record. No
   * page ever opens for that: where only the user can help, it rejects.
   */
  async validateUserLogin(): Promise<true> {
    const { user } = this
    if (user.isLocal !== false) {
      throw new CloudError('signedOut', 'ERROR: SKIPPING VALIDATION => USER NOT LOGGED IN')
    }
    if (hasKeyEnded(user)) {
      endAccess(user)
      throw new CloudError('signedOut', 'Organization key expired')
    }
    if (!(await this.checkInternetWithRetry())) {
      throw new CloudError('offline', 'No Internet Connectivity')
    }
    this.user = await renewToken(user, this.signal).catch(error => {
      if (error instanceof CloudError && error.kind === 'clock') tellOfWrongClock()
      if (error instanceof CloudError && error.kind === 'signedOut') loseSignIn(user)
      throw error
    })
    regainSignIn()
    const { token, oneDriveRefreshToken } = this.user
    // He may have signed out meanwhile.
    if (this.user !== user && isSameAccount(CurrentUser, user)) {
      setCurrentUser({ ...CurrentUser, token, oneDriveRefreshToken })
    }
    return true
  }
  private async search(
    parent: string,
    name: string,
    includeDeleted: boolean,
    folder?: boolean,
  ): Promise<CloudItem[]> {
    const { ignoresCase, isDeleted } = this.driveManager
    const wanted = name.toLowerCase()
    const items = await this.store.list(parent, { folder, ...(!ignoresCase && name && { name }) })
    return items
      .filter(item => name === '' || item.name.toLowerCase() === wanted)
      .filter(item => includeDeleted || !isDeleted(item.name))
  }

  async getFolderList(parent: string, name = '', includeDeleted = false) {
    return { files: await this.search(parent, name, includeDeleted, true) }
  }
  async getFileFolderList(parent: string, name = '', includeDeleted = false) {
    return { files: await this.search(parent, name, includeDeleted) }
  }
  /** Results under the names that they were given, not those of their files. */
  async getFileList(parent: string, name = '', includeDeleted = false): Promise<CloudItem[]> {
    const files = await this.search(parent, name, includeDeleted, false)
    return files.map(file => ({ ...file, name: restoreSanitizedFileName(file.name) }))
  }

  /** The file in the words of the app. A result whose checksum is wrong rejects. */
  async readFileContents(id: string): Promise<Envelope> {
    const text = await this.store.read(id)
    const file: Envelope = JSON.parse(text)
    if (file.Type === FileType.Profile) return convertJobToProfile(text, ActionFileType.JOBSETTING)
    // An inspection without a test holds no result.
    if (file.Type !== FileType.TestResult || !file.Data) return file
    if (checksumOf(file.Data) !== file.Checksum) {
      throw new Error(strings.Alert.SOMETHINGWENTWRONGTESTRESULTFILEISCORRUPTED)
    }
    return convertJobToProfile(text, ActionFileType.TESTRESULT)
  }

  /** The names of a job's results. */
  async getTestResultsByProjectAndProfile(project: string, job: string): Promise<string[]> {
    const steps = [
      [Path.ProjectBasePath, 'PROJECT FOLDER NOT FOUND.'],
      [project, 'Error:: Cloud ProjectFolder Not Found'],
      [job, 'Error:: Cloud ProfileFolder Not Found'],
    ] as const
    let folder = this.user.sharedfodlerurl ?? ''
    for (const [name, problem] of steps) {
      const [found] = (await this.getFolderList(folder, name)).files
      if (!found) {
        logError(problem)
        throw new Error(problem)
      }
      folder = found.id
    }
    const [results] = (await this.getFolderList(folder)).files
    return results ? (await this.getFileList(results.id)).map(({ name }) => name) : []
  }
}
