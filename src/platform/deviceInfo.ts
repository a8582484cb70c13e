/** Facts about the phone and the running app; known before the app's own modules load. */
export interface DeviceInfo {
  /** Chooses the edition. */
  packageId: string
  appVersion: string
  appBuild: string
  system: 'android' | 'ios' | 'web'
  systemVersion: string
  brand: string
  model: string
  /** Stable for one installation. */
  deviceId: string
  hasNotch: boolean
  /** BCP 47 tag of the phone's language and region, such as "de-CH". */
  locale: string
  /** Resolves true when the shop has a newer version; false when it cannot tell. */
  isUpdateAvailable(): Promise<boolean>
}
