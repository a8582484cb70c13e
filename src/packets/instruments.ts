import { exactFrame, paddedFrame, uint8, uint16 } from './frame'

// Light source, power meter and their simplex forms. Modes and statuses: 1 on, 0 off.

export interface LightSourceState {
  /** Index of the wavelength. */
  lightSource_WaveLength: number
  lightSource_Mode: number
  lightScource_Duty_Cycle: number
}
export const lightSourceFrame = exactFrame<LightSourceState>({
  lightSource_WaveLength: uint8(0),
  lightSource_Mode: uint8(1),
  lightScource_Duty_Cycle: uint8(2),
})

export interface PowerMeterStatus {
  powerMeter_Status: number
}
export const powerMeterStatusFrame = exactFrame<PowerMeterStatus>({ powerMeter_Status: uint8(1) })

export interface PowerMeterReading extends PowerMeterStatus {
  opam_Gain1: number
  opam_Gain2: number
  adc_Count: number
}
export const powerMeterReadingFrame = exactFrame<PowerMeterReading>({
  powerMeter_Status: uint8(0),
  opam_Gain1: uint8(1),
  opam_Gain2: uint8(2),
  adc_Count: uint16(3),
})

export interface SimplexLightSourceState {
  simplex_LightSource_Mode: number
  simplex_LightScource_Duty_Cycle?: number
}
export const simplexLightSourceFrame = exactFrame<SimplexLightSourceState>({
  simplex_LightSource_Mode: uint8(0),
  simplex_LightScource_Duty_Cycle: uint8(1),
})

export interface SimplexPowerMeterState {
  simplex_PowerMeter_Mode: number
  simplex_PowerMeter_Duty_Cycle?: number
}
export const simplexPowerMeterFrame = exactFrame<SimplexPowerMeterState>({
  simplex_PowerMeter_Mode: uint8(0),
  simplex_PowerMeter_Duty_Cycle: uint8(1),
})

/** Both wavelengths at once. */
export interface SimplexReading {
  simplex_Status: number
  short_Opam_Gain1: number
  short_Opam_Gain2: number
  short_ADC_Count: number
  long_Opam_Gain1: number
  long_Opam_Gain2: number
  long_ADC_Count: number
  /** Milliseconds since the epoch; only in a reading that was asked for. */
  timeStamp?: number
  /** Raw count; absent from testers that don't measure it. */
  temperature?: number
}
export const simplexReadingFrame = exactFrame<SimplexReading>({
  simplex_Status: uint8(0),
  short_Opam_Gain1: uint8(1),
  short_Opam_Gain2: uint8(2),
  short_ADC_Count: uint16(3),
  long_Opam_Gain1: uint8(5),
  long_Opam_Gain2: uint8(6),
  long_ADC_Count: uint16(7),
  temperature: uint16(9),
})

// MPO testers also name the channel, but not in the power-meter readings that they send by
// themselves.

export interface MpoLightSourceState {
  lightSource_WaveLength: number
  lightSource_Mode: number
  lightSource_Channel: number
}
export const mpoLightSourceFrame = paddedFrame<MpoLightSourceState>({
  lightSource_WaveLength: uint8(0),
  lightSource_Mode: uint8(1),
  lightSource_Channel: uint8(2),
})

export interface MpoPowerMeterStatus extends PowerMeterStatus {
  powerMeter_Channel: number
}
export const mpoPowerMeterStatusFrame = paddedFrame<MpoPowerMeterStatus>({
  powerMeter_Channel: uint8(0),
  powerMeter_Status: uint8(1),
})

export interface MpoPowerMeterReading extends PowerMeterReading {
  powerMeter_Channel: number
}
export const mpoPowerMeterReadingFrame = paddedFrame<MpoPowerMeterReading>({
  powerMeter_Channel: uint8(0),
  powerMeter_Status: uint8(1),
  opam_Gain1: uint8(2),
  opam_Gain2: uint8(3),
  adc_Count: uint16(4),
})

/** The tone generator of a copper tester. Frequency and wire are codes of its screen. */
export interface ToneGeneratorState {
  status: number
  frequency: number
  wireOn?: number
}
const toneGeneratorFrame = exactFrame<ToneGeneratorState>({
  status: uint8(0),
  frequency: uint8(1),
  wireOn: uint8(2),
})
export const decodeToneGenerator = (bytes: readonly number[]): ToneGeneratorState => ({
  ...{ status: 0, frequency: 0 },
  ...toneGeneratorFrame.decode(bytes),
})
export const encodeToneGenerator = toneGeneratorFrame.encode
