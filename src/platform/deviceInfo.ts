import { App } from '@capacitor/app'
import { Device } from '@capacitor/device'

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
  /** Resolves true when the shop has a newer version; false when it cannot tell. */
  isUpdateAvailable(): Promise<boolean>
  /** Lets the shop install it. */
  startUpdate(): Promise<void>
}

type Installation = Pick<DeviceInfo, 'packageId' | 'appBuild'>

async function describeDevice(installation: Installation): Promise<DeviceInfo> {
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
    // No shop can be asked yet.
    isUpdateAvailable: async () => false,
    async startUpdate() {
      throw new Error('There is no shop to update from.')
    },
  }
}

export const describeBrowser = (): Promise<DeviceInfo> =>
  describeDevice({
    packageId: import.meta.env.VITE_PACKAGE_ID || 'app.marvex',
    appBuild: import.meta.env.VITE_BUILD_NUMBER || '1',
  })

export async function describePhone(): Promise<DeviceInfo> {
  const { id, build } = await App.getInfo()
  return describeDevice({ packageId: id, appBuild: build })
}
