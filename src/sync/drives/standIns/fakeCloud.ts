import { buildSettings } from '../../../core/buildSettings'
import { encryptRefreshToken, encryptWithPassphrase } from '../../../core/ciphers'
import { CloudStorageType, Role } from '../../../core/constants'
import { Name } from '../../../core/names'
import type { UserInfo } from '../../../core/records'
import { json, Refused } from './answers'
import { FakeGoogleDrive } from './fakeGoogleDrive'
import { DOWNLOADS, FakeOneDrive, refuse as refuseOneDrive } from './fakeOneDrive'
import { FakeSignIn } from './fakeSignIn'
import { type FakeItem, FakeTree } from './fakeTree'
import { refuse as refuseGoogle } from './googleQueries'

/**
 * - `offline`: the server never hears of the request.
 * - `lost`: it does what it was asked for, but its answer never comes.
 * - `cut`: nor does the end of its answer.
 * - `silent`: it neither answers nor ends the connection.
 * - `failing`: an error of its own.
 * - `busy`: too many requests. A number: come again after so many seconds.
 */
export type Trouble = 'offline' | 'lost' | 'cut' | 'silent' | 'failing' | 'busy' | number

const originOf = (address: string): string => new URL(address).origin

/**
 * Google Drive and OneDrive with their servers for signing in, in one: both show the same files. What the
 * real ones refuse is refused, browser rules included. `serve` is all that an app sees of it.
 */
export class FakeCloud {
  readonly owner = 'owner@marvex.example'
  /** Who signs in on the providers' pages. */
  visitor = this.owner
  /** All members' phones write in its name to Google Drive. */
  readonly serviceAccount = 'team@service.example'
  /** The clock of the servers. */
  now = (): number => Date.now()
  /** "GET /drive/v3/files" and so on, of all requests so far. */
  readonly requests: string[] = []
  /** What goes wrong with a request. */
  disturb: (request: Request) => Trouble | undefined = () => undefined
  /** New service accounts have no room of their own: in My Drive they can only change what is there. */
  serviceAccountsHaveQuota = true

  readonly tree = new FakeTree()
  readonly google = new FakeGoogleDrive(this.tree)
  readonly oneDrive = new FakeOneDrive(this.tree)
  readonly signIn = new FakeSignIn(() => this.now())
  /** The organisation's folder, with "Projects" in it. */
  readonly folder: FakeItem

  constructor({ isInSharedDrive = false } = {}) {
    const top = isInSharedDrive ? this.addSharedDrive() : this.google.driveOf(this.owner)
    this.folder = this.addFolder(top, Name.ProjectFolderName)
    this.addFolder(this.folder, 'Projects')
    const role = isInSharedDrive ? 'fileOrganizer' : 'writer'
    const shared = isInSharedDrive ? top : this.folder
    shared.roles.set(this.serviceAccount, role)
  }

  addFolder(parent: FakeItem, name: string): FakeItem {
    return this.tree.add({ name, folder: true, parent: parent.id, owner: this.owner, hiddenFor: 0 })
  }

  addSharedDrive(): FakeItem {
    const roles: FakeItem['roles'] = new Map([[this.owner, 'organizer']])
    return this.tree.add({ name: 'Team', folder: true, owner: '', roles, hiddenFor: 0 })
  }

  /** The record of a signed-in member of the organisation, with a token for an hour. */
  member(cloudStorageType: CloudStorageType, email = 'member@marvex.example'): UserInfo {
    const isGoogle = cloudStorageType === CloudStorageType.GOOGLE_DRIVE
    return {
      isLocal: false,
      isSuperUser: false,
      role: Role.VIEWER,
      Email: email,
      cloudStorageType,
      sharedfodlerurl: this.folder.id,
      token: this.signIn.newToken(isGoogle ? this.serviceAccount : this.owner),
      ...(isGoogle ? this.serviceKey() : this.ownersDrive()),
    }
  }

  private serviceKey(): UserInfo {
    const key = this.signIn.newServiceAccount(this.serviceAccount)
    return {
      serviceAccountEmail: this.serviceAccount,
      serviceAccountPrivateKey: encryptWithPassphrase(key, buildSettings.sharedFolderKey),
    }
  }

