// The calibrated testers by which others are calibrated, as the cloud has them.
import { formatTimeStamp } from '../../../core/times'
import { type Foreign, toRecord } from '../../../platform/documentStore'
import { openMakersCloud } from '../../makersCloud'
import { findField, getDeviceNumber } from './deviceNumber'
import { arrange, type ReferenceReading, toReference } from './referenceReadings'

export interface GoldenRow extends ReferenceReading {
  goldenADCCount?: number
  goldenDeviceSerialNumber: string
}

export interface GoldenDevice {
  /** Of its document. */
  id: string
  serialNumber: string
  /** As the phone writes times; "--" when it is not known. */
  lastCalibrated: string
  /** Once it has been chosen. */
  rows?: readonly GoldenRow[]
}

const COLLECTION = 'mpoGoldenDevices'

const names = {
  channel: ['channel', 'channels', 'fiber', 'fibers'],
  wavelength: ['wavelength', 'wavelengthnm', 'wave', 'wavelenght'],
  power: ['powerreading', 'power', 'dbm', 'reading', 'value'],
  adcCount: ['adccount', 'adc'],
}

const describeTime = (time: unknown): string => {
  const isTime = time instanceof Date || typeof time === 'string' || typeof time === 'number'
  return (isTime && formatTimeStamp(time instanceof Date ? time.getTime() : time)) || '--'
}

export function buildGoldenDeviceOption(id: string, fields: Foreign): GoldenDevice {
  const serialNumber = String(fields.serialNumber || id).trim()
  return { id, serialNumber, lastCalibrated: describeTime(fields.updatedAt) }
}

export function buildGoldenDevice(id: string, fields: Foreign): GoldenDevice {
  const option = buildGoldenDeviceOption(id, fields)
  const stored = Array.isArray(fields.readings) ? fields.readings.map(toRecord) : []
  const found = stored.flatMap(reading => {
    const read = (field: keyof typeof names) =>
      getDeviceNumber(findField(reading, names[field]), { keepsNul: true })
    const reference = toReference(read('wavelength'), read('channel'), read('power'))
    if (!reference) return []
    return {
      ...reference,
      goldenADCCount: read('adcCount'),
      goldenDeviceSerialNumber: option.serialNumber,
      updatedAt: reading.updatedAt,
    }
  })
  const rows = arrange(found)
  const time = fields.updatedAt ?? rows.at(-1)?.updatedAt
  return { ...option, lastCalibrated: describeTime(time), rows }
}

export async function listGoldenDevices(): Promise<GoldenDevice[]> {
  const found = await openMakersCloud().list(COLLECTION)
  return found.map(({ id, fields }) => buildGoldenDeviceOption(id, fields))
}

/** With its readings. */
export async function readGoldenDevice(id: string): Promise<GoldenDevice> {
  const fields = await openMakersCloud().read(COLLECTION, id)
  if (!fields) throw new Error('Selected golden device was not found in Firestore.')
  return buildGoldenDevice(id, fields)
}
