import { LiveValue } from '../core/liveValue'

/** While the firmware of the connected tester is replaced, nothing else may come of the tester. */
export const isFirmwareUpdating = new LiveValue(false)
