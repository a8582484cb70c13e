import { createServedAssets } from './assets'
import { createWebCentral } from './bleWeb'
import { createCredentials } from './credentials'
import { createWorkerDatabase } from './database'
import { describeBrowser } from './deviceInfo'
import { createBrowserFiles } from './filesBrowser'
import { createBrowserKeepAwake } from './keepAwake'
import { createBrowserKeyValue } from './keyValueStore'
import { createBrowserLifecycle } from './lifecycle'
import { createBrowserNetwork } from './network'
import { createBrowserPermissions } from './permissions'
import type { Platform } from './platform'
import { createBrowserPosition } from './position'
import { createBrowserShare } from './share'
import { createWebSound } from './sound'

export async function createBrowserPlatform(): Promise<Platform> {
  const files = createBrowserFiles()
  const keyValue = createBrowserKeyValue()
  const assets = createServedAssets()
  return {
    files,
    keyValue,
    credentials: createCredentials(keyValue),
    database: createWorkerDatabase(assets),
    assets,
    device: await describeBrowser(),
    permissions: createBrowserPermissions(),
    network: createBrowserNetwork(),
    position: createBrowserPosition(),
    sound: createWebSound(assets),
    share: createBrowserShare(files),
    keepAwake: createBrowserKeepAwake(),
    lifecycle: createBrowserLifecycle(),
    ble: createWebCentral(),
  }
}
