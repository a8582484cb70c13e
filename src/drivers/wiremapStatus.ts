import { CurrentDeviceInfo, getCopperWiremapMode } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { toJson } from '../core/log'
import type { CopperWiremap, ProjectProfileModel } from '../core/records'
import { decodePoEResult } from '../packets/poe'
import { type FiberWiremapStatus, fiberWiremapFrame } from '../packets/wiremap'
import { calculateLengthsFromCapacitance, ofJobPairs } from './copperPairs'
import { readCopperWiremap } from './copperWiremap'
import type { WiremapReport } from './testerEvents'

const isFiberTester = () => CurrentDeviceInfo.CopperTesterON === false && !getCopperWiremapMode()

/** A copper tester with PoE reports a live port and a cable alike, told apart by the length. */
const readPoE = (bytes: readonly number[]) => (bytes.length === 7 ? decodePoEResult(bytes) : null)

/** The cable that was measured last, as the tester sent it. */
let latest: readonly number[] = []

function readCable(bytes: readonly number[]): CopperWiremap {
  const wiremap = readCopperWiremap(bytes, CurrentProfile)
  latest = bytes
  return wiremap
}

/**
 * The wiremap of the moment as another job reads it, with its own pairs and lengths: it was read for
 * the job that was current when it came. Lengths are metres also while constants are being learned.
 */
export function rereadWiremap(wiremap: CopperWiremap, job: ProjectProfileModel): CopperWiremap {
  if (latest.length > 0) {
    const reread = readCopperWiremap(latest, job)
    // The raw lengths are the same for every job.
    if (toJson(reread.rawLengthData) === toJson(wiremap.rawLengthData)) {
      const lengthData = calculateLengthsFromCapacitance(reread.rawLengthData, job, false)
      return ofJobPairs({ ...reread, lengthData }, job)
    }
  }
  return ofJobPairs(wiremap, job)
}

export function readWiremapNotification(bytes: readonly number[]): WiremapReport {
  if (isFiberTester()) return fiberWiremapFrame.decode(bytes)
  return readPoE(bytes) ?? ofJobPairs(readCable(bytes))
}

/** The answer to a read: never a PoE result, and with the values of all four pairs. */
export function readWiremapAnswer(bytes: readonly number[]): FiberWiremapStatus | CopperWiremap {
  if (isFiberTester()) return fiberWiremapFrame.decode(bytes)
  if (readPoE(bytes)) throw new Error('The tester measures a live port, not a cable')
  return readCable(bytes)
}
