export type PermissionKind =
  'bluetooth' | 'location' | 'notifications' | 'camera' | 'photos' | 'storage'

/** 'blocked': only the system's settings can still grant it. */
export type PermissionState = 'granted' | 'denied' | 'blocked'

export interface Permissions {
  check(kind: PermissionKind): Promise<PermissionState>
  request(kind: PermissionKind): Promise<PermissionState>
  /** Opens the app's page in the system settings. */
  openSettings(): Promise<void>
}
