import type { Assets } from './assets'
import type { BleCentral } from './bleCentral'
import type { Camera } from './camera'
import type { CloudDatabase } from './cloudDatabase'
import type { Database } from './database'
import type { DeviceInfo } from './deviceInfo'
import type { Documents } from './documents'
import type { FilePicker } from './filePicker'
import type { Files } from './files'
import type { GoogleAccount } from './googleAccount'
import type { Http } from './http'
import type { KeepAwake } from './keepAwake'
import type { KeyValueStore } from './keyValueStore'
import type { LabelPrinter } from './labelPrinter'
import type { Lifecycle } from './lifecycle'
import type { Links } from './links'
import type { Mail } from './mail'
import type { Network } from './network'
import type { Permissions } from './permissions'
import type { Position } from './position'
import type { Probe } from './probe'
import type { RadioUpdate } from './radioUpdate'
import type { ScreenPicture } from './screenPicture'
import type { Share } from './share'
import type { SignIn } from './signIn'
import type { Sound } from './sound'
import type { TextRecognition } from './textRecognition'

/** Everything the app asks of the browser or the phone, one capability a field. */
export interface Platform {
  files: Files
  filePicker: FilePicker
  documents: Documents
  keyValue: KeyValueStore
  /** Credentials only: what it holds is enciphered at rest. */
  credentials: KeyValueStore
  database: Database
  cloudDatabase: CloudDatabase
  assets: Assets
  device: DeviceInfo
  permissions: Permissions
  network: Network
  http: Http
  /** For Google only where `googleAccount` is missing: it refuses its page to an installed app. */
  signIn: SignIn
  /** The phone's own chooser of accounts; a browser has none. */
  googleAccount?: GoogleAccount
  position: Position
  sound: Sound
  share: Share
  links: Links
  mail: Mail
  keepAwake: KeepAwake
  labelPrinter: LabelPrinter
  camera: Camera
  screenPicture: ScreenPicture
  textRecognition: TextRecognition
  probe: Probe
  lifecycle: Lifecycle
  ble: BleCentral
  /** A browser has no way to it. */
  radioUpdate?: RadioUpdate
}

/** The running platform. Read it when you need it; it is set before any other module is loaded. */
export let platform: Platform

export function setPlatform(next: Platform): void {
  platform = next
}
