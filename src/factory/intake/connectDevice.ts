// How a new device comes to the bench: it is connected and asked for all that its tests need. Nothing of
// it is kept as the tester of everyday work, nor as that one's reference.
import {
  CopperDeviceType,
  DeviceType,
  FiberDeviceType,
  NoxelDeviceType,
} from '../../core/constants'
import { CalibrationDetailInfo, setCalibrationDetailInfo } from '../../core/current'
import { PreProdDeviceInfo, setPreProdDeviceInfo } from '../../core/preProduction'
import { DeviceInfoModel } from '../../core/records'
import { store } from '../../core/store'
import { CopperTesterManager } from '../../drivers/copperTester'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import type { BlePeripheral } from '../../platform/bleCentral'
import { startBatteryNotification } from '../../tester/batteryWatch'
import { Copper_EncryptKey_UniqueDevice, xorDecode } from '../../tester/connectCopper'
import { fiberFamily } from '../../tester/connectFiber'
import { connection, idle } from '../../tester/connection'
import { type ConnectPlan, findServices, openLink } from '../../tester/connectRun'
import { connectWith } from '../../tester/connectTester'
import { loggedFields, readIdentity } from '../../tester/fiberStages'
import { noteTester } from '../../tester/knownTesters'
import { commonIdentity, logTester, readAll } from '../../tester/testerIdentity'
import { startNotificationWireMapStatus } from '../../tester/wiremapWatch'
import { forgetAnswers } from '../../testRun/whoseAnswer'
import { SoundManager } from '../../ui/soundManager'
import { storedRow, wavelengths } from '../calibration/calibratedDevice'
import type { CalibrationAllData } from '../calibration/calibrationData'
import { copperTypeOf, isCopperPeripheral } from './deviceNames'

/** The selector must find the manager of fiber testers: a copper device has one of its own. */
const family = { CopperTesterON: false, MPOTesterON: false }

const keepDevice = (device: Partial<DeviceInfoModel>): void =>
  setPreProdDeviceInfo({ ...new DeviceInfoModel(), ...device })

const fiberPlan: ConnectPlan = {
  family,
  stages: [
    openLink(),
    findServices(),
    {
      failure: 'Connection error from promise',
      async run(attempt) {
        const { device, calibration } = await readIdentity(
          {
            ...fiberFamily,
            listen() {
              forgetAnswers()
              startNotificationWireMapStatus()
              void startBatteryNotification()
            },
          },
          attempt,
        )
        await attempt.step(DeviceManagerProxy().requestMTU())
        const { DarkVolADCCount, DarkVolADCCount_2, ...rows } = calibration
        setCalibrationDetailInfo({ ...CalibrationDetailInfo, ...rows })
        keepDevice({
          ...device,
          // Its channels have responsivities of their own.
          ...(device.MPOTesterON && { Responsivity_W1: 0, Responsivity_W2: 0 }),
        })
        logTester(loggedFields, PreProdDeviceInfo)
      },
    },
  ],
}

function copperPlan(): ConnectPlan {
  const tester = new CopperTesterManager()
  return {
    family,
    stages: [
      openLink(undefined, tester),
      findServices(),
      {
        failure: 'Copper connection error from promise',
        async run(attempt) {
          void startBatteryNotification({ isTold: false, tester })
          const read = await attempt.step(
            readAll({
              serialNumber: tester.getDeviceSerialNumber(),
              name: tester.getDeviceName(),
              hardwareVersion: tester.getDeviceHardwareVer(),
              uniqueId: tester.getUniqueDeviceMAC(),
              ...(attempt.features.calibration && {
                calibrationTime: tester.getCopperDeviceCalibration(),
              }),
            }),
          )
          await attempt.step(tester.requestMTU())
          const identity = commonIdentity(attempt.peripheral, read)
          keepDevice({
            ...identity,
            Model: 'Copper Tester',
            DeviceType: DeviceType.CUD,
            CopperTesterON: true,
            CopperDeviceType: identity.Name
              ? copperTypeOf(identity.Name)
              : CopperDeviceType.COPPER_POE,
            HardwareVersion: read.hardwareVersion,
            Unique_Device_MAC: xorDecode(read.uniqueId ?? '', Copper_EncryptKey_UniqueDevice),
            CalibrationTime: read.calibrationTime,
          })
          logTester(
            ['SerialNumber', 'HardwareVersion', 'STMVersion', 'DeviceType'],
            PreProdDeviceInfo,
          )
        },
      },
    ],
  }
}

/**
 * Connects a device in the place of the one before. False when it is not connected, and the operator
 * knows that.
 */
export async function testPeripheral(peripheral: BlePeripheral): Promise<boolean> {
  if (connection.read().phase !== 'idle') return false
  const { IsConnected, MacAddress, Name } = PreProdDeviceInfo
  if (IsConnected && MacAddress) noteTester(MacAddress, Name, { isLetGo: true })
  setPreProdDeviceInfo(new DeviceInfoModel())
  const plan = isCopperPeripheral(peripheral) ? copperPlan() : fiberPlan
  const isConnected = await connectWith(plan, peripheral)
  // Who went meanwhile, did so to make room, or was just told as not connected.
  store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
  if (!isConnected) return false
  connection.set(idle)
  new SoundManager().connectedSound()
  return true
}

const instruments: Partial<Record<number, NoxelDeviceType>> = {
  [FiberDeviceType.AT]: NoxelDeviceType.ATF,
  [FiberDeviceType.MM]: NoxelDeviceType.MMF,
}

/** What the device has kept of its calibration, for the file of its tests. Older ones keep none. */
export function readStoredCalibration(device: DeviceInfoModel): CalibrationAllData | null {
  if (!wavelengths.some(wavelength => device[`CALIBRATION_${wavelength}`])) return null
  return {
    isCalibrationPass: true,
    Dark_Volt: device.Dark_Volt,
    Dark_Volt_2: device.Dark_Volt_2,
    CalibrationWLInfo: {
      Calibration_850: storedRow(device, '850'),
      Calibration_1300: storedRow(device, '1300'),
      Calibration_1310: storedRow(device, '1310'),
      Calibration_1550: storedRow(device, '1550'),
    },
    TestInstrument: instruments[device.FiberDeviceType ?? -1] ?? NoxelDeviceType.SMF,
    SerialNumber: device.SerialNumber ?? '',
    LatestCalibrationTime: device.CalibrationDate ?? 0,
  }
}
