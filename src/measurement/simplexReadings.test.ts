import { beforeEach, expect, test } from 'vitest'
import {
  FiberDeviceType,
  ProfileLimit_Type,
  ProfileType,
  Status,
  UnitOptions,
} from '../core/constants'
import {
  CurrentDeviceInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSimplexSetRefInfo,
} from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, SetRefrenceModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { simplexReadingFrame } from '../packets/instruments'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { getDefaultSimplexProfile, type TestedJob } from './jobLimits'
import { connectedTester } from './setReference'
import {
  isSimplexReading,
  readSimplexLevels,
  simplexPowerMeter,
  simplexSetReference,
} from './simplexReadings'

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
  await DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
})

const measure = (length = '', tested: TestedJob = { job: CurrentProfile }, heard = reading) =>
  simplexPowerMeter(readSimplexLevels(heard), length, tested)

/** The levels of the reading are -36.8179 and -35.3443 dBm. */
function refer(long: number, short: number): void {
  const levels = { Loss_LongWaveLength: long, Loss_ShortWaveLength: short }
  const reference = { NearMeasurement: levels, TakenBy: connectedTester() }
  setSimplexSetRefInfo(Object.assign(new SetRefrenceModel(), reference))
}

test('an amplified reference takes the second dark voltage, a measurement the first', async () => {
  // (8192 × 3.3 / 16384 − 0.02) / 100 and (… − 0.01) / 100
  expect(await simplexSetReference()).toMatchObject({
    Voltage_ShortWaveLength: expect.closeTo(0.0163, 9),
    Temperature: 0,
    ADC_Count_Long: 9000,
  })
  expect(measure().measurement.Voltage_ShortWaveLength).toBeCloseTo(0.0164, 9)
})

test('the loss counts from the own reference at two decimals, the limit by the length', () => {
  refer(-36.004, -34.456)
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  expect(measure('1000').measurement).toMatchObject({
    LengthMeasurement: 304.8,
    Loss_LongWaveLength: expect.closeTo(0.8179, 4),
    Loss_ShortWaveLength: expect.closeTo(0.8843, 4),
    // 0.3048 km at 3.5 dB and two connectors of 0.75 dB.
    FinalLimit_ShortWaveLength: 2.57,
    Margin_ShortWaveLength: expect.closeTo(1.69, 9),
  })
  // Against another tester's levels a bad fiber could pass.
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber: 'M999' })
  expect(measure('1000').measurement.Loss_ShortWaveLength).toBeCloseTo(35.3443, 4)
})

test.each([
  [ProfileType.ATF, 'OM1'],
  [ProfileType.MMF, 'OM1'],
  [ProfileType.SMF, 'OS1'],
  [ProfileType.MPOF, 'OS1'],
])('a simplex test of a job of type %s is stored with limits of its own', (type, grade) => {
  const job = { ...CurrentProfile, ProfileType: type }
  expect(getDefaultSimplexProfile(job)).toMatchObject({
    ProfileName: job.ProfileName,
    Limit: { Name: 'Simplex', Type: grade },
    TestOption: 'Single Fiber',
    ProfileLimit: job.ProfileLimit,
  })
})

const { PASS, FAIL, FAIL_BORDER, INFO } = Status
const { AppCertification, Certification, LossBudget } = ProfileLimit_Type

test.each([
  ['both within the limit', AppCertification, [3, 3], '', undefined, [PASS, PASS], PASS],
  [
    'the long one barely above',
    AppCertification,
    [3, 0.81],
    '',
    undefined,
    [PASS, FAIL_BORDER],
    FAIL_BORDER,
  ],
  [
    'one left open by the application',
    AppCertification,
    [3, '-'],
    '',
    undefined,
    [PASS, INFO],
    PASS,
  ],
  ['one failed and one left open', AppCertification, [0.2, '-'], '', undefined, [FAIL, INFO], FAIL],
  ['a fiber that is too long', AppCertification, [3, 3], '120', 100, [FAIL, FAIL], FAIL],
  ['a budget, whatever the length', LossBudget, [3, 3], '120', 100, [PASS, PASS], PASS],
  ['a limit per km, its length unknown', Certification, [3, 3], '', undefined, ['-', '-'], '-'],
  ['one left open, its length unknown', AppCertification, [3, '-'], '', 100, ['-', INFO], '-'],
  ['one failed, its length unknown', AppCertification, [0.2, 3], '', 100, [FAIL, '-'], FAIL],
  ['a length that is none', Certification, [3, 3], 'long', undefined, ['-', '-'], '-'],
  ['a negative length', LossBudget, [3, 3], '-5', undefined, ['-', '-'], '-'],
] as const)(
  '%s (%s)',
  (_, Type, [short, long], length, maximumLength, [atShort, atLong], verdict) => {
    refer(-36, -34.456)
    const Limit = { ...CurrentProfile.Limit, ShortLoss: short, LongLoss: long }
    const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type }
    const job = { ...CurrentProfile, Limit, ProfileLimit }
    expect(measure(length, { job, maximumLength })).toMatchObject({
      statuses: { short: atShort, long: atLong },
      verdict,
    })
  },
)

test.each(Object.values(ProfileLimit_Type))(
  'without a reference of its own a tester passes no fiber, however strong the light (%s)',
  Type => {
    const Limit = { ...CurrentProfile.Limit, ShortLoss: 50, LongLoss: 50 }
    const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type }
    const measured = () => measure('85', { job: { ...CurrentProfile, Limit, ProfileLimit } })
    setSimplexSetRefInfo(new SetRefrenceModel())
    expect(measured()).toMatchObject({ statuses: { short: '-', long: '-' }, verdict: '-' })
    refer(-36, -34.456)
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber: 'M999' })
    expect(measured().verdict).toBe('-')
  },
)

test('a limit that grows with the length is none before the length is known', () => {
  refer(-36, -34.456)
  expect(measure('').measurement).toMatchObject({
    ActualLoss_ShortWaveLength: 0.88,
    FinalLimit_ShortWaveLength: '-',
    Margin_ShortWaveLength: '-',
  })
})

test.each([
  ['none', 0],
  ['less than the tester sees in the dark', 40],
  ['no more than noise', 51],
])('a wavelength with %s of its light has failed at once, whatever the length', (_, count) => {
  refer(-36, -34.456)
  const measured = (length: string) =>
    measure(length, { job: CurrentProfile }, { ...reading, long_ADC_Count: count })
  expect(measured('')).toMatchObject({ statuses: { short: '-', long: FAIL }, verdict: FAIL })
  expect(measured('100')).toMatchObject({ statuses: { short: PASS, long: FAIL }, verdict: FAIL })
})

test.each([
  ['whole', {}, true],
  ['of a meter that is not ready', { simplex_Status: 3 }, false],
  ['cut after the first wavelength', { long_ADC_Count: undefined }, false],
])('a reading %s', (_, changes, isValid) => {
  expect(isSimplexReading({ ...reading, ...changes } as typeof reading)).toBe(isValid)
})
