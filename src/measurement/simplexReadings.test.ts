import { beforeEach, expect, test } from 'vitest'
import { FiberDeviceType, ProfileLimit_Type, ProfileType, UnitOptions } from '../core/constants'
import {
  CurrentDeviceInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSimplexSetRefInfo,
  setTRCInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, SetRefrenceModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { simplexReadingFrame } from '../packets/instruments'
import { useMemoryPlatform } from '../platform/memory'
import { takeTestedJob } from '../testRun/testedJob'
import { DefaultSimplexProfile, prepareSimplexTest, setDefaultSimplexProfile } from './jobLimits'
import { connectedTester } from './setReference'
import { simplexPowerMeter, simplexSetReference } from './simplexReadings'

const reading = {
  simplex_Status: 1,
  short_Opam_Gain1: 10,
  short_Opam_Gain2: 10,
  short_ADC_Count: 8192,
  long_Opam_Gain1: 10,
  long_Opam_Gain2: 10,
  long_ADC_Count: 9000,
  temperature: 0,
}

beforeEach(async () => {
  const { ble } = useMemoryPlatform()
  ble.respond('read 6600/6646', simplexReadingFrame.encode(reading))
  setCurrentSettingsInfo({})
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      FiberDeviceType: FiberDeviceType.MM,
      Ref_Voltage: 3.3,
      ADC_Resolution: 14,
      Dark_Volt: 0.01,
      Dark_Volt_2: 0.02,
      Tia_Gain_RF: 100_000,
      Responsivity_W1: 0.95,
      Responsivity_W2: 0.53,
      CALIBRATION_1300: { Offset_Error: 0.4 },
      CALIBRATION_850: { Offset_Error: -0.25 },
    }),
  )
  setCurrentProfile({ ...CurrentProfile, ISTRCON: false })
  setDefaultSimplexProfile(CurrentProfile)
  await DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
})

test('an amplified reference takes the second dark voltage, a measurement the first', async () => {
  // (8192 × 3.3 / 16384 − 0.02) / 100 and (… − 0.01) / 100
  expect(await simplexSetReference(true)).toMatchObject({
    Voltage_ShortWaveLength: expect.closeTo(0.0163, 9),
    Temperature: 0,
    ADC_Count_Long: 9000,
  })
  expect(await simplexPowerMeter(0, true, takeTestedJob())).toMatchObject({
    Voltage_ShortWaveLength: expect.closeTo(0.0164, 9),
  })
})

test('the loss counts from the reference at two decimals, the limit by the given length', async () => {
  setSimplexSetRefInfo(
    Object.assign(new SetRefrenceModel(), {
      NearMeasurement: {
        Loss_LongWaveLength: -36.004,
        Loss_ShortWaveLength: -34.456,
        TakenBy: connectedTester(),
      },
    }),
  )
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  // The levels are -36.8179 and -35.3443 dBm.
  expect(await simplexPowerMeter('1000', true, takeTestedJob())).toMatchObject({
    LengthMeasurement: 304.8,
    Loss_LongWaveLength: expect.closeTo(0.8179, 4),
    Loss_ShortWaveLength: expect.closeTo(0.8843, 4),
    // 0.3048 km at 3.5 dB and two connectors of 0.75 dB.
    FinalLimit_ShortWaveLength: 2.57,
    Margin_ShortWaveLength: expect.closeTo(1.69, 9),
  })
  // Against another tester's levels a bad fiber could pass.
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber: 'M999' })
  expect(await simplexPowerMeter('1000', true, takeTestedJob())).toMatchObject({
    Loss_ShortWaveLength: expect.closeTo(35.3443, 4),
  })
})

test.each([
  [ProfileType.ATF, true, 'OM1', ProfileLimit_Type.Certification],
  [ProfileType.MMF, false, 'OM1', ProfileLimit_Type.AppCertification],
  [ProfileType.SMF, false, 'OS1', ProfileLimit_Type.AppCertification],
  [ProfileType.MPOF, true, 'OS1', ProfileLimit_Type.Certification],
])('a simplex test of a job of type %s, its length known: %s', (type, isKnown, grade, kind) => {
  const job = { ...CurrentProfile, ProfileType: type }
  prepareSimplexTest(job, isKnown)
  expect(DefaultSimplexProfile).toMatchObject({
    ProfileName: job.ProfileName,
    Limit: { Name: 'Simplex', Type: grade },
    TestOption: 'Single Fiber',
    ProfileLimit: { ...job.ProfileLimit, Type: kind },
  })
})

test('the kind of limit is that of the simplex job, and a cord has its own', async () => {
  prepareSimplexTest(CurrentProfile, false)
  expect(await simplexPowerMeter('', true, takeTestedJob())).toMatchObject({
    FinalLimit_ShortWaveLength: 3.5,
  })
  setTRCInfo({ ShortWL: 0.3, LongWL: 0.2 })
  setCurrentProfile({ ...CurrentProfile, ISTRCON: true })
  expect(await simplexPowerMeter(10, true, takeTestedJob())).toMatchObject({
    FinalLimit_ShortWaveLength: 0.3,
    FinalLimit_LongWaveLength: 0.2,
  })
})
