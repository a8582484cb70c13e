/*
 * Checks how the powers of a light source are derived from a reference, whichever form the
 * reference has. The expected levels are computed here by a separate formula, `level`, and
 * compared as texts with two decimals. One tester with a different offset for each wavelength
 * serves throughout, and single tests change just the value they are about.
 */
import { beforeEach, expect, test } from 'vitest'
import { FiberDeviceType } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { calculateLightSourceMeasurements, getLightSourceRows } from './lightSource'

const { AT, MM, SM } = FiberDeviceType

/**
 * The four offsets all differ, so taking the wrong wavelength shows up as a shift of at least 1
 * dB.
 */
const tester: DeviceInfoModel = Object.assign(new DeviceInfoModel(), {
  Ref_Voltage: 0.8,
  ADC_Resolution: 14,
  Dark_Volt: 0.14,
  Dark_Volt_2: 0.1,
  Tia_Gain_RF: 40_200,
  Responsivity_W1: 0.8,
  Responsivity_W2: 0.5,
  CALIBRATION_850: { Offset_Error: 1 },
  CALIBRATION_1300: { Offset_Error: 2 },
  CALIBRATION_1310: { Offset_Error: 3 },
  CALIBRATION_1550: { Offset_Error: 4 },
})

/** As a tester sends it: 30 degrees, at which powers need no correction. */
const loop = {
  adc_Count_LongWL: 12_000,
  opampgain1_LongWL: 1,
  opampgain2_LongWL: 1,
  adc_Count_ShortWL: 9000,
  opampgain1_ShortWL: 1,
  opampgain2_ShortWL: 1,
  temperature_Near: 120,
}
/** Watts of the loop by hand: (count * 0.8 / 2^14 - dark) / gains / 40200 / responsivity. */
const level = (count: number, responsivity: number, { dark = 0.14, gains = 1 } = {}): number =>
  10 * Math.log10(((count * 0.8) / 16_384 - dark) / gains / 40_200 / responsivity / 0.001)
/**
 * By hand: 12000 * 0.8 / 16384 is 0.5859 V, less 0.14 leaves 0.4459 V. Divided by 40200 and 0.8
 * that is about 0.01387 mW, or -18.58 dBm.
 */
const long = level(12_000, 0.8)
/**
 * The same way, 0.4395 V less 0.14 is 0.2995 V, which at a responsivity of 0.5 makes about -18.27
 * dBm.
 */
const short = level(9000, 0.5)

/**
 * Gives the short wavelength first and the long one second, or null when nothing could be
 * calculated.
 */
const measure = (data: object, kind: typeof AT | typeof MM | typeof SM = MM) => {
  const found = calculateLightSourceMeasurements(data, tester, kind)
  return found && [found.shortPower, found.longPower]
}
const texts = (...levels: number[]) => levels.map(value => value.toFixed(2))

beforeEach(() => {
  useMemoryPlatform()
  // Correction by temperature is on unless a test turns it off. The loop is at 30 degrees, where
  // it makes no difference.
  setCurrentSettingsInfo({ isPowerUsingTemperature: true })
})

test.each([
  ['multimode', MM, 1, 2],
  ['automotive', AT, 1, 2],
  ['single-mode', SM, 3, 4],
])('a %s tester has the offsets of its own wavelengths', (_, kind, shortOffset, longOffset) => {
  // For multimode this is -18.27 + 1 = -17.27 and -18.58 + 2 = -16.58; for single-mode it is
  // -15.27 and -14.58.
  expect(measure(loop, kind)).toEqual(texts(short + shortOffset, long + longOffset))
})

