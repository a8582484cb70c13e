/*
 * Builds a whole platform in memory for tests. `createMemoryPlatform` makes new capabilities, lays
 * the overrides over them and merges the device facts; `useMemoryPlatform` also makes the result
 * the running platform. A test steers a capability by setting its public fields before the app
 * calls it, and afterwards reads from its lists, counters and flags what the app has done. These
 * belong to one platform, so tests that make their own do not see each other's.
 */
import { listShippedFiles, readShippedFile } from '../assetFolder'
import type { Assets } from '../assets'
import { namesIn } from '../assetTree'
import type { Camera, OpenCamera } from '../camera'
import type { DeviceInfo } from '../deviceInfo'
import type { Documents } from '../documents'
import type { FilePicker } from '../filePicker'
import type { GoogleAccount, SignedInAccount } from '../googleAccount'
import type { Http, SendRequest } from '../http'
import type { KeyValueStore } from '../keyValueStore'
import type { FoundPrinter, LabelPrinter } from '../labelPrinter'
import type { Lifecycle } from '../lifecycle'
import type { Links } from '../links'
import { Listeners } from '../listeners'
import type { Letter, Mail } from '../mail'
import type { Network } from '../network'
import type { PermissionKind, PermissionState, Permissions } from '../permissions'
import type { Platform } from '../platform'
import { setPlatform } from '../platform'
import type { Coordinates, Position } from '../position'
import { type RadioUpdate, RadioUpdateNotStarted } from '../radioUpdate'
import type { ScreenPicture } from '../screenPicture'
import type { Share, ShareOutcome } from '../share'
import type { SignIn } from '../signIn'
import type { Sound } from '../sound'
import type { TextReader, TextRecognition } from '../textRecognition'
import { untilAborted } from '../untilAborted'
import { createScriptedCentral } from './bleScripted'
import { MemoryCloud } from './cloudMemory'
import { createMemoryDatabase } from './databaseMemory'
import { createMemoryFiles } from './filesMemory'
import { MemoryProbe } from './probeMemory'

/**
 * Used unless a test brings its own assets. Reads the shipped files themselves, so the database
 * below starts from the same content as the app's.
 */
const shippedAssets: Assets = {
  async list(folder) {
    return namesIn(await listShippedFiles(), folder)
  },
  async readText(path) {
    // Decodes as UTF-8; bytes that are none become replacement characters instead of an error.
    return new TextDecoder().decode(await readShippedFile(path))
  },
  readBytes: readShippedFile,
  url: path => `assets/${path}`,
}

/**
 * Shared by all memory platforms, which is why `createMemoryPlatform` spreads it into a new object
 * instead of changing it. The spread is shallow: an override of `details` replaces the whole
 * object, with its `model`.
 */
const device: DeviceInfo = {
  packageId: 'app.marvex',
  appBuild: '1',
  system: 'android',
  systemVersion: '15',
  brand: 'Test',
  model: 'Phone',
  deviceId: 'test-phone',
  locale: 'en-US',
  details: { model: () => 'Phone' },
  isUpdateAvailable: async () => false,
  startUpdate: async () => {},
}

class MemoryKeyValueStore implements KeyValueStore {
  readonly values = new Map<string, string>()

  async get(key: string): Promise<string | null> {
    // A missing key gives null, but a stored empty string stays an empty string, which `||` would
    // lose.
    return this.values.get(key) ?? null
  }
  async set(key: string, value: string): Promise<void> {
    this.values.set(key, value)
  }
  async remove(key: string): Promise<void> {
    this.values.delete(key)
  }
}

/** Everything is granted unless a test says otherwise; a request answers what a check would. */
class MemoryPermissions implements Permissions {
  /**
   * Filled by tests. A kind without an entry counts as granted, so only refusals and the like need
   * one.
   */
  readonly states: Partial<Record<PermissionKind, PermissionState>> = {}
  readonly requested: PermissionKind[] = []
  settingsOpened = 0

  async check(kind: PermissionKind): Promise<PermissionState> {
    return this.states[kind] ?? 'granted'
  }
  async request(kind: PermissionKind): Promise<PermissionState> {
    // Noted whatever the answer will be. A mere `check` leaves no trace here, so a test can tell
    // whether the user was really asked.
    this.requested.push(kind)
    return this.check(kind)
  }
  async openSettings(): Promise<boolean> {
    this.settingsOpened++
    return true
  }
}

class MemoryNetwork implements Network {
  private online = true
  private readonly listeners = new Listeners<[boolean]>()

