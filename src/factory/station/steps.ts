import type { Station } from './station'
import { battery } from './steps/battery'
import { longCopperCable, shortCopperCable } from './steps/copperCables'
import { copperCalibration } from './steps/copperCalibration'
import { hasPassedAll } from './steps/copperOffer'
import { faultLocator } from './steps/faultLocator'
import { linkTest, loopTest, simplexTest } from './steps/fiberTests'
import { linkReference, loopReference } from './steps/references'

/** In the order in which the operator takes them. */
export const fiberSteps = [
  loopReference,
  loopTest,
  simplexTest,
  linkReference,
  linkTest,
  faultLocator,
  battery,
] as const
export const copperSteps = [copperCalibration, shortCopperCable, longCopperCable] as const

/**
 * Whether what became of the device can be handed over. Of a fiber device the maker has to know the
 * steps that failed, too.
 */
export const isComplete = (station: Station): boolean =>
  station.isCopper
    ? hasPassedAll(station)
    : fiberSteps.every(({ name }) => station.state.read().verdicts[name] !== undefined)