test.each<[string, object]>([
  [
    'a set reference of the app',
    {
      ADC_Count_NearLong: 12_000,
      ADC_Count_NearShort: '9000',
      OP_AMP_Gain1_Short_M: 1,
      OP_AMP_Gain2_Short_M: 1,
      NearMeasurement: { OP_AMP_Gain1_Long_M: 1, OP_AMP_Gain2_Long_M: 1 },
    },
  ],
  [
    'a power-meter reading',
    {
      long_ADC_Count: 12_000,
      long_Opam_Gain1: 1,
      long_Opam_Gain2: 1,
      short_ADC_Count: 9000,
      short_Opam_Gain1: 1,
      short_Opam_Gain2: 1,
    },
  ],
  [
    'a record for each wavelength',
    {
      LongWaveLength: { ADC_Count: 12_000, OP_AMP_Gain1: 1, OP_AMP_Gain2: 1 },
      ShortWavelength: { adcCount: 9000, opamGain1: 1, opamGain2: 1 },
    },
  ],
  [
    'counts without gains, with the levels of then',
    {
      ADC_Count_NearLong: 1,
      ADC_Count_NearShort: 1,
      NearMeasurement: { Loss_LongWaveLength: long + 2, ActualLoss_ShortWaveLength: short + 1 },
    },
  ],
])('%s is read', (_, data) => {
  // All forms describe the same light, so one result fits them all. In the last row the counts of
  // 1 lie far below the dark voltage and must not be used; its levels already include the offsets.
  expect(measure(data)).toEqual(texts(short + 1, long + 2))
})

// The raw temperature is in quarters of a degree: 160 is 40 degrees, ten above the neutral 30,
// which lowers the power by 0.126 dB.
test.each<[string, number | string | null, boolean, number]>([
  ['40 degrees', 160, true, -0.126],
  ['40 degrees, which the user leaves out', 160, false, 0],
  ['no temperature, sent as an empty text', '', true, 0],
])('at %s', (_, temperature_Near, isPowerUsingTemperature, correction) => {
  setCurrentSettingsInfo({ isPowerUsingTemperature })
  // A second temperature that must not be used, not even when the tester's own is an empty text.
  // The last row would otherwise show a correction.
  const NearMeasurement = { Temperature: 400 }
  const [found] = measure({ ...loop, temperature_Near, NearMeasurement })!
  expect(found).toBe((short + 1 + correction).toFixed(2))
})

test('amplified light has a dark voltage of its own, where the tester tells it', () => {
  // A first gain of 4 makes the light amplified. The dark voltage is then 0.1 instead of 0.14,
  // which leaves 0.3395 V to be divided by the gain.
  const amplified = { ...loop, opampgain1_ShortWL: 4 }
  const first = (own: Partial<DeviceInfoModel>) =>
    calculateLightSourceMeasurements(amplified, { ...tester, ...own }, MM)?.shortPower
  // Without a second dark voltage the first one serves for amplified light as well.
  expect([first({}), first({ Dark_Volt_2: undefined })]).toEqual(
    texts(
      level(9000, 0.5, { dark: 0.1, gains: 4 }) + 1,
      level(9000, 0.5, { dark: 0.14, gains: 4 }) + 1,
    ),
  )
})

// One missing part is enough to lose both powers, as a half-filled result is not given. In the
// last row the formula would yield about +10.45 dBm for the long wavelength, and that too has to
// end in null.
test.each<[string, object | null, Partial<DeviceInfoModel>]>([
  ['no reference', null, {}],
  ['an empty reference', {}, {}],
  ['one wavelength only', { ...loop, adc_Count_LongWL: undefined }, {}],
  ['a tester without calibration', loop, { CALIBRATION_850: undefined }],
  ['a tester whose responsivity is next to nothing', loop, { Responsivity_W1: 0.001 }],
])('%s gives no measurements', (_, data, own) => {
  expect(calculateLightSourceMeasurements(data, { ...tester, ...own }, MM)).toBeNull()
})

test('the wavelengths have the names of the tester', () => {
  const powers = { shortPower: '-20.10', longPower: '-21.00' }
  const rows = ([MM, SM, AT] as const).map(kind =>
    getLightSourceRows(kind, powers).map(({ wavelength, power }) => `${wavelength} ${power}`),
  )
  // For AT the rows read 980nm and 850nm, although its powers take the offsets of the 850 and 1300
  // calibrations, as tested above.
  expect(rows).toEqual([
    ['850nm -20.10', '1300nm -21.00'],
    ['1310nm -20.10', '1550nm -21.00'],
    ['980nm -20.10', '850nm -21.00'],
  ])
  // Without measurements the rows are still there, with empty powers.
  expect(getLightSourceRows(MM).map(({ power }) => power)).toEqual(['', ''])
})
