// Testers that give no sign of life any more, of which some phones say nothing.
import { bleManagerLib } from '../ble/transport'
import { AutomatedAutoTestInfo, CurrentSettingsInfo } from '../core/current'
import { pause } from '../core/pause'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { commandLimitMs } from '../platform/bleCentral'
import { isConnecting } from './connection'
import { isFirmwareUpdating } from './firmwareUpdating'
import { isHeld } from './linkCheck'
import { logLink, logLinkError } from './linkLog'
import { rememberedLink } from './rememberedLink'
import { isRemoteTrcShown } from './testerStarts'

const AGAIN_MS = 500

/**
 * Whether the connected tester answers, or reports anything, in the time that it has for an answer. It is
 * asked no more once nobody wants to know.
 */
export async function isHeard(isWanted = () => true): Promise<boolean> {
  const { reports } = bleManagerLib
  const askedAt = performance.now()
  while (isWanted()) {
    try {
      // No tester is connected that has not told it before.
      await DeviceManagerProxy().getDeviceHardwareVer()
      return true
    } catch {
      if (bleManagerLib.reports !== reports) return true
    }
    if (performance.now() - askedAt >= commandLimitMs) break
    // Phones may refuse at once all that follows a command without an answer.
    await pause(AGAIN_MS)
  }
  return false
}

/** Bluetooth gives a link up on which a question stays unanswered for so long: no sound tester needs more. */
const SILENCE_MS = 30_000
/** A phone that has slept meanwhile has not asked all the time. */
const LEAST_QUESTIONS = 3

let rest: { isDoubted: boolean } | undefined

/**
 * From now on the tester has nothing to do. One that measures may leave anything unanswered, and its
 * result comes all the same: only testers at rest are doubted. Answers with the end of the rest.
 */
export function beginRest(): () => void {
  const begun = { isDoubted: false }
  rest = begun
  return () => {
    if (rest === begun) rest = undefined
  }
}

/** A series goes on beneath other screens, and the far end may have a reference cord tested at any time. */
const isAtWork = (): boolean =>
  AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress === true ||
  isRemoteTrcShown() ||
  isConnecting() ||
  isFirmwareUpdating.read()

/**
 * The tester has not done what it was asked for. Some phones never tell that a link was lost: a tester
 * that gives no sign of life any more is let go, of which the user is told.
 */
export async function doubtTester(): Promise<void> {
  const begun = rest
  const id = rememberedLink()?.id
  if (!begun || begun.isDoubted || !id || CurrentSettingsInfo.demoMode) return
  begun.isDoubted = true
  const doubtedAt = performance.now()
  const isAtRest = () => rest === begun && !isAtWork()
  try {
    for (let asked = 0; isAtRest(); asked++) {
      const isSilent = asked >= LEAST_QUESTIONS && performance.now() - doubtedAt >= SILENCE_MS
      if (isSilent || !(await isHeld(id))) {
        logLink('The tester does not answer any more.', id)
        await bleManagerLib.disconnect(id)
        return
      }
      if (await isHeard(isAtRest)) return
    }
  } catch (error) {
    logLinkError('The tester stays connected.', id, error)
  } finally {
    begun.isDoubted = false
  }
}
