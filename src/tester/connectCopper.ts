import { buildSettings } from '../core/buildSettings'
import { CopperDeviceType, DeviceType, ProfileType } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { pause } from '../core/pause'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { fromHex, toHex } from '../packets/deviceInfo'
import { startBatteryNotification } from './batteryWatch'
import { type ConnectAttempt, type ConnectSequence, learnServices, openLink } from './connectRun'
import { showToneAsOff } from './forgetTester'
import { commonIdentity, logTester, readAll } from './testerIdentity'
import { startNotificationWireMapStatus, startWiremapcommand } from './wiremapWatch'

export const Copper_EncryptKey_UniqueDevice = buildSettings.copperDeviceIdKey

/** A copper tester that was just linked does not answer yet. */
const WAKE_UP_MS = 2000

/** The scrambling repeats its key, and undoes itself. */
export function xorDecode(data: string, key: string): string {
  const keyBytes = fromHex(key)
  return toHex(
    fromHex(data).map((byte, at) => byte ^ keyBytes[at % keyBytes.length]!),
  ).toLowerCase()
}

const variants: readonly unknown[] = [
  CopperDeviceType.COPPER_LITE,
  CopperDeviceType.COPPER_LITE_PLUS,
  CopperDeviceType.COPPER_POE,
]

async function identify(attempt: ConnectAttempt): Promise<void> {
  const tester = DeviceManagerProxy()
  const { features } = attempt
  const read = await attempt.step(
    readAll({
      serialNumber: tester.getDeviceSerialNumber(),
      name: tester.getDeviceName(),
      hardwareVersion: tester.getDeviceHardwareVer(),
      stmVersion: tester.getDeviceSTMVer(),
      uniqueDeviceMAC: tester.getUniqueDeviceMAC?.(),
      ...(features.calibration && { calibrationTime: tester.getCopperDeviceCalibration?.() }),
    }),
    'Copper characteristic read timed out.',
  )
  const type = features.type
    ? await attempt.step(tester.getDeviceType(), 'Copper Device Type read timed out.')
    : undefined
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    ...commonIdentity(attempt.peripheral, read),
    Model: 'Copper Tester',
    DeviceType: DeviceType.CUD,
    CopperDeviceType: variants.includes(type)
      ? (type as CopperDeviceType)
      : CopperDeviceType.COPPER_LITE_PLUS,
    HardwareVersion: read.hardwareVersion,
    STMVersion: read.stmVersion,
    Unique_Device_MAC: xorDecode(read.uniqueDeviceMAC ?? '', Copper_EncryptKey_UniqueDevice),
    CalibrationTime: read.calibrationTime,
  })
  // Not the unique id: the log holds it scrambled, and both together give away the key.
  logTester(['SerialNumber', 'HardwareVersion', 'STMVersion', 'DeviceType'])
}

async function watchCable(): Promise<void> {
  if (CurrentDeviceInfo.CopperDeviceType === CopperDeviceType.COPPER_POE) startWiremapcommand()
  startNotificationWireMapStatus()
}

/** All copper testers. */
export const copperSequence: ConnectSequence = {
  family: { CopperTesterON: true, MPOTesterON: false },
  stages: [
    openLink('Copper Device Connect timed out.'),
    learnServices(),
    {
      failure: 'Connection error from promise deviceConnection::',
      run(attempt) {
        store.dispatch({ type: 'UPDATE_DEVICE_ROLE_TO_MAIN' })
        showToneAsOff()
        void startBatteryNotification({ isTold: false })
        return attempt.whileLinked(pause(WAKE_UP_MS))
      },
    },
    { failure: 'Connection error from promise deviceConnection::', run: identify },
    { failure: 'Connection error from promise deviceConnection::', run: watchCable },
  ],
  jobType: () => ProfileType.LPCU,
}
