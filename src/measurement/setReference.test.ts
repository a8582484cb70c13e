import { beforeEach, describe, expect, test } from 'vitest'
import {
  DeviceConfigurationType,
  FiberDeviceType,
  JumperType,
  SelectedSetup,
} from '../core/constants'
import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSetRefDetailInfo,
} from '../core/current'
import { DeviceInfoModel, type SetRefFarMeasurement, SetRefrenceModel } from '../core/records'
import type { DualEndedData } from '../packets/testData'
import { getMPODeviceSetRefData } from './mpoReference'
import {
  findReference,
  formulaCalFar,
  getFiberSetReference,
  getMPOSetReferences,
  getReferenceSetup,
  isReferenceCableTooLong,
  isReferencePowerLow,
  setOwnReference,
} from './setReference'

const offset = (Offset_Error: number) => ({ Offset_Error })

beforeEach(() => {
  setCurrentSettingsInfo({ isPowerUsingTemperature: true })
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      FiberDeviceType: FiberDeviceType.MM,
      Ref_Voltage: 3.3,
      ADC_Resolution: 14,
      Tia_Gain_RF: 100_000,
      Responsivity_W1: 0.5,
      Responsivity_W2: 0.5,
      Dark_Volt: 0.01,
      CALIBRATION_850: offset(0.5),
      CALIBRATION_1300: offset(0.5),
    }),
  )
})

const reading: DualEndedData = {
  adc_Count_LongWL: 8192,
  opampgain1_LongWL: 10,
  opampgain2_LongWL: 10,
  adc_Count_ShortWL: 8192,
  opampgain1_ShortWL: 10,
  opampgain2_ShortWL: 10,
  adc_CountF_LongWL: 8192,
  opampgain1F_LongWL: 10,
  opampgain2F_LongWL: 10,
  adc_CountF_ShortWL: 8192,
  opampgain1F_ShortWL: 10,
  opampgain2F_ShortWL: 10,
  TiaGain_Far: 100_000,
  batteryStatus: 1,
  temperature_Near: 160,
  temperature_Far: '',
  Near_Serial_Number: 'NoXMM-2000042',
  Far_Serial_Number: null,
  delay: 12,
  timeStamp: 1_700_000_000_000,
}

test('a reference keeps the levels of both ends, corrected for their own temperature', async () => {
  const reference = await formulaCalFar({ ...reading, FarDarkVoltADC: 0 })
  expect(reference).toMatchObject({ delay: 12, timeStamp: 1_700_000_000_000 })
  expect(reference.dualNearMes).toMatchObject({
    Voltage_LongWaveLength: expect.closeTo(0.0164),
    CorrectedPower_Without_Temperature_ShortWaveLength: expect.closeTo(-34.3413, 3),
    Loss_ShortWaveLength: expect.closeTo(-34.4673, 3),
    Loss_LongWaveLength: expect.closeTo(-34.0643, 3),
    Temperature: 40,
    Serial_Number: 'NoXMM-2000042',
  })
  expect(reference.dualFarMes).toMatchObject({
    Loss_ShortWaveLength: expect.closeTo(-34.3413, 3),
    Loss_LongWaveLength: expect.closeTo(-34.3413, 3),
    Temperature: 0,
  })
})

test('the far tester’s dark voltage is kept for reports', async () => {
  await formulaCalFar({ ...reading, FarDarkVoltADC: 1000 })
  expect(CalibrationDetailInfo.DarkVolADCCountFar).toBe(1000)
  expect(CurrentDeviceInfo.Dark_Volt).toBe(0.01)
})

test('an MPO tester of the newer kind counts its temperature in its own way', async () => {
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, MPOTesterON: true })
  const data = { ...reading, temperature_Near: 65280, Near_HardWare_Version: '2.3' }
  expect((await formulaCalFar(data)).dualNearMes.Temperature).toBe(-2)
})

describe('a reference', () => {
  test.each([
    [
      'with a chosen set-up',
      { ReferenceSetup: SelectedSetup.LL, FarMeasurement: { Temperature: 1 } },
      'Loopback',
    ],
    ['of two ends', { FarMeasurement: { Loss_LongWaveLength: -3 } }, 'Dual Ended'],
    ['that was never taken', new SetRefrenceModel(), 'Loopback'],
    ['that is missing', undefined, 'Loopback'],
  ])('%s is %3$s', (_, reference, setup) => expect(getReferenceSetup(reference)).toBe(setup))

  test.each([
    [{ Delay: 300 }, undefined, false],
    [{ Delay: 300.5 }, undefined, true],
    [{ Delay: 350 }, SelectedSetup.DE, false],
    [{ Delay: 401 }, SelectedSetup.DE, true],
    [{}, undefined, false],
  ])('%j as %s has too long a cord: %s', (reference, setup, isTooLong) =>
    expect(isReferenceCableTooLong(reference, setup)).toBe(isTooLong),
  )
})

const { MM, SM, AT, MPO } = FiberDeviceType
const end = (short?: number, long?: number): SetRefFarMeasurement => ({
  Loss_ShortWaveLength: short,
  Loss_LongWaveLength: long,
})
test.each<[string, FiberDeviceType, (SetRefFarMeasurement | undefined)[], boolean]>([
  ['as weak as multimode may be', MM, [end(-26, -20)], false],
  ['weaker', AT, [end(-26.01, -20)], true],
  ['as weak as single-mode may be', SM, [end(-7, -7), end(-7, -7)], false],
  ['weak at the far end only', MPO, [end(-5, -5), end(-5, -7.1)], true],
  ['not measured', SM, [end(), undefined], false],
])('a reference that is %s', (_, tester, ends, isLow) => {
  expect(isReferencePowerLow(ends, tester)).toBe(isLow)
})

test('a fiber reference and those of MPO testers are kept side by side, and never mixed', () => {
  const ofMpo = [{ TimeStamp: 7 }]
  setSetRefDetailInfo({ 'AA:02': ofMpo })
  setOwnReference({ TimeStamp: 8, NearMeasurement: {}, ReferenceSetup: SelectedSetup.LL })
  expect(getMPODeviceSetRefData('AA:02')).toEqual(ofMpo)
  const reference = findReference({
    Configuration: DeviceConfigurationType.LL,
    JumperMethod: JumperType.ONEJUMPER,
  })
  expect(Object.keys(reference ?? {})).toEqual([
    'TimeStamp',
    'NearMeasurement',
    'ReferenceSetup',
    'TakenBy',
  ])
})

test('fiber and MPO references are told apart', () => {
  const taken = [{ TimeStamp: 70 }]
  const fiber = Object.assign(new SetRefrenceModel(), { Delay: 12 })
  setSetRefDetailInfo(fiber)
  expect(getFiberSetReference().Delay).toBe(12)
  expect(getMPOSetReferences()).toEqual({})
  setSetRefDetailInfo({ ...getMPOSetReferences(), AABB: taken })
  expect(getFiberSetReference().Delay).toBe(0)
  expect(getMPOSetReferences()).toEqual({ AABB: taken })
})
