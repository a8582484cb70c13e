import { beforeEach, describe, expect, test } from 'vitest'
import {
  DeviceConfigurationType,
  FiberDeviceType,
  ProfileLimit_Type,
  SelectedSetup,
} from '../core/constants'
import { setAppOperation, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, SetRefrenceModel } from '../core/records'
import type { DualEndedData } from '../packets/testData'
import { takeTestedJob } from '../testRun/testedJob'
import {
  calculateDEBDTestResult,
  calculateDEUDTestResult,
  calculateLoopBackTestResult,
} from './fiberResults'
import { gradeDirections } from './grading'
import { loopReading as loop, multimodeTester } from './multimodeFixture'
import { setOwnReference } from './setReference'

// The expected numbers were worked out by a script of its own, from the same inputs.

const multimode = Object.assign(new DeviceInfoModel(), multimodeTester)
const singleMode = Object.assign(new DeviceInfoModel(), {
  ...multimode,
  FiberDeviceType: FiberDeviceType.SM,
  Dark_Volt: 0.05,
  Responsivity_W1: 1.0151,
  Responsivity_W2: 0.8849,
  CALIBRATION_1550: { Offset_Error: 0.1 },
  CALIBRATION_1310: { Offset_Error: 0.2 },
})

const link: DualEndedData = {
  delay: 5150.25,
  adc_Count_LongWL: 12000,
  opampgain1_LongWL: 2,
  opampgain2_LongWL: 1,
  adc_Count_ShortWL: 11000,
  opampgain1_ShortWL: 2,
  opampgain2_ShortWL: 1,
  adc_CountF_LongWL: 10000,
  opampgain1F_LongWL: 1,
  opampgain2F_LongWL: 1,
  adc_CountF_ShortWL: 9000,
  opampgain1F_ShortWL: 1,
  opampgain2F_ShortWL: 1,
  TiaGain_Far: 120_000,
  FarDarkVoltADC: 500,
  batteryStatus: 80,
  temperature_Near: 100,
  temperature_Far: 140,
  Near_Serial_Number: 'S10201',
  Far_Serial_Number: 'S10202',
  Far_Calibration_Date: 1_700_000_000_000,
}

const reference = Object.assign(new SetRefrenceModel(), { Delay: 100 })
const job = CurrentProfile

beforeEach(() => {
  setCurrentSettingsInfo({})
  setCurrentDeviceInfo(multimode)
  reference.NearMeasurement = { Loss_LongWaveLength: -36, Loss_ShortWaveLength: -34.7 }
  setOwnReference({ ...reference, ReferenceSetup: SelectedSetup.LL })
  setCurrentProfile({ ...job, Configuration: DeviceConfigurationType.LL })
})

test.each([
  // Temperature count, measured loss, graded loss and margin at 1300 and 850 nm.
  ['at 40 degrees', 160, [0.5408951, 0.54, 1.11], [0.7703202, 0.77, 1.09]],
  ['without temperature', '', [0.8178951, 0.82, 0.83], [0.6443202, 0.64, 1.22]],
] as const)('a loop %s', async (_, temperature_Near, long, short) => {
  const result = await calculateLoopBackTestResult({ ...loop, temperature_Near }, CurrentProfile)
  const near = result.loopbackNearMes
  expect(result.delay).toBe(512.5)
  expect(near).toMatchObject({
    Voltage_LongWaveLength: expect.closeTo(0.018027441, 9),
    LengthMeasurement: 102.94,
    Loss_LongWaveLength: expect.closeTo(long[0], 6),
    Loss_ShortWaveLength: expect.closeTo(short[0], 6),
    ActualLoss_LongWaveLength: long[1],
    ActualLoss_ShortWaveLength: short[1],
    // 1.5 and 3.5 dB a kilometre and two connectors of 0.75 dB.
    FinalLimit_LongWaveLength: 1.65,
    FinalLimit_ShortWaveLength: 1.86,
    Margin_LongWaveLength: expect.closeTo(long[2], 9),
    Margin_ShortWaveLength: expect.closeTo(short[2], 9),
    OP_AMP_Gain1_Long_M: 10,
    TimeStamp: 1_700_000_000_000,
  })
  expect(near.Temperature_Near).toBe(temperature_Near === '' ? undefined : 40)
})

