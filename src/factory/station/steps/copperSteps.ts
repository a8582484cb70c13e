import { longCopperCable, shortCopperCable } from './copperCables'
import { copperCalibration } from './copperCalibration'

/** In the order in which the operator takes them. */
export const copperSteps = [copperCalibration, shortCopperCable, longCopperCable] as const