  async isOnline(): Promise<boolean> {
    return this.online
  }
  onChange(listener: (isOnline: boolean) => void): () => void {
    return this.listeners.add(listener)
  }
  setOnline(online: boolean): void {
    // Set before the listeners are called, so that one which asks `isOnline` at once gets the new
    // state. They are called even if the state is the same as before.
    this.online = online
    this.listeners.call(online)
  }
}

class MemoryHttp implements Http {
  /** All servers that there are. */
  server: (request: Request) => Response | Promise<Response> = () => {
    // The kind of error with which `fetch` reports that it reached no server. A test that forgets
    // to set `server` therefore sees the app as if it were cut off.
    throw new TypeError('Failed to fetch')
  }

  readonly request: SendRequest = (address, options) => {
    // The async function turns whatever `server` or the `Request` constructor throws into a
    // rejection, so callers have one way of failing to handle. `server` is looked up at each
    // request and can be changed between two of them.
    const answer = async () => this.server(new Request(address, options))
    return untilAborted(options?.signal, answer())
  }
  /**
   * Must stand below `request`, since fields get their values in the order in which they are
   * written.
   */
  readonly requestToken = this.request
}

class MemorySignIn implements SignIn {
  readonly returnAddress = 'https://marvex.example/signedIn.html'
  /** The address at which the user comes back from a provider's page. He stays there unless a test says otherwise. */
  provider: (page: URL) => string | Promise<string> = () => new Promise(() => {})

  open(page: string, cancelled: AbortSignal): Promise<string> {
    // An address that cannot be parsed rejects instead of throwing, as it is read inside the async
    // function. The provider set by default never answers, so then only the signal can end the
    // wait.
    return untilAborted(cancelled, (async () => this.provider(new URL(page)))())
  }
}

class MemoryGoogleAccount implements GoogleAccount {
  /** Who is chosen next. Undefined: the user leaves the choice; an error: it fails. */
  account: SignedInAccount | Error | undefined
  /** Whom the phone can make tokens for without asking him. */
  signedIn: SignedInAccount | undefined

  async signIn(_scopes: string[]): Promise<SignedInAccount | undefined> {
    // Thrown before `signedIn` is touched: a failed choice leaves the earlier account in place.
    if (this.account instanceof Error) throw this.account
    // Leaving the choice does not sign anybody out. With A signed in and `account` undefined, the
    // answer is undefined, but `accessToken` still works for A.
    this.signedIn = this.account ?? this.signedIn
    return this.account
  }
  async accessToken(email: string, scopes: string[]): Promise<string> {
    const { signedIn } = this
    // One scope that was not granted is enough to refuse. An empty list passes here even when
    // nobody is signed in; the comparison of the email below refuses that case.
    const isGranted = scopes.every(scope => signedIn?.grantedScopes.includes(scope))
    if (signedIn?.email !== email || !isGranted) throw new Error('The user has to sign in again')
    return signedIn.accessToken
  }
}

class MemoryPosition implements Position {
  /** Null: no position can be had. */
  coordinates: Coordinates | null = { latitude: 47.37, longitude: 8.54 }

  async current(): Promise<Coordinates> {
    if (!this.coordinates) throw new Error('No position within the time.')
    // A copy, so that a caller who changes its result does not move the phone.
    return { ...this.coordinates }
  }
}

class MemorySound implements Sound {
  readonly played: string[] = []
  /**
   * Counts the calls of `stop`, also those made while nothing was played.
   */
  stopped = 0

  async play(asset: string): Promise<void> {
    this.played.push(asset)
  }
  stop(): void {
    this.stopped++
  }
}

class MemoryShare implements Share {
  /**
   * The answer to both sharing and opening. The two lists below note each path whatever this says,
   * so a path in `shared` means that the app asked, not that the user went through with it.
   */
  outcome: ShareOutcome = 'shared'
  readonly shared: string[] = []
  readonly opened: string[] = []
  isTapped = true
  hasSheet = true
  /** As on a phone. */
  isReadLater = false

  needsTap(): boolean {
    return !this.isTapped
  }
  canShare(): boolean {
    return this.hasSheet
  }
  mayStillRead(): boolean {
    return this.isReadLater
  }
  async shareFile(path: string): Promise<ShareOutcome> {
    this.shared.push(path)
    return this.outcome
  }
  async openFile(path: string): Promise<ShareOutcome> {
    this.opened.push(path)
    return this.outcome
  }
}

class MemoryFilePicker implements FilePicker {
  /** What the user chooses next. */
  file: File | undefined
  isTapped = true

