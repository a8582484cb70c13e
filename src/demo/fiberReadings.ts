import {
  DELAY_MULTIPLIER,
  DeviceConfigurationType,
  MAX_DUAL_END_REFERENCE_DELAY_NS,
  MAX_LOOPBACK_REFERENCE_DELAY_NS,
} from '../core/constants'
import { Mode } from '../drivers/runMode'
import type { DualEndedData, FarReading, LoopbackData } from '../packets/testData'

/** The lowest value and the first one above, or a value that does not vary. */
type Range = readonly [lowest: number, above: number] | number

const draw = (range: Range): number => {
  if (typeof range === 'number') return range
  const [lowest, above] = range
  return lowest + Math.random() * (above - lowest)
}
/** The tester counts in whole numbers. */
const drawCount = (range: Range): number => Math.floor(draw(range))

interface World {
  nearLong: Range
  nearShort: Range
  shortGain: number
  far: Range
  /** Nanoseconds before the tester's correction: through a loop, and to the far end. */
  loopDelay: Range
  linkDelay: Range
  /** Quarters of a degree, near and far. */
  near: Range
  farLoop: Range
  farLink: Range
  farTiaGain: number
}

// A reference cord must never be reported as too long.
const referenceDelay = {
  loopDelay: [50, Math.floor(0.8 * MAX_LOOPBACK_REFERENCE_DELAY_NS)],
  linkDelay: [200, Math.floor(0.8 * MAX_DUAL_END_REFERENCE_DELAY_NS)],
} as const
const room = { near: [120, 180], farLoop: [120, 180], farLink: [120, 180] } as const
const fullLight: Range = [12000, 16383]

/** References find nearly all the light, tests lose some of it. */
const worlds: Record<'multimode' | 'singleMode', Record<'test' | 'reference', World>> = {
  multimode: {
    test: {
      nearLong: [7000, 16383],
      nearShort: [7000, 16383],
      shortGain: 1,
      far: [7000, 16383],
      loopDelay: [50, 10004],
      linkDelay: [2000, 22368],
      near: [25, 45],
      farLoop: [25, 45],
      farLink: [25, 45],
      farTiaGain: 124000,
    },
    reference: {
      nearLong: 12000,
      nearShort: 12000,
      shortGain: 1,
      far: fullLight,
      ...referenceDelay,
      ...room,
      farTiaGain: 1240,
    },
  },
  singleMode: {
    test: {
      nearLong: 8000,
      nearShort: 9000,
      shortGain: 2,
      far: [2950, 16383],
      loopDelay: [50, 99420],
      linkDelay: [2000, 201200],
      near: 30,
      farLoop: 30,
      farLink: [25, 45],
      farTiaGain: 1240,
    },
    reference: {
      nearLong: fullLight,
      nearShort: fullLight,
      shortGain: 1,
      far: fullLight,
      ...referenceDelay,
      ...room,
      farTiaGain: 1240,
    },
  },
}

/** The same as the near tester's, so that both ends compute alike. */
export const DARK_COUNT = 2900

const farReading = (world: World): FarReading => ({
  adc_CountF_LongWL: drawCount(world.far),
  opampgain1F_LongWL: 1,
  opampgain2F_LongWL: 1,
  batteryStatus: 89,
  adc_CountF_ShortWL: drawCount(world.far),
  opampgain1F_ShortWL: 1,
  opampgain2F_ShortWL: 1,
  TiaGain_Far: world.farTiaGain,
})

function nearReading(world: World, isLoop: boolean): LoopbackData {
  return {
    adc_Count_LongWL: drawCount(world.nearLong),
    delay: draw(isLoop ? world.loopDelay : world.linkDelay) * DELAY_MULTIPLIER,
    opampgain1_LongWL: 1,
    opampgain2_LongWL: 1,
    adc_Count_ShortWL: drawCount(world.nearShort),
    opampgain1_ShortWL: world.shortGain,
    opampgain2_ShortWL: 1,
    temperature_Near: drawCount(world.near),
    temperature_Far: drawCount(isLoop ? world.farLoop : world.farLink),
    timeStamp: Date.now(),
  }
}

const currentWorld = (isSetRef: boolean): World =>
  worlds[Mode.IsMM ? 'multimode' : 'singleMode'][isSetRef ? 'reference' : 'test']

export const generateLoopbackData = (isSetRef: boolean): LoopbackData =>
  nearReading(currentWorld(isSetRef), true)

export function generateDualEndedData(isSetRef: boolean): DualEndedData {
  const world = currentWorld(isSetRef)
  return { ...nearReading(world, false), ...farReading(world), FarDarkVoltADC: DARK_COUNT }
}

export const isLoopback = (configuration: DeviceConfigurationType | undefined): boolean =>
  configuration === DeviceConfigurationType.LL
