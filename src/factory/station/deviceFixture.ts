import { loopReading } from '../../measurement/multimodeFixture'
import { encode, uint16 } from '../../packets/frame'
import { simplexReadingFrame } from '../../packets/instruments'
import { encodeDualEndedData, encodeLoopbackData } from '../../packets/testData'
import { phone } from '../../ui/testFrame'

/** What the device under test measures; a test changes what it wants to. */
export const good = {
  /** Counts of the light that comes through the cords alone, and then through a cable. */
  reference: { long: 12_000, short: 12_000 },
  loop: { long: 11_500, short: 11_500, delay: 60 },
  linkReference: { long: 12_000, short: 12_000, farLong: 12_000, farShort: 12_000 },
  link: { long: 11_500, short: 11_500, farLong: 11_500, farShort: 11_500, delay: 1050 },
  simplexReference: { long: 12_000, short: 12_000 },
  simplex: { long: 11_500, short: 11_500 },
  battery: { current: 500, voltage: 4000, charging: [0, 0, 1, 1] },
}
export type Device = typeof good

const EMPTY_CORD_NS = 50
const count = (value: number) => encode({ value: uint16(0) }, { value })

const nearCounts = ({ long, short }: { long: number; short: number }) => ({
  adc_Count_LongWL: long,
  adc_Count_ShortWL: short,
})

interface LinkCounts {
  long: number
  short: number
  farLong: number
  farShort: number
}

const toLink = (counts: LinkCounts, delay: number): number[] =>
  encodeDualEndedData({
    ...loopReading,
    ...nearCounts(counts),
    adc_CountF_LongWL: counts.farLong,
    opampgain1F_LongWL: loopReading.opampgain1_LongWL,
    opampgain2F_LongWL: loopReading.opampgain2_LongWL,
    adc_CountF_ShortWL: counts.farShort,
    opampgain1F_ShortWL: loopReading.opampgain1_ShortWL,
    opampgain2F_ShortWL: loopReading.opampgain2_ShortWL,
    batteryStatus: 80,
    TiaGain_Far: 40_200,
    FarDarkVoltADC: 0,
    temperature_Near: 100,
    temperature_Far: 100,
    delay,
    timeStamp: Date.now(),
    Near_HardWare_Version: '4.4.00',
    Near_STM_Version: '4.1.46',
    Near_Serial_Number: 'M104',
    Near_NRF_Version: '4.2.28',
    Near_Calibration_Date: 0,
    Far_HardWare_Version: '4.4.00',
    Far_STM_Version: '4.1.46',
    Far_Serial_Number: 'M105',
    Far_NRF_Version: '4.2.28',
    Far_Calibration_Date: 0,
  })

const toLoop = (counts: { long: number; short: number }, delay: number): number[] =>
  encodeLoopbackData({ ...loopReading, ...nearCounts(counts), delay, timeStamp: Date.now() })

const toSimplex = ({ long, short }: { long: number; short: number }): number[] =>
  simplexReadingFrame.encode({
    simplex_Status: 1,
    short_Opam_Gain1: 1,
    short_Opam_Gain2: 1,
    short_ADC_Count: short,
    long_Opam_Gain1: 1,
    long_Opam_Gain2: 1,
    long_ADC_Count: long,
    temperature: 0,
  })

/** The cord that is plugged in: 1 leads back to the device, 2 to another tester. */
export const plug = (connectionType: 1 | 2): void =>
  phone.ble.respond('read 8800/8822', [3, connectionType, 1])

/** Has the device answer to its commands as it would at the bench. */
export function scriptDevice(changes: Partial<Device> = {}): void {
  const { ble } = phone
  const device = { ...good, ...changes }
  const answers: Record<string, () => [target: string, bytes: number[]]> = {
    '1,1': () => ['6613', toLoop(device.reference, EMPTY_CORD_NS)],
    '2,1': () => ['6613', toLoop(device.loop, device.loop.delay)],
    '1,2': () => ['6634', toLink(device.linkReference, EMPTY_CORD_NS)],
    '2,2': () => ['6634', toLink(device.link, device.link.delay)],
  }
  ble.respond('write 6600/6601', command => {
    const answer = answers[String(command)]!
    setTimeout(() => ble.notify('6600', ...answer()), 2000)
    return undefined
  })
  let measured = 0
  ble.respond('read 6600/6645', [0, 0])
  ble.respond('write 6600/6645', ([isOn = 0, duty = 0]) => {
    ble.respond('read 6600/6645', [isOn, duty])
    if (!isOn) return undefined
    const reading = toSimplex(measured++ === 0 ? device.simplexReference : device.simplex)
    ble.respond('read 6600/6646', reading)
    setTimeout(() => ble.notify('6600', '6646', reading), 200)
    return undefined
  })
  const { current, voltage, charging } = device.battery
  const states = [...charging]
  ble.respond('read 180F/9902', count(current))
  ble.respond('read 180F/9905', count(voltage))
  ble.respond('read 180F/2A1A', () => [states.length > 1 ? states.shift()! : states[0]!])
}
