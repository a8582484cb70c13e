/*
 * Pins down the byte layouts of the packet modules by decoding literal byte lists and, where an
 * encoder exists for them, writing the records back. Larger packets are put together from shared
 * pieces such as the near reading and the tester's time, so a change to one piece reaches several
 * tests. Packet length is the main theme: it decides which layout is read, which fields stay empty
 * and when a packet is refused. The clock is frozen for each test, because packets without a time
 * of their own take the current one.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { DeviceRole } from '../core/constants'
import { calibrationFrame, decodeMpoCalibration, encodeMpoCalibration } from './calibration'
import { decodeRole, decodeVersion, deviceErrorFrame, encodeVersion } from './deviceInfo'
import {
  buildBaseAddressPayload,
  decodeFirmwareChunk,
  decodeFirmwareIndication,
  encodeFirmwareChunk,
  encodeFirmwareIndication,
  firmwareRequestFrame,
} from './firmware'
import type { Frame } from './frame'
import {
  decodeToneGenerator,
  lightSourceFrame,
  mpoLightSourceFrame,
  mpoPowerMeterReadingFrame,
  mpoPowerMeterStatusFrame,
  powerMeterReadingFrame,
  simplexReadingFrame,
} from './instruments'
import {
  createDefaultSequences,
  decodeMpoWiremapCommand,
  encodeMpoReading,
  generateWiremapStatusPacketData,
  mpoVflFrame,
  parseNotificationInfo,
} from './mpo'
import { getDeviceSerialNumberFromBytes } from './serialNumber'
import {
  dualEndDataWithOutTemp,
  dualEndDataWithTemp,
  encodeDualEndedData,
  encodeLoopbackData,
  getLoopbackData,
} from './testData'

const ascii = (text: string) => [...text].map(character => character.charCodeAt(0))
const zeros = (count: number) => Array<number>(count).fill(0)
/**
 * Milliseconds that are not a whole second, so a reception time can't be mistaken for a tester's
 * time, which comes in seconds.
 */
const now = 1_790_000_000_123

// Results without a tester's time are stamped with Date.now(), which has to equal `now` exactly.
beforeEach(() => void vi.useFakeTimers({ now }))
afterEach(() => void vi.useRealTimers())

describe('small frames in both directions', () => {
  // Registers one test that decodes and encodes. The record must therefore survive the trip
  // without loss; rounded or cut values need tests of their own.
  function bothWays<T>(name: string, frame: Frame<T>, bytes: number[], record: T) {
    test(name, () => {
      expect(frame.decode(bytes)).toEqual(record)
      expect(frame.encode(record)).toEqual(bytes)
    })
  }

  bothWays('light source', lightSourceFrame, [2, 1, 3], {
    lightSource_WaveLength: 2,
    lightSource_Mode: 1,
    lightScource_Duty_Cycle: 3,
  })
  // Numbers of two bytes have the low byte first: 0x10 + 0x27 * 256 = 10,000.
  bothWays('power meter reading', powerMeterReadingFrame, [1, 2, 3, 0x10, 0x27], {
    powerMeter_Status: 1,
    opam_Gain1: 2,
    opam_Gain2: 3,
    adc_Count: 10_000,
  })
  // Here the gains stand before the count of each wavelength, and the temperature comes last: 120
  // + 1 * 256 = 376.
  bothWays('simplex reading', simplexReadingFrame, [1, 2, 3, 235, 46, 4, 5, 237, 31, 120, 1], {
    simplex_Status: 1,
    short_Opam_Gain1: 2,
    short_Opam_Gain2: 3,
    short_ADC_Count: 12_011,
    long_Opam_Gain1: 4,
    long_Opam_Gain2: 5,
    long_ADC_Count: 8173,
    temperature: 376,
  })
  bothWays('light source of an MPO tester', mpoLightSourceFrame, [1, 1, 12], {
    lightSource_WaveLength: 1,
    lightSource_Mode: 1,
    lightSource_Channel: 12,
  })
  bothWays('power meter status of an MPO tester', mpoPowerMeterStatusFrame, [7, 1], {
    powerMeter_Channel: 7,
    powerMeter_Status: 1,
  })
  bothWays(
    'power meter reading of an MPO tester',
    mpoPowerMeterReadingFrame,
    [7, 1, 2, 3, 0x10, 0x27],
    {
      powerMeter_Channel: 7,
      powerMeter_Status: 1,
      opam_Gain1: 2,
      opam_Gain2: 3,
      adc_Count: 10_000,
    },
  )
  // The chunk number takes two bytes, 1 + 2 * 256 = 513.
  bothWays('firmware request', firmwareRequestFrame, [1, 2, 3, 0], {
    chunk_Number: 513,
    requestCommand: 3,
  })

  // A missing field is left out, but half a number would be a wrong value: the fourth byte is just
  // the low half of adc_Count, so decoding throws.
  test('a short value leaves fields out, one that ends inside a field is refused', () => {
    expect(powerMeterReadingFrame.decode([1, 2])).toEqual({ powerMeter_Status: 1, opam_Gain1: 2 })
    expect(() => powerMeterReadingFrame.decode([1, 2, 3, 4])).toThrow('ends inside adc_Count')
    expect(deviceErrorFrame.decode([0, 0, 12])).toEqual({ error_Code: 12 })
    expect(deviceErrorFrame.decode([0, 0])).toEqual({})
    expect(simplexReadingFrame.decode([1, 1, 1, 1, 1, 1, 1, 1, 1])).not.toHaveProperty(
      'temperature',
    )
    // These decoders fill up with zeros instead, so their callers find a number in every field
    // expected here.
    expect(mpoPowerMeterReadingFrame.decode([3, 1])).toMatchObject({ adc_Count: 0 })
    expect(decodeToneGenerator([1])).toEqual({ status: 1, frequency: 0 })
    expect(decodeToneGenerator([])).toEqual({ status: 0, frequency: 0 })
  })
})

