import { copperCalibration } from './steps/copperCalibration'
import { faultLocator } from './steps/faultLocator'

/** In the order in which the operator takes them. */
export const fiberSteps = [faultLocator] as const
export const copperSteps = [copperCalibration] as const
