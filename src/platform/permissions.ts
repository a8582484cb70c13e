import { Geolocation } from '@capacitor/geolocation'
import { BleClient } from '@capacitor-community/bluetooth-le'
import type { BleCentral } from './bleCentral'

export type PermissionKind =
  'bluetooth' | 'location' | 'notifications' | 'camera' | 'photos' | 'storage'

/** 'blocked': only the system's settings can still grant it. */
export type PermissionState = 'granted' | 'denied' | 'blocked'

export interface Permissions {
  check(kind: PermissionKind): Promise<PermissionState>
  request(kind: PermissionKind): Promise<PermissionState>
  /** Opens the app's page in the system settings; false where an app cannot, as in a browser. */
  openSettings(): Promise<boolean>
}

/** One permission: what it is now, and what it is after the user was asked. */
interface Gate {
  check(): Promise<PermissionState>
  request(): Promise<PermissionState>
}

type Gates = Record<PermissionKind, Gate>

const openGate: Gate = { check: async () => 'granted', request: async () => 'granted' }

/** What the browser answers when it asks the user by itself as soon as the device is used. */
function browserGate(name: 'geolocation' | 'camera', use: () => Promise<unknown>): Gate {
  const check = async (): Promise<PermissionState> => {
    const { state } = await navigator.permissions.query({ name: name as PermissionName })
    return state === 'granted' ? 'granted' : state === 'denied' ? 'blocked' : 'denied'
  }
  return {
    check,
    async request() {
      try {
        await use()
        return 'granted'
      } catch {
        // The state tells a refusal from any other failure of the device.
        return check()
      }
    },
  }
}

const usePosition = () =>
  new Promise((resolve, reject) => {
    // The time runs from the user's answer on: where there is no signal, nobody shall wait for one.
    navigator.geolocation.getCurrentPosition(resolve, reject, { timeout: 1000 })
  })

async function useCamera(): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: true })
  for (const track of stream.getTracks()) track.stop()
}

const notificationState = (answer: NotificationPermission): PermissionState =>
  answer === 'granted' ? 'granted' : answer === 'denied' ? 'blocked' : 'denied'

/** Files and pictures are handed over by the user one by one, Bluetooth devices too. */
const browserGates: Gates = {
  bluetooth: openGate,
  photos: openGate,
  storage: openGate,
  location: browserGate('geolocation', usePosition),
  camera: browserGate('camera', useCamera),
  notifications: {
    check: async () => notificationState(globalThis.Notification?.permission ?? 'denied'),
    request: async () =>
      notificationState((await globalThis.Notification?.requestPermission()) ?? 'denied'),
  },
}

const locationGate =
  (ask: 'checkPermissions' | 'requestPermissions') => async (): Promise<PermissionState> => {
    try {
      // The user may let the app know only roughly where the phone is, which is enough.
      const { coarseLocation } = await Geolocation[ask]()
      if (coarseLocation === 'granted') return 'granted'
      return coarseLocation === 'denied' ? 'blocked' : 'denied'
    } catch {
      // The phone's location is turned off as a whole.
      return 'blocked'
    }
  }

/** The radio's plugin asks while it starts, and has no way to look without asking. */
function radioGate(central: Pick<BleCentral, 'start'>): Gate {
  const start = async (): Promise<PermissionState> => {
    try {
      await central.start()
      return 'granted'
    } catch {
      return 'denied'
    }
  }
  return { check: start, request: start }
}

const createPermissions = (gates: Gates, openSettings = async () => false): Permissions => ({
  check: kind => gates[kind].check(),
  request: kind => gates[kind].request(),
  openSettings,
})

const openPhoneSettings = (): Promise<boolean> =>
  BleClient.openAppSettings().then(
    () => true,
    () => false,
  )

export const createBrowserPermissions = () => createPermissions(browserGates)

export const createCapacitorPermissions = (central: Pick<BleCentral, 'start'>) =>
  createPermissions(
    {
      ...browserGates,
      bluetooth: radioGate(central),
      location: {
        check: locationGate('checkPermissions'),
        request: locationGate('requestPermissions'),
      },
    },
    openPhoneSettings,
  )
