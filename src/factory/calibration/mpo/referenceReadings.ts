// What a golden device measures in each of its channels, by which others are calibrated.

/** Nanometres. */
export const calibrationWavelengths = [1310, 1550] as const
export type CalibrationWavelength = (typeof calibrationWavelengths)[number]

/** Of the MPO plug that is calibrated. */
export const CHANNELS = 16

export const isChannel = (channel: number | undefined): channel is number =>
  Number.isInteger(channel) && channel! >= 1 && channel! <= CHANNELS

export const isCalibrationWavelength = (value: unknown): value is CalibrationWavelength =>
  calibrationWavelengths.some(wavelength => wavelength === value)

export interface ReferenceReading {
  channelNumber: number
  wavelength: CalibrationWavelength
  /** dBm that the tester has to measure. */
  referencePower: number
}

type Place = Pick<ReferenceReading, 'channelNumber' | 'wavelength'>

export const getReadingKey = ({ channelNumber, wavelength }: Place): string =>
  `${channelNumber}-${wavelength}`

/** Both ends belong to it. */
export interface MPOCalibrationRange {
  minLimit: number
  maxLimit: number
}

export const isInRange = (value: number, { minLimit, maxLimit }: MPOCalibrationRange): boolean =>
  value >= minLimit && value <= maxLimit

/** dBm that a bench can have measured. */
export const possiblePower: MPOCalibrationRange = { minLimit: -100, maxLimit: 20 }

/** Nothing when there is no such reading. */
export const toReference = (
  wavelength: number | undefined,
  channelNumber: number | undefined,
  referencePower: number | undefined,
): ReferenceReading | undefined =>
  isCalibrationWavelength(wavelength) &&
  isChannel(channelNumber) &&
  referencePower !== undefined &&
  isInRange(referencePower, possiblePower)
    ? { wavelength, channelNumber, referencePower }
    : undefined

/** By channel and wavelength; of several readings of one place the last counts. */
export function arrange<Row extends Place>(rows: readonly Row[]): Row[] {
  const latest = new Map(rows.map(row => [getReadingKey(row), row]))
  return [...latest.values()].sort(
    (one, other) => one.channelNumber - other.channelNumber || one.wavelength - other.wavelength,
  )
}

/** The readings of each channel, as a card shows them. */
export function groupByChannel<Row extends Place>(rows: readonly Row[]): Row[][] {
  const cards = new Map<number, Row[]>()
  for (const row of rows) {
    cards.set(row.channelNumber, [...(cards.get(row.channelNumber) ?? []), row])
  }
  return [...cards.values()]
}
