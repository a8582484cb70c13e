import { DELAY_MULTIPLIER } from '../core/constants'
import {
  absent,
  decode,
  encode,
  extent,
  float32,
  type Layout,
  mapped,
  milliseconds,
  nonZero,
  uint8,
  uint16,
  uint32,
  version,
} from './frame'
import { serialNumber } from './serialNumber'

/** The tester's own reading. Counts and gains are raw; a delay is in nanoseconds. */
interface NearReading {
  adc_Count_LongWL: number
  delay: number
  opampgain1_LongWL: number
  opampgain2_LongWL: number
  adc_Count_ShortWL: number
  opampgain1_ShortWL: number
  opampgain2_ShortWL: number
}

/** Temperatures are counts, or the empty text from testers that don't measure them. */
interface Temperatures {
  temperature_Near: number | ''
  temperature_Far: number | ''
}

interface MeasuringTime {
  /** Milliseconds. */
  timeStamp?: number
  /** The tester does not say when it measured: the time is the phone's. */
  isReceptionTime?: true
}

/** Result of a loopback test or set reference. */
export interface LoopbackData extends NearReading, Temperatures, MeasuringTime {}

/** The reading of the tester at the far end. */
export interface FarReading {
  adc_CountF_LongWL: number
  opampgain1F_LongWL: number
  opampgain2F_LongWL: number
  /** Percent. */
  batteryStatus: number
  adc_CountF_ShortWL: number
  opampgain1F_ShortWL: number
  opampgain2F_ShortWL: number
  TiaGain_Far: number
}

/** Null until the connected tester's firmware is new enough to send them. */
interface TesterIdentities {
  Near_HardWare_Version: string | null
  Near_STM_Version: string | null
  Near_Serial_Number: string | null
  Near_NRF_Version: string | null
  /** Seconds since the epoch. */
  Near_Calibration_Date: number | null
  Far_HardWare_Version: string | null
  Far_STM_Version: string | null
  Far_Serial_Number: string | null
  Far_NRF_Version: string | null
  Far_Calibration_Date: number | null
}

/** Result of a dual-ended test or set reference. */
export interface DualEndedData
  extends NearReading,
    FarReading,
    Temperatures,
    MeasuringTime,
    Partial<TesterIdentities> {
  FarDarkVoltADC?: number | null
}

/** Tests and set references send the same data. */
export type TestData = LoopbackData | DualEndedData

/** Whether a test-data packet of this length carries temperatures. */
export const isTemperature = (length: number): boolean => length !== 12 && length !== 25

const delay = mapped(
  float32(0),
  raw => raw * DELAY_MULTIPLIER,
  nanoseconds => nanoseconds / DELAY_MULTIPLIER,
)

const near: Layout<NearReading> = {
  adc_Count_LongWL: nonZero(uint16(4)),
  delay,
  opampgain1_LongWL: nonZero(uint8(6)),
  opampgain2_LongWL: nonZero(uint8(7)),
  adc_Count_ShortWL: nonZero(uint16(8)),
  opampgain1_ShortWL: nonZero(uint8(10)),
  opampgain2_ShortWL: nonZero(uint8(11)),
}
const temperatureNear = uint16(12)
const testerTime = milliseconds(uint32(14))
const receptionTime = {
  timeStamp: absent(() => Date.now()),
  isReceptionTime: absent(() => true as const),
}
const noTemperature = absent(() => '' as const)

/** `shift`: where the far temperature is sent, it stands between the two wavelengths. */
const far = (at: number, shift: number): Layout<FarReading> => ({
  adc_CountF_LongWL: nonZero(uint16(at)),
  opampgain1F_LongWL: nonZero(uint8(at + 2)),
  opampgain2F_LongWL: nonZero(uint8(at + 3)),
  batteryStatus: uint8(at + 4),
  adc_CountF_ShortWL: nonZero(uint16(at + 5 + shift)),
  opampgain1F_ShortWL: nonZero(uint8(at + 7 + shift)),
  opampgain2F_ShortWL: nonZero(uint8(at + 8 + shift)),
  TiaGain_Far: uint32(at + 9 + shift),
})

