// What the cloud keeps of each calibrated MPO tester, under its serial number.
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../../core/current'
import {
  CloudDatabaseError,
  type Foreign,
  isDocumentId,
  SERVER_TIME,
  toRecord,
} from '../../../platform/documentStore'
import { getCleanDeviceSerialNumber } from '../../../tester/mpoCalibration'
import { openMakersCloud } from '../../makersCloud'
import { describeMissingSerial } from '../../missingSerial'
import type { BenchTexts } from './benchTexts'
import { getDeviceNumber } from './deviceNumber'
import type { GoldenRow } from './goldenDevices'
import type { ReferenceReading } from './referenceReadings'

/** What a channel was given, and from what it was computed. */
export interface WrittenReading<Row extends ReferenceReading = ReferenceReading> {
  row: Row
  adcCount: number
  /** dB. */
  offsetError: number
  /** dBm. */
  calculatedPower: number
}

const cleaned = (text: unknown): string =>
  String(text ?? '')
    .replaceAll('\0', '')
    .trim()

export const getConnectedDeviceSerialNumber = (): string =>
  cleaned(getCleanDeviceSerialNumber(CurrentDeviceInfo))

/** Why nothing can be kept of the connected tester; nothing when it can. */
export function findSerialFault(texts: BenchTexts): string | undefined {
  const serialNumber = getConnectedDeviceSerialNumber()
  if (isDocumentId(serialNumber)) return undefined
  if (serialNumber) return `${serialNumber}: ${new CloudDatabaseError('bad-id').message}`
  return describeMissingSerial(texts)
}

/** One reading for each channel and wavelength, in their order; the added ones take their places. */
export function mergeReadings(stored: unknown, added: readonly Foreign[]): Foreign[] {
  const readings = new Map<string, { place: readonly number[]; reading: Foreign }>()
  for (const entry of [...(Array.isArray(stored) ? stored : []), ...added]) {
    const reading = toRecord(entry)
    const place = [getDeviceNumber(reading.channel), getDeviceNumber(reading.wavelength)]
    if (place.includes(undefined)) continue
    readings.set(place.join('-'), { place: place as number[], reading })
  }
  return [...readings.values()]
    .sort(({ place: [a = 0, b = 0] }, { place: [c = 0, d = 0] }) => a - c || b - d)
    .map(({ reading }) => reading)
}

const basics = ({ row, adcCount }: WrittenReading) => ({
  channel: row.channelNumber,
  wavelength: row.wavelength,
  powerReading: row.referencePower,
  adcCount,
})

/** Real testers would be calibrated by what a simulated one leaves there. */
const isSimulated = (): boolean => CurrentSettingsInfo.demoMode === true

/** Adds readings to those that the cloud has of the connected tester. */
async function addReadings(collection: string, identity: Foreign, added: readonly Foreign[]) {
  if (isSimulated()) return
  const serialNumber = getConnectedDeviceSerialNumber()
  await openMakersCloud().update(collection, serialNumber, stored => ({
    serialNumber,
    ...identity,
    readings: mergeReadings(stored?.readings, added),
    ...(!stored && { createdAt: SERVER_TIME }),
    updatedAt: SERVER_TIME,
  }))
}

/** Makes the connected tester a golden device, by which others can be calibrated. */
export const saveMPOGoldenDeviceReadings = (written: readonly WrittenReading[]): Promise<void> =>
  addReadings(
    'mpoGoldenDevices',
    { deviceMacAddress: CurrentDeviceInfo.MacAddress?.trim() || null },
    written.map(reading => ({ ...basics(reading), updatedAt: new Date() })),
  )

const DEVICES = 'mpoDevices'

const addressOf = ({ MacAddress, Unique_Device_MAC }: typeof CurrentDeviceInfo) => ({
  macAddress: cleaned(MacAddress || Unique_Device_MAC),
})

export const buildMPODUTReadingPayload = (written: WrittenReading<GoldenRow>): Foreign => ({
  ...basics(written),
  offsetError: written.offsetError,
  calculatedPower: written.calculatedPower,
  goldenDeviceSerialNumber: written.row.goldenDeviceSerialNumber,
  updatedAt: new Date(),
})

export const saveMPODUTReading = (written: WrittenReading<GoldenRow>): Promise<void> =>
  addReadings(DEVICES, addressOf(CurrentDeviceInfo), [buildMPODUTReadingPayload(written)])

/** All that was written in one run, in place of what the cloud has. */
export async function saveMPODUTReadingsBatch(
  written: readonly WrittenReading<GoldenRow>[],
): Promise<void> {
  if (isSimulated()) return
  const serialNumber = getConnectedDeviceSerialNumber()
  await openMakersCloud().merge(DEVICES, serialNumber, {
    serialNumber,
    ...addressOf(CurrentDeviceInfo),
    readings: mergeReadings([], written.map(buildMPODUTReadingPayload)),
    updatedAt: SERVER_TIME,
  })
}
