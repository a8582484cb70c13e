// When a battery counts as low: a number for each thing that this sets off.
import { twoWay } from './constants'

/** Percent below which a tester that is not charged brings up the notice "Battery Low Alert". */
export const Battery = twoWay({ BETTARYTHRESHOLD: 20, COPPER_BATTERY_THRESHOLD: 50 })

/** Percent up to which the sign of a battery is red; of the bars of copper testers the last one is. */
export const redSignLevel = 20

/**
 * Percent up to which a tester has to be charged while it gets new firmware. The bars of copper testers
 * come as quarters. The texts `CHARGEDEVICE` and `COPPER_CHARGEDEVICE` name both in each language.
 */
export const updateLevels = { fiber: 20, copper: 25 }

/** Millivolts at which the test hub warns. Beneath them stands what is no fiber tester's battery. */
export const hubWarning = { from: 2000, to: 3200 }
