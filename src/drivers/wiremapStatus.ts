import { ofJobPairs } from '../core/copperWiremap'
import { CurrentDeviceInfo, getCopperWiremapMode } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { decodePoEResult } from '../core/poe'
import type { CopperWiremap } from '../core/records'
import { type FiberWiremapStatus, fiberWiremapFrame } from '../packets/wiremap'
import { readCopperWiremap } from './copperWiremap'
import type { WiremapReport } from './testerEvents'

const isFiberTester = () => CurrentDeviceInfo.CopperTesterON === false && !getCopperWiremapMode()

/** A copper tester with PoE reports a live port and a cable alike, told apart by the length. */
const readPoE = (bytes: readonly number[]) => (bytes.length === 7 ? decodePoEResult(bytes) : null)

export function readWiremapNotification(bytes: readonly number[]): WiremapReport {
  if (isFiberTester()) return fiberWiremapFrame.decode(bytes)
  return readPoE(bytes) ?? ofJobPairs(readCopperWiremap(bytes, CurrentProfile.Cable))
}

/** The answer to a read: never a PoE result, and with the values of all four pairs. */
export function readWiremapAnswer(bytes: readonly number[]): FiberWiremapStatus | CopperWiremap {
  if (isFiberTester()) return fiberWiremapFrame.decode(bytes)
  if (readPoE(bytes)) throw new Error('The tester measures a live port, not a cable')
  return readCopperWiremap(bytes, CurrentProfile.Cable)
}