test('an automotive tester is calibrated as a multimode one; more light than before is a loss too', async () => {
  setCurrentDeviceInfo({ ...multimode, FiberDeviceType: FiberDeviceType.AT })
  reference.NearMeasurement = { Loss_LongWaveLength: -37, Loss_ShortWaveLength: -34.7 }
  setOwnReference({ ...reference, ReferenceSetup: SelectedSetup.LL })
  expect((await calculateLoopBackTestResult(loop, CurrentProfile)).loopbackNearMes).toMatchObject({
    Loss_LongWaveLength: expect.closeTo(-0.4591049, 6),
    ActualLoss_LongWaveLength: 0.46,
    ActualLoss_ShortWaveLength: 0.77,
  })
})

describe('a link from both ends', () => {
  const setRefInfo = {
    Delay: 150,
    NearMeasurement: { Loss_LongWaveLength: -18.9, Loss_ShortWaveLength: -18.4 },
    FarMeasurement: { Loss_LongWaveLength: -16.5, Loss_ShortWaveLength: -16.3 },
  }

  beforeEach(() => {
    setCurrentDeviceInfo(singleMode)
    setCurrentProfile({
      ...CurrentProfile,
      Configuration: DeviceConfigurationType.DEBD,
      Cable: { ...CurrentProfile.Cable, RefractiveIndex1: 1.468 },
      Limit: { ...CurrentProfile.Limit, LongLoss: 1, ShortLoss: 1, EndAdapterLoss: 0.05 },
    })
  })

  test('in one direction: the sent dark voltage is for the near end', async () => {
    const result = await calculateDEUDTestResult(link, CurrentProfile, { setRefInfo })
    expect(result.delay).toBe(5000.25)
    // 1021.14 m by the delay, less 3.33 m for 1.87 dB at the short wavelength.
    const shared = { LengthMeasurement: 1017.81, FinalLimit_LongWaveLength: 1.12 }
    expect(result.dualNearMes).toMatchObject({
      ...shared,
      Temperature_Near: 25,
      Loss_LongWaveLength: expect.closeTo(0.8833833, 6),
      Loss_ShortWaveLength: expect.closeTo(0.8022937, 6),
      ActualLoss_LongWaveLength: 0.88,
      ActualLoss_ShortWaveLength: 0.8,
      Serial_Number: 'S10201',
      Calibration_Date: 0,
    })
    expect(result.dualFarMes).toMatchObject({
      ...shared,
      Temperature_Far: 35,
      Loss_LongWaveLength: expect.closeTo(0.9110452, 6),
      Loss_ShortWaveLength: expect.closeTo(1.0747464, 6),
      ActualLoss_LongWaveLength: 0.91,
      ActualLoss_ShortWaveLength: 1.07,
      OP_AMP_Gain1_Long_R: 1,
      Serial_Number: 'S10202',
      Calibration_Date: 1_700_000_000,
    })
  })

  test('in two directions: each is graded by its own reading', async () => {
    const swapped: DualEndedData = {
      ...link,
      adc_Count_LongWL: 11500,
      adc_Count_ShortWL: 10400,
      adc_CountF_LongWL: 9400,
      adc_CountF_ShortWL: 8600,
    }
    const first = await calculateDEBDTestResult(link, CurrentProfile, { setRefInfo })
    const second = await calculateDEBDTestResult(swapped, CurrentProfile, { setRefInfo })
    const details = gradeDirections(
      {
        F1: first.dualFarMes,
        F2: first.dualNearMes,
        F11: second.dualNearMes,
        F22: second.dualFarMes,
      },
      second.delay,
      takeTestedJob(),
    )
    const graded = Object.entries(details).map(([slot, { LossData, Limit, TestResult }]) => [
      slot.split('_')[0],
      LossData,
      Limit,
      TestResult,
    ])
    expect(graded).toEqual([
      ['F1Short', 1.07, 1.12, 'Pass*'],
      ['F1Long', 0.91, 1.12, 'Pass'],
      ['F2Short', 0.8, 1.12, 'Pass'],
      ['F2Long', 0.88, 1.12, 'Pass'],
      ['F11Short', 1.06, 1.12, 'Pass*'],
      ['F11Long', 1.08, 1.12, 'Pass*'],
      ['F22Short', 1.28, 1.12, 'Fail'],
      ['F22Long', 1.19, 1.12, 'Fail*'],
    ])
  })
})