describe('calibration', () => {
  // One record without its wavelength: power, offset and time of four bytes each, then the count
  // in two.
  const bytes = [
    ...[0x00, 0x00, 0x28, 0xc1],
    ...[0x80, 0xd6, 0xfc, 0x3d],
    ...[0x80, 0x9f, 0xb7, 0x69],
    ...[0xd2, 0x04],
  ]
  const record = {
    Reference_Power: -10.5,
    Offset_Error: 0.12,
    Calibration_Timestamp: 1_773_641_600,
    ADC_Count: 1234,
  }

  // The stored offset is finer than the 0.12 that is read, so encoding that record would not
  // restore these bytes. The way back is tested with 0.25, which a 32-bit float holds exactly.
  test('a record gives its offset in hundredths', () => {
    expect(calibrationFrame.decode([...bytes, 2])).toEqual({ ...record, Calibration_WaveLength: 2 })
    expect(
      calibrationFrame.encode({ ...record, Offset_Error: 0.25, Calibration_WaveLength: 2 }),
    ).toEqual([0, 0, 0x28, 0xc1, 0, 0, 0x80, 0x3e, 0x80, 0x9f, 0xb7, 0x69, 0xd2, 4, 2])
    expect(() => calibrationFrame.decode([])).toThrow()
  })

  // Byte 12 is the low byte of the count, so this copy differs from the first record by one: 1235
  // instead of 1234. Swapped or repeated records would show.
  const second = bytes.with(12, 0xd3)
  const expected = {
    calibration1310: { ...record, Calibration_WaveLength: 1310 },
    calibration1550: { ...record, ADC_Count: 1235, Calibration_WaveLength: 1550 },
  }
  // Neither form sends a wavelength; it follows from the order, 1310 before 1550. In 32 bytes two
  // bytes of filler follow each record.
  test.each([
    ['28 bytes', [...bytes, ...second]],
    ['32 bytes with filler', [...bytes, 0xff, 0xff, ...second, 0, 0]],
  ])('an MPO channel has two records in %s', (_, value) => {
    expect(decodeMpoCalibration(value, '7760')).toEqual(expected)
  })
  // With 30 bytes the filler is not skipped, so the second record is read from the wrong place and
  // its count is not 1235.
  test('the filler counts only in 32 bytes, and less than 28 are refused', () => {
    const value = decodeMpoCalibration([...bytes, 0xff, 0xff, ...second], '7760')
    expect(value.calibration1550.ADC_Count).not.toBe(1235)
    expect(decodeMpoCalibration(encodeMpoCalibration(expected), '7760')).toEqual(expected)
    expect(() => decodeMpoCalibration(zeros(27), '7760')).toThrow(
      'Invalid MPO calibration data for 7760',
    )
  })
})

