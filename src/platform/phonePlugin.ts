import { type PermissionState, registerPlugin } from '@capacitor/core'

type Asked = 'camera' | 'notifications'

/** A file of the cache folder, and what it is to be called elsewhere. */
export interface HandedOver {
  path: string
  name: string
  type: string
}

/**
 * What the app needs of the phone and no kept package does well: our own plugin, `PhonePlugin.java`.
 * Where nothing else is said, paths are those of the app's own folder.
 */
export interface PhonePlugin {
  /**
   * Resolves once the disk has the content of the files, and the names in the folders, as they are now. With
   * `isDeep` it has everything that is in the folders.
   */
  sync(options: { paths: string[]; isDeep?: boolean }): Promise<void>
  /** Opens the app that the user has for such a file, if he has one. */
  view(options: { path: string; type: string }): Promise<{ isOpen: boolean }>
  /** Lets the user choose place and name. */
  saveAs(file: HandedOver): Promise<{ isSaved: boolean }>
  /** Replaces what the app has put there under the same name. */
  download(file: HandedOver): Promise<void>
  /** With a key that the phone never hands out. */
  seal(options: { name: string; text: string }): Promise<{ sealed: string }>
  /** Rejects under another name, and once the phone has lost the key. */
  unseal(options: { name: string; sealed: string }): Promise<{ text: string }>
  /**
   * For a link that has ended. The Bluetooth plugin takes it for alive until the phone tells of its end,
   * which some phones never do.
   */
  forgetLink(options: { deviceId: string }): Promise<void>
  /** Lets the user choose one of the phone's accounts. None when he leaves the choice. */
  chooseGoogleAccount(): Promise<{ email?: string }>
  /** Asks the user for what he hasn't granted yet. No token when he refuses. */
  askForGoogleToken(options: { email: string; scopes: string[] }): Promise<{ token?: string }>
  /** Never asks the user, and rejects where only he can help. */
  googleToken(options: { email: string; scopes: string[] }): Promise<{ token: string }>
  checkPermissions(): Promise<Record<Asked, PermissionState>>
  requestPermissions(options: { permissions: Asked[] }): Promise<Record<Asked, PermissionState>>
}

export const Phone = registerPlugin<PhonePlugin>('Phone')
