import { createServedAssets } from './assets'
import { createCapacitorCentral } from './bleCapacitor'
import { createCamera } from './camera'
import { createCloudDatabase } from './cloudDatabase'
import { createPhoneCredentials } from './credentials'
import { createWorkerDatabase } from './database'
import { describePhone } from './deviceInfo'
import { createPhoneDocuments } from './documents'
import { createFilePicker } from './filePicker'
import { createCapacitorFiles } from './filesCapacitor'
import { createPhoneGoogleAccount } from './googleAccountCapacitor'
import { createCapacitorHttp } from './http'
import { createCapacitorKeyValue } from './keyValueStore'
import { createLabelPrinter } from './labelPrinter'
import { createCapacitorLifecycle } from './lifecycle'
import { createLinks } from './links'
import { createCapacitorMail, createLinkMail } from './mail'
import { createCapacitorNetwork } from './network'
import { createCapacitorPermissions } from './permissions'
import type { Platform } from './platform'
import { createCapacitorPosition } from './position'
import { createPhoneProbe } from './probeCapacitor'
import { createCapacitorRadioUpdate } from './radioUpdateCapacitor'
import { createScreenPicture } from './screenPicture'
import { createPhoneShare } from './share'
import { createPhoneSignIn } from './signIn'
import { createWebSound } from './sound'
import { createStorage } from './storage'
import { createTextRecognition } from './textRecognition'

/** The Android shell shows the app in a browser view: only what that lacks goes through plugins. */
export async function createCapacitorPlatform(): Promise<Platform> {
  const files = createCapacitorFiles()
  const keyValue = createCapacitorKeyValue()
  const assets = createServedAssets()
  const links = createLinks()
  const http = createCapacitorHttp()
  const network = createCapacitorNetwork()
  const ble = createCapacitorCentral()
  const device = await describePhone()
  return {
    files,
    filePicker: createFilePicker(),
    documents: createPhoneDocuments(),
    keyValue,
    credentials: createPhoneCredentials(keyValue),
    database: createWorkerDatabase(createStorage().to('database'), assets),
    assets,
    device,
    permissions: createCapacitorPermissions(ble),
    network,
    cloudDatabase: createCloudDatabase(network),
    http,
    signIn: createPhoneSignIn(device.packageId),
    googleAccount: createPhoneGoogleAccount(http.requestToken),
    position: createCapacitorPosition(),
    sound: createWebSound(assets),
    share: createPhoneShare(),
    links,
    mail: createCapacitorMail(createLinkMail(links, files)),
    // `MainActivity` keeps the screen on.
    keepAwake: { hold: async () => {}, release: async () => {} },
    camera: createCamera(),
    screenPicture: createScreenPicture(),
    textRecognition: createTextRecognition(),
    probe: createPhoneProbe(),
    labelPrinter: createLabelPrinter(),
    lifecycle: createCapacitorLifecycle(),
    ble,
    radioUpdate: createCapacitorRadioUpdate(),
  }
}
