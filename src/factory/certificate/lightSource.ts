// The power of a tester's own light source, from what the tester received of it through a cord.
import { FiberDeviceType } from '../../core/constants'
import type { DeviceInfoModel } from '../../core/records'
import { toDotDecimalString } from '../../i18n/decimals'
import { bleFormula, type Side } from '../../measurement/formulas'
import { bothSides, calibrationOf, getDarkVoltage, readPower } from '../../measurement/opticalPower'
import { type Foreign, toRecord } from '../../platform/documentStore'

/** Testers that get a certificate. */
export type TesterKind = Exclude<FiberDeviceType, typeof FiberDeviceType.MPO>

/** dBm with two decimals and a point. */
export interface LightSourceMeasurements {
  shortPower: string
  longPower: string
}

const pick = (record: Foreign, names: readonly string[]): unknown =>
  names.map(name => record[name]).find(value => value != null)

/** The values of one wavelength as they were found, under whichever name. */
function normalizeSide(record: Foreign, near: Foreign, side: Side) {
  const name = side === 'long' ? 'Long' : 'Short'
  const own = toRecord(record[`${name}WaveLength`] ?? record[`${name}Wavelength`])
  const gain = (stage: 1 | 2): unknown =>
    pick(record, [
      `opampgain${stage}_${name}WL`,
      `OP_AMP_Gain${stage}_${name}_M`,
      `${side}_Opam_Gain${stage}`,
      `Opam_Gain${stage}_${name}`,
    ]) ??
    pick(near, [`OP_AMP_Gain${stage}_${name}_M`]) ??
    pick(own, [`OP_AMP_Gain${stage}`, `opamGain${stage}`])
  return {
    adcCount:
      pick(record, [
        `adc_Count_${name}WL`,
        `ADC_Count_Near${name}`,
        `ADC_Count_${name}`,
        `${side}_ADC_Count`,
      ]) ?? pick(own, ['ADC_Count', `ADC_Count_${name}`, 'adcCount']),
    opamGain1: gain(1),
    opamGain2: gain(2),
    storedLoss: pick(near, [`Loss_${name}WaveLength`, `ActualLoss_${name}WaveLength`]),
  }
}

/** One form for the set references of testers, of this app and of the cloud. */
export function normalizeSetRefData(record: Foreign) {
  const near = toRecord(record.NearMeasurement)
  const temperatures = [
    record.temperature,
    record.Temperature,
    record.temperature_Near,
    near.Temperature,
    near.Temperature_Near,
  ]
  return {
    /** As the tester counts it. */
    temperature: temperatures.map(Number).find(Number.isFinite),
    ...bothSides(side => normalizeSide(record, near, side)),
  }
}

type NormalizedSetRefData = ReturnType<typeof normalizeSetRefData>

/** dBm; the level that was stored when the raw values are incomplete, and else no number. */
export function calculateSetRefPower(
  tester: DeviceInfoModel,
  data: NormalizedSetRefData,
  side: Side,
  kind: TesterKind,
): number {
  const { adcCount, opamGain1, opamGain2, storedLoss } = data[side]
  const stored = Number(storedLoss)
  const isMM = kind !== FiberDeviceType.SM
  if (!calibrationOf(tester, side, isMM)) return stored
  const raw = { count: Number(adcCount), gain1: Number(opamGain1), gain2: Number(opamGain2) }
  const dark = getDarkVoltage(tester, raw.gain1)
  const receiver = {
    darkVoltage: Number.isNaN(dark) ? Number(tester.Dark_Volt) : dark,
    temperature:
      data.temperature === undefined ? 0 : bleFormula.temperatureForPower(data.temperature),
  }
  const { corrected } = readPower(tester, side, raw, receiver, { isMM })
  // What is missing, of the reference or of the tester, has left no number.
  return Number.isNaN(corrected) ? stored : corrected
}

export function calculateLightSourceMeasurements(
  setRefData: object | null,
  tester: DeviceInfoModel,
  kind: TesterKind,
): LightSourceMeasurements | null {
  if (!setRefData) return null
  const data = normalizeSetRefData(toRecord(setRefData))
  const { short, long } = bothSides(side => calculateSetRefPower(tester, data, side, kind))
  if (!Number.isFinite(short) || !Number.isFinite(long)) return null
  return { shortPower: toDotDecimalString(short, 2), longPower: toDotDecimalString(long, 2) }
}

const wavelengths: Readonly<Record<TesterKind, readonly [short: string, long: string]>> = {
  [FiberDeviceType.AT]: ['980nm', '850nm'],
  [FiberDeviceType.SM]: ['1310nm', '1550nm'],
  [FiberDeviceType.MM]: ['850nm', '1300nm'],
}

export function getLightSourceRows(kind: TesterKind, measurements?: LightSourceMeasurements) {
  const [short, long] = wavelengths[kind]
  return [
    { wavelength: short, power: measurements?.shortPower ?? '' },
    { wavelength: long, power: measurements?.longPower ?? '' },
  ]
}