  needsTap(): boolean {
    return !this.isTapped
  }
  async pick(): Promise<File | undefined> {
    // The choice is not used up: the next `pick` gives the same file until a test sets another.
    return this.file
  }
}

class MemoryDocuments implements Documents {
  readonly saved: File[] = []
  /** Why nothing can be saved. */
  problem: Error | undefined

  /** False when the user decides against it. */
  isPlaceChosen = true

  async save(file: File): Promise<void> {
    // Comes before the file is noted, so `saved` holds only what was saved without an error.
    if (this.problem) throw this.problem
    this.saved.push(file)
  }
  async saveAs(file: File): Promise<boolean> {
    // Without a place nothing is tried, so `problem` does not show and the answer is a plain
    // false. With one, an error of `save` passes through to the caller.
    if (this.isPlaceChosen) await this.save(file)
    return this.isPlaceChosen
  }
  download(file: File): Promise<void> {
    return this.save(file)
  }
}

class MemoryLinks implements Links {
  readonly opened: string[] = []
  /** False when the user has no app for them. */
  isAppThere = true

  async open(url: string): Promise<void> {
    // A link that no app takes is not added to `opened`.
    if (!this.isAppThere) throw new Error('No app has opened the link')
    this.opened.push(url)
  }
}

class MemoryMail implements Mail {
  attachesFiles = true
  /** The answer to the next letters; an error rejects. */
  outcome: boolean | Error = true
  readonly letters: Letter[] = []

  async compose(letter: Letter): Promise<boolean> {
    // Noted before the outcome is looked at: unlike the files in `saved`, a letter is in the list
    // even when composing it fails.
    this.letters.push(letter)
    if (this.outcome instanceof Error) throw this.outcome
    return this.outcome
  }
}

class MemoryLifecycle implements Lifecycle {
  exits = 0
  restarts = 0
  private readonly foreground = new Listeners<[]>()
  private readonly background = new Listeners<[]>()
  private readonly back = new Listeners<[]>()

  onForeground(listener: () => void): () => void {
    return this.foreground.add(listener)
  }
  onBackground(listener: () => void): () => void {
    return this.background.add(listener)
  }
  /**
   * Unlike the other two kinds, these listeners give an answer, which `pressBack` collects.
   */
  onBack(listener: () => boolean): () => void {
    return this.back.add(listener)
  }
  async exitApp(): Promise<void> {
    this.exits++
  }
  async restartApp(): Promise<void> {
    this.restarts++
  }

  enterForeground(): void {
    this.foreground.call()
  }
  enterBackground(): void {
    this.background.call()
  }
  /** Answers whether the app handled it. */
  pressBack(): boolean {
    return this.back.askNewestFirst()
  }
}

/**
 * A flag and not a count: after two calls of `hold`, a single `release` ends it.
 */
class MemoryKeepAwake {
  isHeld = false

  async hold(): Promise<void> {
    this.isHeld = true
  }
  async release(): Promise<void> {
    this.isHeld = false
  }
}

class MemoryCamera implements Camera {
  /** False when the user refuses it. */
  isAllowed = true
  isOpen = false

  open(): OpenCamera {
    // A refused camera never counts as open. `open` itself still returns normally; the refusal
    // arrives as the rejection of `ready`, which the caller has to await.
    this.isOpen = this.isAllowed
    return {
      ready: this.isAllowed ? Promise.resolve() : Promise.reject(new Error('NotAllowedError')),
      // An empty object without size or pixels. It serves as long as nobody looks into it; the
      // text recognition below takes its lines from a field and not from the photo.
      takePhoto: () => ({}) as ImageData,
      close: () => {
        this.isOpen = false
      },
    }
  }
}

class MemoryScreenPicture implements ScreenPicture {
  /** Why none can be taken. */
  problem: Error | undefined

  async take(element: HTMLElement): Promise<Blob> {
    if (this.problem) throw this.problem
    // The bytes are the element's text in spite of the image type, so a test can read from the
    // picture which element was taken.
    return new Blob([element.textContent], { type: 'image/jpeg' })
  }
}

class MemoryTextRecognition implements TextRecognition {
  /** What stands on the next photos; an error rejects. */
  lines: string[] | Error = []

  open(): TextReader {
    // Looks at `lines` for each photo and not once at opening, so one reader can find nothing on
    // the first photo and something on the second.
    const read = async () => {
      if (this.lines instanceof Error) throw this.lines
      return this.lines
    }
    return { read, close() {} }
  }
}

