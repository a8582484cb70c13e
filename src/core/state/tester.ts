import { type ConnectionType, DeviceRole } from '../constants'
import type { ConnectedPeripheral, CopperWiremap, DecimalValue, MPOWiremap } from '../records'
import { createReducer } from './createReducer'

/** Never read: `locationValue`, `deviceInfoRead`. */
interface BleConnectInfo {
  /** Empty before the first link; the empty text when the link is gone. */
  bleConnectInfo: ConnectedPeripheral | Partial<Record<keyof ConnectedPeripheral, undefined>> | ''
  locationValue: boolean
  deviceInfoRead: string
  isDeviceDisconnect: boolean
  /** True while the app itself disconnects a tester. */
  suppressDisconnectUI: boolean
  disconnectEventId: number
  disconnectedDeviceName: string
}

const bleConnectInfo: BleConnectInfo = {
  bleConnectInfo: {},
  locationValue: true,
  deviceInfoRead: '1',
  isDeviceDisconnect: false,
  suppressDisconnectUI: false,
  disconnectEventId: 0,
  disconnectedDeviceName: '',
}

interface DisconnectEvent {
  disconnectEventId?: number
  disconnectedDeviceName?: string
}

export const bleReducer = createReducer(
  bleConnectInfo,
  { SET_BLECONNECT: 'bleConnectInfo', SET_SUPPRESS_DISCONNECT_UI: 'suppressDisconnectUI' },
  {
    SET_DEVICE_DISCONNECT: (state, isDeviceDisconnect: boolean): BleConnectInfo =>
      isDeviceDisconnect
        ? { ...state, isDeviceDisconnect }
        : { ...state, isDeviceDisconnect, disconnectEventId: 0, disconnectedDeviceName: '' },
    SET_DEVICE_DISCONNECT_EVENT: (state, event: DisconnectEvent | undefined): BleConnectInfo => ({
      ...state,
      isDeviceDisconnect: true,
      disconnectEventId: event?.disconnectEventId ?? state.disconnectEventId + 1,
      disconnectedDeviceName: event?.disconnectedDeviceName ?? '',
    }),
  },
)

/** Never read: `bleStatusInfo`, `bleLocationStatus`. Never sent: `SET_LOCATION_STATUS`. */
export const bleStatusReducer = createReducer(
  { bleStatusInfo: false, bleLocationStatus: false },
  { SET_LOCATION_STATUS: 'bleLocationStatus' },
  {},
)

/** One tester of those ever connected. */
export interface ConnectedDevice {
  MacAddress: string
  DeviceName: string
  /** Milliseconds since the epoch. */
  LastConnectON: number
  /** The user disconnected it. */
  ForceDisconnect: boolean
}

/** Never read: `deviceName`. Never sent: `SET_DEVICES_NAME`. */
interface DevicesInfo {
  /** Of the tester that was connected last; MPO references are kept under it. */
  deviceId: string
  deviceName: string
  connectedDeviceInfo: ConnectedDevice[]
}

const devicesInfo: DevicesInfo = { deviceId: '', deviceName: '', connectedDeviceInfo: [] }

export const deviceReducer = createReducer(
  devicesInfo,
  { SET_DEVICEID: 'deviceId', SET_DEVICES_NAME: 'deviceName' },
  {
    SET_ADD_CONNECTED_DEVICE_INFO: (state, device: ConnectedDevice): DevicesInfo => ({
      ...state,
      connectedDeviceInfo: [...state.connectedDeviceInfo, device],
    }),
    SET_UPDATE_CONNECTED_DEVICE_INFO: (
      state,
      { MacAddress, DeviceName, LastConnectON, ForceDisconnect }: ConnectedDevice,
    ): DevicesInfo => ({
      ...state,
      connectedDeviceInfo: state.connectedDeviceInfo.map(device =>
        device.MacAddress === MacAddress
          ? { ...device, DeviceName, LastConnectON, ForceDisconnect }
          : device,
      ),
    }),
  },
)

interface BatteryInfo {
  batterySetting: {
    batteryPowerStatus?: string
    batteryVoltage?: DecimalValue
    batteryhours?: DecimalValue
    batteryInputVoltage?: DecimalValue
  }
}