  private ownersDrive(): UserInfo {
    return {
      driveId: this.google.driveOf(this.owner).id,
      oneDriveRefreshToken: encryptRefreshToken(this.signIn.newRefreshToken(this.owner)),
    }
  }

  /** The text of each file in the organisation's folder, by its path. */
  texts(): Record<string, string> {
    return this.tree.textsIn(this.folder)
  }

  /** These befall the next requests, one each. */
  disturbNext(...troubles: (Trouble | undefined)[]): void {
    this.disturb = () => troubles.shift()
  }

  /** Tokens for changes are too old from now on. */
  forgetChanges(): void {
    this.google.firstChange = this.tree.changed.length + 1
    this.oneDrive.firstChange = this.google.firstChange
    this.tree.changed.push(this.folder.id)
  }

  readonly serve = async (request: Request): Promise<Response> => {
    this.requests.push(`${request.method} ${new URL(request.url).pathname}`)
    checkHeaders(request)
    const trouble = this.disturb(request)
    const isGraph = originOf(request.url) === originOf(buildSettings.cloud.microsoftGraph)
    switch (trouble) {
      case undefined:
        return this.answer(request)
      case 'offline':
        throw new TypeError('Failed to fetch')
      case 'lost':
        await this.answer(request)
        throw new TypeError('Failed to fetch')
      case 'cut':
        return cut(await this.answer(request))
      case 'silent':
        return new Promise(() => {})
      case 'failing':
        return json({}, 500)
      case 'busy':
        if (isGraph) return refuseOneDrive(429, 'activityLimitReached').answer
        return refuseGoogle(403, 'userRateLimitExceeded').answer
      default: {
        const headers = { 'Retry-After': `${trouble}` }
        return refuseOneDrive(429, 'activityLimitReached', headers).answer
      }
    }
  }

  /** The service with which organisations register: it gives each the same service account. */
  private async register(request: Request): Promise<Response> {
    const { organizationEmail } = await request.json()
    const { serviceAccount: serviceAccountEmail } = this
    if (request.url.endsWith('/getOrganizationdataByEmailId')) {
      return json([{ organizationEmail, serviceAccountEmail }])
    }
    const key = this.signIn.newServiceAccount(serviceAccountEmail)
    return json({ data: { serviceAccountEmail, privateKey: key.replaceAll('\n', '\\n') } })
  }

  private async answer(request: Request): Promise<Response> {
    const { cloud, organizationService } = buildSettings
    const [, token = ''] = /^Bearer (.+)$/.exec(request.headers.get('Authorization') ?? '') ?? []
    const email = this.signIn.emailOf(token)
    if (organizationService && request.url.startsWith(organizationService)) {
      return this.register(request)
    }
    try {
      switch (originOf(request.url)) {
        case originOf(cloud.googleTokens):
          return await this.signIn.answerGoogle(request)
        case originOf(cloud.microsoftSignIn):
          return await this.signIn.answerMicrosoft(request)
        case DOWNLOADS:
          return this.oneDrive.download(request)
        case originOf(cloud.googleDrive): {
          if (!email) throw refuseGoogle(401, 'authError')
          const hasQuota = !email.endsWith('@service.example') || this.serviceAccountsHaveQuota
          return await this.google.answer(request, { email, hasQuota })
        }
        case originOf(cloud.microsoftGraph):
          if (!email) throw refuseOneDrive(401, 'InvalidAuthenticationToken')
          return await this.oneDrive.answer(request, email, this.google.driveOf(email))
        default:
          throw new TypeError('Failed to fetch')
      }
    } catch (error) {
      if (error instanceof Refused) return error.answer
      throw error
    }
  }
}

/** A browser sends only the headers that a server has agreed to, and that of the contents has not. */
function checkHeaders({ url, headers }: Request): void {
  const allowed = originOf(url) === DOWNLOADS ? [] : ['authorization', 'content-type']
  const refused = [...headers.keys()].filter(name => !allowed.includes(name))
  if (refused.length > 0) throw new TypeError(`Failed to fetch: ${refused} not allowed`)
}

async function cut(answer: Response): Promise<Response> {
  const bytes = new Uint8Array(await answer.arrayBuffer())
  const body = new ReadableStream({
    start(stream) {
      stream.enqueue(bytes.subarray(0, bytes.length / 2))
      stream.error(new TypeError('network error'))
    },
  })
  return new Response(body, answer)
}