class MemoryLabelPrinter implements LabelPrinter {
  /** What is on the network. */
  printers: FoundPrinter[] = []
  hasModule = true
  isReachable = true
  readonly printed: string[] = []
  readonly disconnected: string[] = []

  isAvailable = () => this.hasModule

  /**
   * Answers at once, whatever time it is given.
   */
  async startWiFiPrinterSearch(_seconds: number): Promise<FoundPrinter[]> {
    return this.printers
  }
  async printLabel(_address: string, label: string): Promise<void> {
    this.printed.push(label)
  }
  async getBatteryInfo(_address: string): Promise<unknown> {
    if (!this.isReachable) throw new Error('No answer')
    return {}
  }
  async disconnectPrinter(address: string): Promise<unknown> {
    // Noted before the possible error, so a test sees the attempt also when the printer does not
    // answer.
    this.disconnected.push(address)
    if (!this.isReachable) throw new Error('No answer')
    return undefined
  }
}

class MemoryRadioUpdate implements RadioUpdate {
  /** The packages that peripherals have received whole, by their address. */
  readonly installed: [address: string, firmware: Uint8Array][] = []
  /** What becomes of the next updates; it may tell how far it is. */
  work: (onPercent: (percent: number) => void) => Promise<void> = async () => {}
  canStart = true

  async install(address: string, firmware: Uint8Array, onPercent: (percent: number) => void) {
    // An update that cannot start fails with an error type of its own, before `work` runs, so
    // callers can tell it from one that broke off halfway.
    if (!this.canStart) throw new RadioUpdateNotStarted()
    // When this rejects, the line below is not reached: a package that was sent only in part does
    // not appear in `installed`.
    await this.work(onPercent)
    this.installed.push([address, firmware])
  }
}

/**
 * The default makes a new network for each call. The cloud database and the `network` capability
 * get the same one, so a single `setOnline(false)` concerns both. Settings and credentials lie in
 * two separate stores, where equal keys do not meet.
 */
function memoryCapabilities(assets: Assets, network = new MemoryNetwork()) {
  return {
    files: createMemoryFiles(),
    filePicker: new MemoryFilePicker(),
    documents: new MemoryDocuments(),
    keyValue: new MemoryKeyValueStore(),
    credentials: new MemoryKeyValueStore(),
    database: createMemoryDatabase(assets),
    cloudDatabase: new MemoryCloud(network),
    assets,
    device,
    permissions: new MemoryPermissions(),
    network,
    http: new MemoryHttp(),
    signIn: new MemorySignIn(),
    googleAccount: new MemoryGoogleAccount(),
    position: new MemoryPosition(),
    sound: new MemorySound(),
    share: new MemoryShare(),
    links: new MemoryLinks(),
    mail: new MemoryMail(),
    keepAwake: new MemoryKeepAwake(),
    camera: new MemoryCamera(),
    screenPicture: new MemoryScreenPicture(),
    textRecognition: new MemoryTextRecognition(),
    probe: new MemoryProbe(),
    labelPrinter: new MemoryLabelPrinter(),
    lifecycle: new MemoryLifecycle(),
    ble: createScriptedCentral(),
    radioUpdate: new MemoryRadioUpdate(),
  }
}

type Memory = ReturnType<typeof memoryCapabilities>
type Overrides = Partial<Omit<Platform, 'device'>> & { device?: Partial<DeviceInfo> }
/** What a test puts in keeps its own type; of the device it may name single facts. */
export type MemoryPlatform<O = object> = Omit<Memory, Exclude<keyof O, 'device'>> &
  Omit<O, 'device'>

/** A phone without a phone: its capabilities record what was asked of them and can be steered. */
export function createMemoryPlatform<O extends Overrides = object>(
  overrides?: O,
): MemoryPlatform<O> {
  // The assets have to be known this early because the database is built on them. Laid on with the
  // other overrides below, they would not reach it.
  const base = memoryCapabilities(overrides?.assets ?? shippedAssets)
  return {
    ...base,
    ...overrides,
    device: { ...device, ...overrides?.device },
  } as unknown as MemoryPlatform<O>
}

/** Makes a fresh one the running platform. */
export function useMemoryPlatform<O extends Overrides = object>(overrides?: O): MemoryPlatform<O> {
  const memory = createMemoryPlatform(overrides)
  // Whoever reads the imported `platform` gets this object from now on. A capability that a module
  // took out of the former platform and kept remains the old one.
  setPlatform(memory as unknown as Platform)
  return memory
}
