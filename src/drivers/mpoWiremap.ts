import { CurrentWireMapInfo, editMPOWiremap } from '../core/current'
import {
  isMPOWiremap,
  type MPOFiberEntry,
  type MPOFiberNotification,
  type MPOWiremap,
} from '../core/records'
import { store } from '../core/store'
import { raiseTesterEvent } from './testerEvents'

/** What the measurement engine makes of a fiber reading. */
interface MpoCalculation {
  performCalculations(reading: MPOFiberNotification): Promise<MPOFiberEntry | undefined>
  hasMPOFiberMismatch(before: MPOFiberEntry | null | undefined, after: MPOFiberEntry): boolean
}

let calculation: MpoCalculation | undefined

/** Filled in when the app starts. */
export function setMpoCalculation(next: MpoCalculation): void {
  calculation = next
}

/** Listeners get a list of their own: the next round overwrites this one. */
function publish(wiremap: MPOWiremap): void {
  const flag = wiremap.flag !== false
  raiseTesterEvent('WIREMAP_STATUS_GLOBAL', Object.assign([...wiremap], { flag }))
}

/** The last fiber of the round under way, and of the one before it. */
let lastFibers = [0, 0]

/**
 * An MPO tester reports one fiber after the other, again and again. Their results gather in the
 * current wiremap, which is published whenever a new round begins, and at once when a fiber goes
 * dark.
 */
export function receiveMpoReading(reading: MPOFiberNotification): void {
  raiseTesterEvent('MPO_WIREMAP_RAW_STATUS', reading)
  const fiber = reading.main.fiber_count
  const [last = 0, lastBefore = 0] = lastFibers
  if (fiber === 1 && isMPOWiremap(CurrentWireMapInfo) && CurrentWireMapInfo.length > 0) {
    // For a smaller adapter the tester reads fewer fibers. One round may have been broken off.
    const length = Math.max(last, lastBefore)
    editMPOWiremap(wiremap => wiremap.splice(length))
    publish(CurrentWireMapInfo)
    editMPOWiremap(wiremap => {
      wiremap.flag = true
    })
  }
  lastFibers = fiber === 1 ? [fiber, last] : [Math.max(fiber, last), lastBefore]
  void calculateFiber(reading, fiber)
}

async function calculateFiber(reading: MPOFiberNotification, fiber: number): Promise<void> {
  const result = await calculation?.performCalculations(reading)
  if (fiber < 1 || !isMPOWiremap(CurrentWireMapInfo)) return
  const { wiremapStatus } = store.getState().fiberDeviceWireMap
  const before = isMPOWiremap(wiremapStatus) ? wiremapStatus[fiber - 1] : null
  const isMismatch = result && calculation?.hasMPOFiberMismatch(before, result)
  const isDark = isMismatch && result.rawData?.remote.fiber_count === 0
  editMPOWiremap(wiremap => {
    wiremap[fiber - 1] = result
    if (isDark) wiremap.flag = false
  })
  if (isDark) publish(CurrentWireMapInfo)
}