test('a multimode link is shortened by its loss at the long wavelength', async () => {
  const setRefInfo = {
    Delay: 150,
    NearMeasurement: { Loss_LongWaveLength: -17.6, Loss_ShortWaveLength: -16.8 },
    FarMeasurement: { Loss_LongWaveLength: -16.2, Loss_ShortWaveLength: -15.1 },
  }
  const { dualNearMes, dualFarMes } = await calculateDEUDTestResult(link, CurrentProfile, {
    setRefInfo,
  })
  // 1004.35 m by the delay, less 1.30 m for 2.09 dB.
  expect(dualNearMes).toMatchObject({
    LengthMeasurement: 1003.06,
    ActualLoss_LongWaveLength: 1.28,
    ActualLoss_ShortWaveLength: 0.39,
  })
  expect(dualFarMes).toMatchObject({
    LengthMeasurement: 1003.06,
    ActualLoss_LongWaveLength: 0.81,
    ActualLoss_ShortWaveLength: 0.69,
  })
})

test('a far end without a dark voltage of its own leaves the tester’s', async () => {
  const near = async (FarDarkVoltADC: number | null) =>
    (await calculateDEUDTestResult({ ...link, FarDarkVoltADC }, CurrentProfile)).dualNearMes
  const plain = await near(null)
  // (12000 × 3.3 / 16384 − 0.01) / 2
  expect(plain.Voltage_LongWaveLength).toBeCloseTo(1.2034961, 7)
  expect((await near(0)).Voltage_LongWaveLength).toBe(plain.Voltage_LongWaveLength)
})

test.each([
  [100.5, 0, 0],
  [101, 1, 0.2],
])('a delay of %s ns is %s ns behind a reference of 100 ns', async (delay, rest, length) => {
  const result = await calculateLoopBackTestResult({ ...loop, delay }, CurrentProfile)
  expect(result.delay).toBe(rest)
  expect(result.loopbackNearMes.LengthMeasurement).toBe(length)
})

test('a limit without a value leaves its wavelength open', async () => {
  setCurrentProfile({
    ...CurrentProfile,
    Limit: { ...CurrentProfile.Limit, LongLoss: '-', ShortLoss: 2.5 },
    ProfileLimit: { ...CurrentProfile.ProfileLimit, Type: ProfileLimit_Type.AppCertification },
  })
  const { loopbackNearMes } = await calculateLoopBackTestResult(loop, CurrentProfile)
  expect(loopbackNearMes).toMatchObject({
    Margin_LongWaveLength: '-',
    FinalLimit_ShortWaveLength: 2.5,
    Margin_ShortWaveLength: expect.closeTo(1.73, 9),
  })
})

test('the levels of an MPO reference stand where the losses would', async () => {
  const rows = [{ Offset_Error: 0.1 }, { Offset_Error: 0.3 }]
  const deviceInfo = {
    ...singleMode,
    FiberDeviceType: FiberDeviceType.MPO,
    CALIBRATION_1550: rows,
    CALIBRATION_1310: rows,
  }
  setAppOperation({ performingSetRef: true })
  try {
    const levels = async (mpoChannel: number) => {
      const result = await calculateDEUDTestResult(link, CurrentProfile, {
        deviceInfo,
        isMPO: true,
        mpoChannel,
      })
      return result.dualNearMes.Loss_LongWaveLength
    }
    // 12000 × 3.3 / 16384 / 2 V at 100,000 V/A and 1.02 A/W is -19.26355 dBm.
    expect(await levels(1)).toBeCloseTo(-19.26355 + 0.1, 3)
    expect(await levels(2)).toBeCloseTo(-19.26355 + 0.3, 3)
    expect(await levels(3)).toBeCloseTo(-19.26355, 3)
  } finally {
    setAppOperation({ performingSetRef: false })
  }
})

test('a tester without the calibration row for its wavelengths gives no result', async () => {
  setCurrentDeviceInfo({ ...multimode, CALIBRATION_850: undefined })
  await expect(calculateLoopBackTestResult(loop, CurrentProfile)).rejects.toThrow('no calibration')
})
