import { DELAY_MULTIPLIER, DeviceConfigurationType } from '../core/constants'
import { Mode } from '../drivers/runMode'
import type { SimplexReading } from '../packets/instruments'
import type { DualEndedData, FarReading, LoopbackData } from '../packets/testData'
import { demoCharge } from './demoTesters'

interface Fiber {
  metres: number
  /** dB from end to end. */
  loss: { long: number; short: number }
}

const between = (lowest: number, above: number): number => lowest + Math.random() * (above - lowest)

/** The fibers of a trunk are equally long. Losses are dB for each kilometre. */
const trunks = {
  multimode: { metres: 85, long: 0.8, short: 2.4 },
  singleMode: { metres: 640, long: 0.22, short: 0.35 },
} as const

function drawFiber(moreLoss = 0): Fiber {
  const trunk = trunks[Mode.IsMM ? 'multimode' : 'singleMode']
  const metres = trunk.metres + between(-0.4, 0.4)
  const lossOf = (perKilometre: number) =>
    (perKilometre * metres) / 1000 + between(0.1, 0.35) + moreLoss
  return { metres, loss: { long: lossOf(trunk.long), short: lossOf(trunk.short) } }
}

/** Most links are good; the first bad one comes after some that show how a good one looks. */
const BAD_EVERY = 8
let tested = 0
const drawDirt = (): number => (++tested % BAD_EVERY === 0 ? between(2, 4) : 0)

/** dB: one fiber of each pair is spliced. */
const SPLICE = 0.1

/** What is between the cords of the reference. A test for cords has one more in its place. */
export type Plugged = 'nothing' | 'fiber' | 'cord'

/** The cords alone, which are what a reference measures. */
const cords: Fiber = { metres: 0, loss: { long: 0, short: 0 } }

/** A good one. */
const drawCord = (): Fiber => ({
  metres: 2,
  loss: { long: between(0.01, 0.02), short: between(0.02, 0.03) },
})

const draw: Readonly<Record<Plugged, (moreLoss?: number) => Fiber>> = {
  nothing: () => cords,
  fiber: (moreLoss = drawDirt()) => drawFiber(moreLoss),
  cord: drawCord,
}

/** The same as the near tester's, so that both ends compute alike. */
export const DARK_COUNT = 2900
export const FULL_LIGHT = 12_000
/** Quarters of a degree: at 30 degrees powers need no correction. */
const TEMPERATURE = 120
/** Nanoseconds that a metre of fiber takes there and back. */
const DELAY_OF_METRE = 9.957
/** Nanoseconds through the cords, short enough for a reference. */
const cordDelay = { loop: 100, link: 250 } as const

const countAfter = (loss: number): number =>
  Math.round(DARK_COUNT + (FULL_LIGHT - DARK_COUNT) * 10 ** (-loss / 10))

const nearReading = ({ metres, loss }: Fiber, way: keyof typeof cordDelay): LoopbackData => ({
  adc_Count_LongWL: countAfter(loss.long),
  // No two measurements are alike; the app takes the very same data for a repetition.
  delay: cordDelay[way] * DELAY_MULTIPLIER + metres * DELAY_OF_METRE + between(-0.5, 0.5),
  opampgain1_LongWL: 1,
  opampgain2_LongWL: 1,
  adc_Count_ShortWL: countAfter(loss.short),
  opampgain1_ShortWL: 1,
  opampgain2_ShortWL: 1,
  temperature_Near: TEMPERATURE,
  temperature_Far: TEMPERATURE,
  timeStamp: Date.now(),
})

const farReading = ({ loss }: Fiber): FarReading => ({
  adc_CountF_LongWL: countAfter(loss.long),
  opampgain1F_LongWL: 1,
  opampgain2F_LongWL: 1,
  batteryStatus: demoCharge.fiber,
  adc_CountF_ShortWL: countAfter(loss.short),
  opampgain1F_ShortWL: 1,
  opampgain2F_ShortWL: 1,
  TiaGain_Far: 1240,
})

/** Through one fiber and back through another. */
export function generateLoopbackData(plugged: Plugged): LoopbackData {
  const { metres, loss } = draw[plugged]()
  return nearReading({ metres, loss: { long: 2 * loss.long, short: 2 * loss.short } }, 'loop')
}

/** Each end receives the light of a fiber of its own. */
export function generateDualEndedData(plugged: Plugged): DualEndedData {
  const near = draw[plugged]()
  const far = draw[plugged](SPLICE)
  return { ...nearReading(near, 'link'), ...farReading(far), FarDarkVoltADC: DARK_COUNT }
}

/** What the power meter hears at both wavelengths at once. It does not measure its temperature. */
const simplexReading = ({ loss }: Fiber): SimplexReading => ({
  simplex_Status: 1,
  short_Opam_Gain1: 1,
  short_Opam_Gain2: 1,
  short_ADC_Count: countAfter(loss.short),
  long_Opam_Gain1: 1,
  long_Opam_Gain2: 1,
  long_ADC_Count: countAfter(loss.long),
})

/** Asked for while a reference is taken: the fiber comes between the cords afterwards. */
export const hearSimplexCords = (): SimplexReading => ({
  ...simplexReading(cords),
  timeStamp: Date.now(),
})

/** The light of one fiber is steady, but for the last digit. */
const tremble = (loss: number): number => loss + between(-0.005, 0.005)

/** What the power meter counts of the light of one fiber. */
export function hearFiber(): () => number {
  const { loss } = drawFiber()
  return () => countAfter(tremble(loss.short))
}

export function hearSimplexFiber(): () => SimplexReading {
  const { metres, loss } = drawFiber(drawDirt())
  return () =>
    simplexReading({ metres, loss: { long: tremble(loss.long), short: tremble(loss.short) } })
}

export const isLoopback = (configuration: DeviceConfigurationType | undefined): boolean =>
  configuration === DeviceConfigurationType.LL