describe('identity', () => {
  // Four characters make a version, the last two staying together. A fifth is ignored, and too few
  // give an empty text rather than an error.
  test('versions', () => {
    expect(decodeVersion(ascii('4146X'))).toBe('4.1.46')
    expect(encodeVersion('4.1.46')).toEqual(ascii('4146'))
    expect(decodeVersion(ascii('41'))).toBe('')
  })

  // A role may come as a plain number or as its ASCII digit (0x31 is "1"), also behind a leading
  // zero. Other values are unknown, not an error.
  test.each([
    [[0x31], DeviceRole.Main],
    [[2], DeviceRole.Remote],
    [[0, 0x31], DeviceRole.Main],
    [[7], DeviceRole.Unknown],
  ])('role %o', (bytes, role) => expect(decodeRole(bytes)).toBe(role))
  test('a role without bytes is refused', () => {
    expect(() => decodeRole([])).toThrow('MPO Device Role read returned no bytes.')
    expect(() => decodeRole(undefined)).toThrow('MPO Device Role read returned empty value.')
  })

  // A leading 9 settles both parts of the prefix before the second digit is looked at, so 9300042
  // is MPOSM although its 3 would otherwise give TRL. Padding spaces are trimmed from the end.
  test.each([
    ['1000042', 'NoXSM-1000042'],
    ['2000042', 'NoXMM-2000042'],
    ['1300042', 'TRLSM-1300042'],
    ['9300042', 'MPOSM-9300042'],
    ['20042  ', 'NoXMM-20042'],
  ])('serial number %s', (digits, text) => {
    expect(getDeviceSerialNumberFromBytes(ascii(digits))).toBe(text)
  })
})

/**
 * Begins with the raw delay as a float, which is scaled to give 99.15. The last gain is 0 on
 * purpose: it reads as 0.000001 and must be written as 0 again.
 */
const nearBytes = [0, 0, 0xc8, 0x42, 0x10, 0x27, 1, 2, 0x20, 0x4e, 3, 0]
const nearRecord = {
  adc_Count_LongWL: 10_000,
  delay: 99.15,
  opampgain1_LongWL: 1,
  opampgain2_LongWL: 2,
  adc_Count_ShortWL: 20_000,
  opampgain1_ShortWL: 3,
  opampgain2_ShortWL: 0.000001,
}
const atReception = { timeStamp: now, isReceptionTime: true }
/**
 * The seconds 1,773,641,600 with the low byte first. Measuring times are read in milliseconds,
 * while calibration dates stay in seconds.
 */
const testerSeconds = [0x80, 0x9f, 0xb7, 0x69]
const testerMilliseconds = 1_773_641_600_000

describe('loopback results', () => {
  const plain = { ...nearRecord, temperature_Near: '', temperature_Far: '' }
  const warm = { ...plain, temperature_Near: 300 }
  // Length alone picks the layout: 12 and 25 bytes have no temperature, 14 have one but no time,
  // and longer ones bring the tester's time. The temperature is 44 + 1 * 256 = 300.
  test.each([
    ['12 bytes without temperature', nearBytes, plain],
    ['25 bytes, whose rest is not read', [...nearBytes, ...zeros(13).fill(9)], plain],
    ['14 bytes at the phone’s time', [...nearBytes, 44, 1], { ...warm, ...atReception }],
    [
      '18 bytes at the tester’s time',
      [...nearBytes, 44, 1, ...testerSeconds],
      { ...warm, timeStamp: testerMilliseconds },
    ],
  ])('%s', (_, bytes, record) => expect(getLoopbackData(bytes)).toEqual(record))

  // Eight bytes stop before the short wavelength. Its missing count would read as 0, like a fiber
  // without light, so the packet must be refused.
  test('half a packet is no result', () => {
    expect(() => getLoopbackData(nearBytes.slice(0, 8))).toThrow('near reading')
  })

  // The encoder writes 12 or 18 bytes, depending on whether the near temperature is the empty
  // text. A packet of 14 bytes has no such way back.
  test('are written as they are read', () => {
    const full = [...nearBytes, 44, 1, ...testerSeconds]
    expect(encodeLoopbackData(getLoopbackData(nearBytes))).toEqual(nearBytes)
    expect(encodeLoopbackData(getLoopbackData(full))).toEqual(full)
  })
})