const batteryInfo: BatteryInfo = { batterySetting: {} }

export const batteryReducer = createReducer(
  batteryInfo,
  { SET_BATTERY_DATA: 'batterySetting' },
  { RESET_BATTERY_DATA: (): BatteryInfo => batteryInfo },
)

interface ToneGeneratorInfo {
  toneGenerator: {
    /** 1 is on, 0 off. */
    status?: number
    frequency?: number
    wireOn?: number
  }
  /** True while the copper wiremap view reads the wiremap again and again. */
  loopTestRunning: boolean
}

const toneGenerator: ToneGeneratorInfo = { toneGenerator: {}, loopTestRunning: false }

export const toneGeneratorReducer = createReducer(
  toneGenerator,
  { UPDATE_TONE_GENERATOR: 'toneGenerator', SET_LOOP_TEST_RUNNING: 'loopTestRunning' },
  {},
)

/** Never read: `wiremapNotificationToggle`, `isTRCTestRunning`. */
interface FiberDeviceWireMap {
  /** A `WiremapStatus` code, or the whole wiremap of an MPO or copper tester. */
  wiremapStatus: number | MPOWiremap | CopperWiremap
  connectionType: ConnectionType
  deviceRole: DeviceRole
  /** Changes with every MPO or copper report, also when it brings the same status again. */
  wiremapNotificationToggle: boolean
  // A test that the tester or the other end started.
  remoteSetReferenceTestTrigger: boolean
  remoteTRCTestTrigger: boolean
  remoteAutoTestTrigger: boolean
  isTRCTestRunning: boolean
  isTestStartByThisApp: boolean
  suppressCertificateSetReferenceNavigation: boolean
}

const fiberDeviceWireMap: FiberDeviceWireMap = {
  wiremapStatus: 0,
  connectionType: 0,
  deviceRole: DeviceRole.Main,
  wiremapNotificationToggle: false,
  remoteSetReferenceTestTrigger: false,
  remoteTRCTestTrigger: false,
  remoteAutoTestTrigger: false,
  isTRCTestRunning: false,
  isTestStartByThisApp: false,
  suppressCertificateSetReferenceNavigation: false,
}

type WiremapReport = Pick<FiberDeviceWireMap, 'wiremapStatus' | 'connectionType' | 'deviceRole'>

const takeWiremap = <W extends FiberDeviceWireMap['wiremapStatus']>(
  state: FiberDeviceWireMap,
  { wiremapStatus }: { wiremapStatus: W },
): FiberDeviceWireMap => ({
  ...state,
  wiremapStatus,
  wiremapNotificationToggle: !state.wiremapNotificationToggle,
})

export const deviceWiremapNotificationReducer = createReducer(
  fiberDeviceWireMap,
  {
    UPDATE_MPO_DEVICE_ROLE: 'deviceRole',
    SET_REMOTE_SET_REFERENCE_TEST_TRIGGER: 'remoteSetReferenceTestTrigger',
    SET_REMOTE_TRC_TEST_TRIGGER: 'remoteTRCTestTrigger',
    SET_REMOTE_AUTO_TEST_TRIGGER: 'remoteAutoTestTrigger',
    SET_TRC_TEST_RUNNING: 'isTRCTestRunning',
    SET_IS_TEST_START_BY_THIS_APP: 'isTestStartByThisApp',
    SET_SUPPRESS_CERTIFICATE_SET_REFERENCE_NAVIGATION: 'suppressCertificateSetReferenceNavigation',
  },
  {
    UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA: (
      state,
      { wiremapStatus, connectionType, deviceRole }: WiremapReport,
    ): FiberDeviceWireMap => ({ ...state, wiremapStatus, connectionType, deviceRole }),
    UPDATE_MPO_WIREMAP_STATUS: takeWiremap<MPOWiremap>,
    UPDATE_COPPER_WIREMAP_STATUS: takeWiremap<CopperWiremap>,
    UPDATE_DEVICE_ROLE_TO_MAIN: (state): FiberDeviceWireMap => ({
      ...state,
      deviceRole: DeviceRole.Main,
    }),
  },
)
