// The cloud drives in a page of their own: only a browser knows what it lets pass to other servers.

import { createBrowserHttp } from '../../src/platform/http'
import { type Platform, setPlatform } from '../../src/platform/platform'
import { createBrowserSignIn } from '../../src/platform/signIn'

setPlatform({
  http: createBrowserHttp(),
  signIn: { ...createBrowserSignIn(), returnAddress: `${location.origin}/signedIn.html` },
  device: { packageId: 'app.marvex', locale: 'en-US' },
  keyValue: { get: async () => null, set: async () => {}, remove: async () => {} },
  lifecycle: { onForeground: () => {}, onBackground: () => {} },
} as unknown as Platform)

// The app's modules expect a platform to be there when they load.
const [{ managerOf, renewToken }, { openCloudStore }] = await Promise.all([
  import('../../src/sync/drives/driveManagers'),
  import('../../src/sync/drives/openCloudStore'),
])

const stand = { managerOf, openCloudStore, renewToken }
export type Stand = typeof stand

Object.assign(globalThis, { stand })
