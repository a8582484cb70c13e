import { Capacitor } from '@capacitor/core'
import { startOffline } from './offline'
import { platform, setPlatform } from './platform'
import { createStorage } from './storage'

/** Why the app cannot run in this page. */
export class StartProblem extends Error {
  constructor(readonly kind: 'alreadyOpen' | 'insecure') {
    super(kind)
  }
}

/** Answers whether this page has the storage now, which it then keeps until it ends. */
const takeStorage = () =>
  new Promise<boolean>((resolve, reject) => {
    navigator.locks
      .request('storage', { ifAvailable: true }, claim => {
        resolve(claim !== null)
        return claim && new Promise<never>(() => {})
      })
      .catch(reject)
  })

/** Two pages would overwrite each other's files and state, so only one runs. */
async function claimStorage(): Promise<void> {
  // A page that is being reloaded gives its claim back a moment later. Refusals are counted, not time:
  // a busy browser answers late, also when there is no other page.
  for (let refusals = 0; !(await takeStorage()); refusals++) {
    if (refusals === 20) throw new StartProblem('alreadyOpen')
    await new Promise(resolve => setTimeout(resolve, 50))
  }
}

async function startInBrowser(): Promise<void> {
  // Browsers keep storage, Bluetooth and offline use from pages on an open line.
  if (!isSecureContext) throw new StartProblem('insecure')
  const storage = createStorage()
  // Loads beside the rest of the start, which soon waits for the saved state.
  storage.start()
  await claimStorage()
  // Otherwise Chromium may delete everything minutes after its own start, when less than a tenth of the
  // disk is free, and at once when the offline copy finds no room.
  void navigator.storage.persist()
  if (import.meta.env.PROD) {
    // Private windows and strict privacy settings do without.
    await startOffline().catch(error => console.warn('No offline use in this window', error))
  }
  const { createBrowserPlatform } = await import('./browserPlatform')
  setPlatform(await createBrowserPlatform(storage))
  // Whole-app tests look into the storage through this.
  if (navigator.webdriver) Object.assign(globalThis, { marvex: platform })
}

/** Sets the running platform. The app's own modules are loaded after it. */
export async function startPlatform(): Promise<void> {
  if (!Capacitor.isNativePlatform()) return startInBrowser()
  const { createCapacitorPlatform } = await import('./capacitorPlatform')
  setPlatform(await createCapacitorPlatform())
}
