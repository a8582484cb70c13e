// Light source, power meter and their calibration.
import type { ValueOf } from '../core/constants'

/**
 * Wavelength labels; records and screens compare by these texts. The automotive tester's long slot
 * holds the smaller number. `DarkVoltage` is no wavelength but a target of the calibration screen.
 */
export const WaveLength = {
  ShortWaveLength_MM: '850',
  LongWaveLength_MM: '1300',
  ShortWaveLength_SM: '1310',
  LongWaveLength_SM: '1550',
  ShortWaveLength_AT: '980',
  LongWaveLength_AT: '850',
  DarkVoltage: 'Dark Voltage',
} as const
export type WaveLength = ValueOf<typeof WaveLength>

/** The tester's index of a wavelength; a text without an index is never sent. */
export const WaveLengthMap: Readonly<Record<string, number | undefined>> = {
  '850': 0,
  '1300': 1,
  '1310': 2,
  '1550': 3,
}

/** From the index that a tester reports for its light source to the label. */
export const LightScource_WL: Readonly<Record<number, string | undefined>> = {
  0: '850',
  1: '1300',
  2: '1310',
  3: '1550',
}

/** Selection of the automatic wavelength of light source and power meter. */
export const Auto = 'Auto'

export const Duty_Cycle_LS = { DutyCycle: 50, simplex_DutyCycle: 1 } as const
