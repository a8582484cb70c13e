import { DeviceRole, FiberDeviceType } from '../core/constants'
import { encodeMpoCalibration, mpoCalibrationCharacteristic } from '../packets/calibration'
import { deviceTypeFrame } from '../packets/deviceInfo'
import { toCharacters } from '../packets/frame'
import { fiberAnswers } from './scriptedFiberTester'

const channels = Array.from({ length: 32 }, (_, index) => index + 1)

/** The calibration of one channel, of a time in seconds since the epoch. */
export const calibratedAt = (Calibration_Timestamp: number): number[] => {
  const common = { Reference_Power: 0, ADC_Count: 15_000, Calibration_WaveLength: 0 }
  return encodeMpoCalibration({
    calibration1310: { ...common, Calibration_Timestamp, Offset_Error: -1 },
    calibration1550: { ...common, Calibration_Timestamp, Offset_Error: -1.5 },
  })
}

/** For tests: what a main MPO tester answers to its reads. It has a calibration for each of 32 fibers. */
export const mpoAnswers: Record<string, number[]> = {
  ...fiberAnswers,
  '180A/7711': toCharacters('MPO-3'),
  '180A/7710': [DeviceRole.Main],
  '8800/8820': deviceTypeFrame.encode({ type: FiberDeviceType.MPO }),
  ...Object.fromEntries(
    channels.map(channel => [
      `180A/${mpoCalibrationCharacteristic(channel)}`,
      calibratedAt(1_750_000_000 + channel),
    ]),
  ),
}