describe('dual-ended results', () => {
  // 23 bytes: two versions of four characters, seven digits of serial number, a third version and
  // the calibration date.
  const identity = (serial: string) => [
    ...ascii('1510'),
    ...ascii('4146'),
    ...ascii(serial),
    ...ascii('4228'),
    ...testerSeconds,
  ]
  const long = [0xe8, 3, 4, 5]
  const short = [0xe9, 3, 6, 7]
  const tia = [0xd8, 4, 0, 0]
  const farRecord = {
    adc_CountF_LongWL: 1000,
    opampgain1F_LongWL: 4,
    opampgain2F_LongWL: 5,
    batteryStatus: 89,
    adc_CountF_ShortWL: 1001,
    opampgain1F_ShortWL: 6,
    opampgain2F_ShortWL: 7,
    TiaGain_Far: 1240,
  }
  // The far temperature, 45 + 1 * 256 = 301, splits the two wavelengths and moves what follows by
  // two bytes. The dark voltage ends the block: 0x54 + 0x0b * 256 = 2900.
  const farWarm = [...long, 89, 45, 1, ...short, ...tia, 0x54, 0x0b]
  const plainBytes = [...nearBytes, ...long, 89, ...short, ...tia]
  // The far reading starts at byte 14 and the far identity at 31: 12 + 2 + 17 + 23 = 54 bytes.
  const shortBytes = [...nearBytes, 44, 1, ...farWarm, ...identity('2000001')]
  // The time and the near identity come before the far reading, which therefore starts at byte 41,
  // with the far identity at 58.
  const longBytes = [
    ...nearBytes,
    ...[44, 1],
    ...testerSeconds,
    ...identity('1000002'),
    ...farWarm,
    ...identity('1000003'),
  ]
  // Packets with temperatures give null for each identity field that is not filled in. The plain
  // packet of 25 bytes leaves these fields out.
  const nobody = {
    Near_HardWare_Version: null,
    Near_STM_Version: null,
    Near_Serial_Number: null,
    Near_NRF_Version: null,
    Near_Calibration_Date: null,
    Far_HardWare_Version: null,
    Far_STM_Version: null,
    Far_Serial_Number: null,
    Far_NRF_Version: null,
    Far_Calibration_Date: null,
  }
  const measured = {
    ...nearRecord,
    ...farRecord,
    temperature_Near: 300,
    temperature_Far: 301,
    FarDarkVoltADC: 2900,
    ...nobody,
  }
  const far = (serial: string) => ({
    Far_HardWare_Version: '1.5.10',
    Far_STM_Version: '4.1.46',
    Far_Serial_Number: serial,
    Far_NRF_Version: '4.2.28',
    Far_Calibration_Date: 1_773_641_600,
  })

  test('25 bytes have neither temperature nor time', () => {
    expect(plainBytes).toHaveLength(25)
    expect(dualEndDataWithOutTemp(plainBytes)).toEqual({
      ...nearRecord,
      ...farRecord,
      temperature_Near: '',
      temperature_Far: '',
    })
  })

  // The bytes are the same in both calls; the flag alone decides whether the identity is read. The
  // near fields stay null even then, as this form has no place for them.
  test('54 bytes name the far tester, once the firmware is new enough', () => {
    expect(shortBytes).toHaveLength(54)
    expect(dualEndDataWithTemp(shortBytes, false)).toEqual({ ...measured, ...atReception })
    expect(dualEndDataWithTemp(shortBytes, true)).toEqual({
      ...measured,
      ...atReception,
      ...far('NoXMM-2000001'),
    })
  })

  // The serial numbers differ, so near and far identities that changed places would be noticed.
  test('81 bytes name both testers and the time', () => {
    expect(longBytes).toHaveLength(81)
    const record = dualEndDataWithTemp(longBytes, true)
    expect(record).toEqual({
      ...measured,
      timeStamp: testerMilliseconds,
      Near_HardWare_Version: '1.5.10',
      Near_STM_Version: '4.1.46',
      Near_Serial_Number: 'NoXSM-1000002',
      Near_NRF_Version: '4.2.28',
      Near_Calibration_Date: 1_773_641_600,
      ...far('NoXSM-1000003'),
    })
    expect(encodeDualEndedData(record)).toEqual(longBytes)
    expect(encodeDualEndedData(dualEndDataWithOutTemp(plainBytes))).toEqual(plainBytes)
  })

  // 20 bytes hold the whole near reading but not the far one; 8 bytes fail earlier, at the near
  // check.
  test('a packet that the link has cut is no result', () => {
    expect(() => dualEndDataWithTemp(longBytes.slice(0, 20), true)).toThrow('far reading')
    expect(() => dualEndDataWithTemp(longBytes.slice(0, 8), true)).toThrow('near reading')
  })

  // The dark voltage starts at byte 29. Up to 28 bytes it counts as not sent and is null; with 29
  // it reads as 0, and with 30 its low byte 0x54 stands alone.
  test.each([
    [28, null],
    [29, 0],
    [30, 0x54],
  ])('the dark voltage of a packet of %i bytes', (length, count) => {
    expect(dualEndDataWithTemp(shortBytes.slice(0, length), false).FarDarkVoltADC).toBe(count)
  })
})

