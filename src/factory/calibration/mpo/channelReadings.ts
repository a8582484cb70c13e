// What the connected MPO tester counts in its channels at this moment.
import { CurrentDeviceInfo } from '../../../core/current'
import { isMPOWiremap, type MPOFiberEntry } from '../../../core/records'
import { getDeviceNumber } from './deviceNumber'
import { type CalibrationWavelength, calibrationWavelengths, isChannel } from './referenceReadings'

export interface MPOLiveReading {
  adcCount: number
  opAmpGain1: number
  opAmpGain2: number
  /** Volts per ampere. */
  tiaGain?: number
}

export type ChannelReadings = Partial<Record<CalibrationWavelength, MPOLiveReading>>
/** By channel. */
export type ReadingTable = Readonly<Partial<Record<number, ChannelReadings>>>

/** A packet that names no gain has a tiny one there, which would make a huge power of the count. */
function gainOf(value: number | undefined): number {
  const gain = getDeviceNumber(value) ?? 1
  return Math.max(gain, 1)
}

/** Nothing where no light arrives: such a channel counts nothing. */
export function getLiveMPOReading(
  { rawData, NearMeasurement: near, TIA_Gain }: MPOFiberEntry,
  wavelength: CalibrationWavelength,
): MPOLiveReading | undefined {
  const isShort = wavelength === 1310
  const packet = rawData?.main?.waveLength?.[isShort ? 'short' : 'long']
  const [count, gain1, gain2] = isShort
    ? [near?.ADC_Count_Short, near?.OP_AMP_Gain1_Short, near?.OP_AMP_Gain2_Short]
    : [near?.ADC_Count_Long, near?.OP_AMP_Gain1_Long, near?.OP_AMP_Gain2_Long]
  const adcCount = getDeviceNumber(packet?.ADC_count ?? count)
  if (adcCount === undefined || adcCount < 1) return undefined
  return {
    adcCount,
    opAmpGain1: gainOf(packet?.op_amp_gain1 ?? gain1),
    opAmpGain2: gainOf(packet?.op_amp_gain2 ?? gain2),
    tiaGain: getDeviceNumber(rawData?.tia_gain ?? TIA_Gain ?? CurrentDeviceInfo.Tia_Gain_RF),
  }
}

/** The channels that the records speak of. One that has gone dark has an empty entry. */
export function collectMPOLiveReadings(records: unknown): ReadingTable {
  const table: Record<number, ChannelReadings> = {}
  for (const [index, record] of (isMPOWiremap(records) ? records : []).entries()) {
    if (!record) continue
    const channel = getDeviceNumber(
      record.rawData?.main?.fiber_count ?? record.NearMeasurement?.fiberCount ?? index + 1,
    )
    if (!isChannel(channel)) continue
    const found = calibrationWavelengths.flatMap(wavelength => {
      const reading = getLiveMPOReading(record, wavelength)
      return reading ? [[wavelength, reading]] : []
    })
    table[channel] = Object.fromEntries(found)
  }
  return table
}
