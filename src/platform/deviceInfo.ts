import { App } from '@capacitor/app'
import { Device } from '@capacitor/device'
import {
  AppUpdate,
  AppUpdateAvailability,
  AppUpdateResultCode,
} from '@capawesome/capacitor-app-update'

/** Facts about the phone and the running app; known before the app's own modules load. */
export interface DeviceInfo {
  /** Chooses the edition. */
  packageId: string
  appBuild: string
  system: 'android' | 'ios' | 'web'
  systemVersion: string
  brand: string
  model: string
  /** Stable for one installation. */
  deviceId: string
  /** BCP 47 tag of the phone's language and region, such as "de-CH". */
  locale: string
  /** What else helps to find a fault. Each detail is read when it is asked for, and may fail or be unknown. */
  details: Readonly<Record<string, () => unknown>>
  /** Resolves true when the shop has a newer version; false when it cannot tell. */
  isUpdateAvailable(): Promise<boolean>
  /** Lets the shop install it. */
  startUpdate(): Promise<void>
}

type Installation = Pick<DeviceInfo, 'packageId' | 'appBuild'>

async function readFreeDisk(): Promise<number | undefined> {
  const { quota, usage } = await navigator.storage.estimate()
  return quota === undefined || usage === undefined ? undefined : quota - usage
}

type Shop = Pick<DeviceInfo, 'isUpdateAvailable' | 'startUpdate'>

/** A page is new at each start. */
const noShop: Shop = {
  isUpdateAvailable: async () => false,
  async startUpdate() {
    throw new Error('There is no shop to update from.')
  },
}

/** The plugin knows nothing of an app that did not come from the shop, and rejects. */
const phoneShop: Shop = {
  async isUpdateAvailable() {
    const { updateAvailability, immediateUpdateAllowed } = await AppUpdate.getAppUpdateInfo()
    // The plugin does not go on with one that was cut off.
    const isNew = updateAvailability === AppUpdateAvailability.UPDATE_AVAILABLE
    return isNew && immediateUpdateAllowed === true
  },
  async startUpdate() {
    const { code } = await AppUpdate.performImmediateUpdate()
    if (code !== AppUpdateResultCode.OK) throw new Error(`The update has not begun: ${code}`)
  },
}

async function describeDevice(installation: Installation, shop: Shop): Promise<DeviceInfo> {
  const [info, id, language] = await Promise.all([
    Device.getInfo(),
    Device.getId(),
    Device.getLanguageTag(),
  ])
  return {
    ...installation,
    system: info.platform,
    systemVersion: info.osVersion,
    brand: info.manufacturer,
    model: info.model,
    deviceId: id.identifier,
    locale: language.value,
    details: {
      apiLevel: () => info.androidSDKVersion,
      brand: () => info.manufacturer,
      buildNumber: () => installation.appBuild,
      bundleId: () => installation.packageId,
      deviceName: () => info.name,
      freeDiskStorage: readFreeDisk,
      isEmulator: () => info.isVirtual,
      isLandscape: () => matchMedia('(orientation: landscape)').matches,
      manufacturer: () => info.manufacturer,
      model: () => info.model,
      powerState: () => Device.getBatteryInfo(),
      systemName: () => info.operatingSystem,
      systemVersion: () => info.osVersion,
      uniqueId: () => id.identifier,
      usedMemory: async () => (await Device.getInfo()).memUsed,
      userAgent: () => navigator.userAgent,
    },
    ...shop,
  }
}

export const describeBrowser = (): Promise<DeviceInfo> =>
  describeDevice(
    {
      packageId: import.meta.env.VITE_PACKAGE_ID || 'app.marvex',
      appBuild: import.meta.env.VITE_BUILD_NUMBER || '1',
    },
    noShop,
  )

export async function describePhone(): Promise<DeviceInfo> {
  const { id, build } = await App.getInfo()
  return describeDevice({ packageId: id, appBuild: build }, phoneShop)
}