describe('firmware frames', () => {
  // The numbers agree: 382 chunks of 208 bytes hold 79,456 bytes, so an image of 79,542 needs a
  // 383rd.
  const announced = {
    flag: 1,
    version: '3700',
    imageSize: 79_542,
    chunkCount: 383,
    chunkSize: 208,
  }
  // With flag 0 nothing but the flag is sent, whatever else the record holds.
  test('the indication', () => {
    const bytes = [1, 0x33, 0x37, 0x30, 0x30, 0xb6, 0x36, 1, 0, 0x7f, 1, 0x74, 0x0e, 0xd0, 0, 0, 0]
    expect(encodeFirmwareIndication(announced)).toEqual(bytes)
    expect(decodeFirmwareIndication(bytes)).toMatchObject(announced)
    expect(encodeFirmwareIndication({ ...announced, flag: 0 })).toEqual([0])
  })
  // The sum has two bytes in the frame, so 0x1fffe is cut to 0xfffe. A receiver has to compare
  // sums modulo 65,536.
  test('a chunk', () => {
    const chunk = { number: 5, length: 3, sum: 0x1fffe, bytes: [7, 8, 9] }
    expect(encodeFirmwareChunk(chunk)).toEqual([5, 0, 3, 0, 0xfe, 0xff, 7, 8, 9])
    expect(decodeFirmwareChunk(encodeFirmwareChunk(chunk))).toEqual({ ...chunk, sum: 0xfffe })
  })
  // The last byte counts sectors of 8192 bytes, rounded up: 81,920 bytes fill ten, 8193 need two.
  // Without a size it is 0.
  test.each([
    ['ten full sectors', 2, 81_920, [2, 7, 0, 0, 10]],
    ['one byte more than a sector', 2, 8193, [2, 7, 0, 0, 2]],
    ['the end', 7, undefined, [7, 7, 0, 0, 0]],
  ] as const)('the command to a copper tester for %s', (_, step, size, bytes) => {
    expect(buildBaseAddressPayload(step, size)).toEqual(bytes)
  })
})

