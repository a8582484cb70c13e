import { createServedAssets } from './assets'
import { createWebCentral } from './bleWeb'
import { createCamera } from './camera'
import { createCloudDatabase } from './cloudDatabase'
import { createBrowserCredentials } from './credentials'
import { createWorkerDatabase } from './database'
import { describeBrowser } from './deviceInfo'
import { createBrowserDocuments } from './documents'
import { createFilePicker } from './filePicker'
import { createBrowserFiles } from './filesBrowser'
import { createBrowserHttp } from './http'
import { createBrowserKeepAwake } from './keepAwake'
import { createBrowserKeyValue } from './keyValueStore'
import { createLabelPrinter } from './labelPrinter'
import { createBrowserLifecycle } from './lifecycle'
import { createLinks } from './links'
import { createLinkMail } from './mail'
import { createBrowserNetwork } from './network'
import { createBrowserPermissions } from './permissions'
import type { Platform } from './platform'
import { createBrowserPosition } from './position'
import { createProbe } from './probe'
import { createScreenPicture } from './screenPicture'
import { createBrowserShare } from './share'
import { createBrowserSignIn } from './signIn'
import { createWebSound } from './sound'
import type { StorageParts } from './storageWorker'
import { createTextRecognition } from './textRecognition'
import type { WorkerCalls } from './workerCalls'

export async function createBrowserPlatform(storage: WorkerCalls<StorageParts>): Promise<Platform> {
  const files = createBrowserFiles(storage.to('files'))
  const keyValue = createBrowserKeyValue(storage.to('values'))
  const assets = createServedAssets()
  const links = createLinks()
  const http = createBrowserHttp()
  const network = createBrowserNetwork()
  return {
    files,
    filePicker: createFilePicker(),
    documents: createBrowserDocuments(),
    keyValue,
    credentials: createBrowserCredentials(keyValue),
    database: createWorkerDatabase(storage.to('database'), assets),
    assets,
    device: await describeBrowser(),
    permissions: createBrowserPermissions(),
    network,
    cloudDatabase: createCloudDatabase(network),
    http,
    signIn: createBrowserSignIn(),
    position: createBrowserPosition(),
    sound: createWebSound(assets),
    share: createBrowserShare(files),
    links,
    mail: createLinkMail(links, files),
    keepAwake: createBrowserKeepAwake(),
    camera: createCamera(),
    screenPicture: createScreenPicture(),
    textRecognition: createTextRecognition(),
    probe: createProbe(http.request),
    labelPrinter: createLabelPrinter(),
    lifecycle: createBrowserLifecycle(),
    ble: createWebCentral(),
  }
}
