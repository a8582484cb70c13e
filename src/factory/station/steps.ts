import type { Station } from './station'
import { battery } from './steps/battery'
import { longCopperCable, shortCopperCable } from './steps/copperCables'
import { copperCalibration } from './steps/copperCalibration'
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

/** Also a step that failed is one that the maker has to know of. */
export const hasTakenAll = ({ state }: Station): boolean =>
  fiberSteps.every(({ name }) => state.read().verdicts[name] !== undefined)