describe('MPO frames', () => {
  const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

  // An odd count shows the edge of polarity C: fiber 5 has no neighbour to change places with and
  // meets itself. Unused positions up to 64 are 0.
  test('default sequences', () => {
    const { seq1, seq2, seq3 } = createDefaultSequences(5)
    expect(seq1).toEqual([...upTo(5), ...zeros(59)])
    expect(seq2).toEqual([5, 4, 3, 2, 1, ...zeros(59)])
    expect(seq3).toEqual([2, 1, 4, 3, 5, ...zeros(59)])
  })

  // Without a fiber count 16 is assumed. Each packet has a head of 4 bytes and three lists of 64,
  // 196 bytes in all. A given sequence replaces its own default and leaves the others, here the
  // reversed order for 12 fibers.
  test('the stop command, and a start with the job’s own order', () => {
    expect(generateWiremapStatusPacketData({ status: 0 })).toEqual([
      ...[0, 0, 16, 3],
      ...[...upTo(16), ...zeros(48)],
      ...[...upTo(16).reverse(), ...zeros(48)],
      ...[2, 1, 4, 3, 6, 5, 8, 7, 10, 9, 12, 11, 14, 13, 16, 15, ...zeros(48)],
    ])
    const sequence1 = [3, 2, 1, ...zeros(61)]
    const start = generateWiremapStatusPacketData({ status: 1, number_of_fiber: 12, sequence1 })
    expect(start).toHaveLength(196)
    expect(decodeMpoWiremapCommand(start)).toMatchObject({
      status: 1,
      number_of_fiber: 12,
      sequence1,
      sequence2: createDefaultSequences(12).seq2,
    })
  })

  const device = (serial: string) => [
    ...ascii('1510'),
    ...ascii('0019'),
    ...ascii(serial),
    ...ascii('1200'),
    ...testerSeconds,
  ]
  // The remote temperature, 31, is not next to the remote wavelengths: it follows the delay, at
  // byte 51. One count and one gain are 0 to cover the substitute value 0.000001 in both
  // directions.
  const reading = [
    ...[5, 30, 0],
    ...[0, 0, 1, 1],
    ...[0x10, 0x27, 1, 1],
    ...testerSeconds,
    ...device('9690001'),
    ...[6],
    ...[0xe8, 3, 1, 1],
    ...[0xe9, 3, 1, 0],
    ...[90, 0, 0, 0],
    ...[31, 0],
    ...[1],
    ...[0, 2],
    ...[0x10, 0x27, 0, 0],
    ...device('9690002'),
  ]
  const deviceData = {
    HWVersion: '1.5.10',
    STMVersion: '0.0.19',
    nrfFirmwareVersion: '1.2.00',
    calibrationDate: 1_773_641_600,
  }

  test('a fiber reading', () => {
    expect(reading).toHaveLength(83)
    const record = parseNotificationInfo(reading)
    expect(record).toEqual({
      main: {
        fiber_count: 5,
        temperature: 30,
        waveLength: {
          short: { ADC_count: 0.000001, op_amp_gain1: 1, op_amp_gain2: 1 },
          long: { ADC_count: 10_000, op_amp_gain1: 1, op_amp_gain2: 1 },
        },
        testDate: testerMilliseconds,
        deviceData: { ...deviceData, SerialNumber: 'MPOSM-9690001' },
      },
      remote: {
        fiber_count: 6,
        temperature: 31,
        waveLength: {
          short: { ADC_count: 1000, op_amp_gain1: 1, op_amp_gain2: 1 },
          long: { ADC_count: 1001, op_amp_gain1: 1, op_amp_gain2: 0.000001 },
        },
        deviceData: { ...deviceData, SerialNumber: 'MPOSM-9690002' },
      },
      delay_count: 90,
      battery_status: 1,
      dark_voltage_adc_count: 512,
      tia_gain: 10_000,
    })
    expect(encodeMpoReading(record)).toEqual(reading)
  })

  // The first two bytes don't count in this decision, so the temperature of 30 is dropped. A
  // packet that ends before the third byte is dark as well. Encoding restores the full 83 bytes
  // with nothing but the fiber number.
  test.each([[[5, 30, ...zeros(81)]], [[5, 30]], [[5]]])('a dark fiber: %o', bytes => {
    const record = { main: { fiber_count: 5 }, remote: { fiber_count: 0 } }
    expect(parseNotificationInfo(bytes)).toEqual(record)
    expect(encodeMpoReading(record)).toEqual([5, ...zeros(82)])
  })

  // The list is cut to its 64 places, but numChannels is written as given and still says 70.
  test('the fault locator takes 64 channels', () => {
    const state = { vflON: 1, onTime: 3, numChannels: 70, channels: upTo(70) }
    const bytes = mpoVflFrame.encode(state)
    expect(bytes).toEqual([1, 3, 70, ...upTo(64)])
    expect(mpoVflFrame.decode(bytes)).toEqual({ ...state, channels: upTo(64) })
  })
})