/** The 23 bytes in which a tester names itself. */
const identityBlock = (end: 'Near' | 'Far', at: number) =>
  ({
    [`${end}_HardWare_Version`]: version(at),
    [`${end}_STM_Version`]: version(at + 4),
    [`${end}_Serial_Number`]: serialNumber(at + 8),
    [`${end}_NRF_Version`]: version(at + 15),
    [`${end}_Calibration_Date`]: uint32(at + 19),
  }) as unknown as Layout<Partial<TesterIdentities>>

const unknown = absent(() => null)
const unknownIdentities: Layout<TesterIdentities> = {
  Near_HardWare_Version: unknown,
  Near_STM_Version: unknown,
  Near_Serial_Number: unknown,
  Near_NRF_Version: unknown,
  Near_Calibration_Date: unknown,
  Far_HardWare_Version: unknown,
  Far_STM_Version: unknown,
  Far_Serial_Number: unknown,
  Far_NRF_Version: unknown,
  Far_Calibration_Date: unknown,
}

/** Missing bytes would read as 0, which is graded as a fiber without light. */
function checkNearReading(bytes: readonly number[]): void {
  if (bytes.length < extent(near).end) throw new Error('The packet ends inside the near reading')
}

const loopbackPlain = {
  ...near,
  temperature_Near: noTemperature,
  temperature_Far: noTemperature,
}
const loopbackWarm = { ...loopbackPlain, temperature_Near: temperatureNear }
const loopbackShort = { ...loopbackWarm, ...receptionTime }
const loopback = { ...loopbackWarm, timeStamp: testerTime }

export function getLoopbackData(bytes: readonly number[]): LoopbackData {
  checkNearReading(bytes)
  if (!isTemperature(bytes.length)) return decode(loopbackPlain, bytes)
  return decode<LoopbackData>(bytes.length > 14 ? loopback : loopbackShort, bytes)
}

/** Without temperatures 12 bytes, else 18. */
export function encodeLoopbackData(data: LoopbackData): number[] {
  return encode<LoopbackData>(data.temperature_Near === '' ? loopbackPlain : loopback, data)
}

const dualEndedPlain = {
  ...near,
  ...far(12, 0),
  temperature_Near: noTemperature,
  temperature_Far: noTemperature,
}
const dualEndedShort = {
  ...near,
  ...receptionTime,
  ...far(14, 2),
  temperature_Near: temperatureNear,
  temperature_Far: uint16(19),
  FarDarkVoltADC: uint16(29),
  ...unknownIdentities,
}
const dualEndedLong = {
  ...near,
  timeStamp: testerTime,
  ...far(41, 2),
  temperature_Near: temperatureNear,
  temperature_Far: uint16(46),
  FarDarkVoltADC: uint16(56),
  ...unknownIdentities,
}
const shortIdentities = identityBlock('Far', 31)
const longIdentities = { ...identityBlock('Near', 18), ...identityBlock('Far', 58) }

export function dualEndDataWithOutTemp(bytes: readonly number[]): DualEndedData {
  return decode<DualEndedData>(dualEndedPlain, bytes)
}

/** `hasIdentities`: the connected tester's firmware fills in who measured. */
export function dualEndDataWithTemp(
  bytes: readonly number[],
  hasIdentities: boolean,
): DualEndedData {
  checkNearReading(bytes)
  // A link that refused larger packets cuts them to 20 bytes. The rest would be graded as a bad fiber.
  if (bytes.length > 14 && bytes.length < 28) {
    throw new Error('The packet ends inside the far reading')
  }
  const isLong = bytes.length > 77
  const data = decode<DualEndedData>(isLong ? dualEndedLong : dualEndedShort, bytes)
  if (bytes.length <= 28) data.FarDarkVoltADC = null
  if (!hasIdentities) return data
  return { ...data, ...decode(isLong ? longIdentities : shortIdentities, bytes) }
}

/** Without temperatures 25 bytes, else 81. */
export function encodeDualEndedData(data: DualEndedData): number[] {
  if (data.temperature_Near === '') return encode<DualEndedData>(dualEndedPlain, data)
  return encode<DualEndedData>({ ...dualEndedLong, ...longIdentities }, data)
}
