import { setSimulatedTesters } from '../ble/deviceManager'
import { continuousTestSource } from '../ble/testerContext'
import { createDemoTesters } from '../demo/createDemoTesters'
import { setMpoCalculation } from '../drivers/mpoWiremap'
import { hasMPOFiberMismatch, performCalculations } from '../measurement/mpoResults'
import { setContinuousTestSource } from '../ui/AutomatedAutotestInProgressIndication'

/** Fills the hooks through which a lower part of the app reaches a higher one. */
export function wire(): void {
  setSimulatedTesters(createDemoTesters())
  setMpoCalculation({ performCalculations, hasMPOFiberMismatch })
  setContinuousTestSource(continuousTestSource)
}
