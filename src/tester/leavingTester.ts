// Testers that go because the app has told them to.
import { bleManagerLib } from '../ble/transport'
import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { pause } from '../core/pause'
import { connection } from './connection'
import { rememberedLink } from './rememberedLink'
import { getTesterContext } from './testerContext'

/** A tester that obeys has gone by then. */
const LEAVE_MS = 3000

/** One that stays on, as it may while it charges, must not stay linked: no search would find it. */
export async function endLeftLink(id: string): Promise<void> {
  await pause(LEAVE_MS)
  // Another tester would lose the commands that wait for it.
  if (rememberedLink() || connection.read().phase !== 'idle') return
  try {
    if (await bleManagerLib.isPeripheralConnected(id)) await bleManagerLib.disconnect(id)
  } catch (error) {
    logError('DEVICE IS NOT DISCONNECT', LogCategory.BLECOMMUNICATION, error)
  }
}

/** A real tester ends its link by itself. */
export function forgetRealTester(): void {
  const id = rememberedLink()?.id
  getTesterContext().handleExpectedBleDisconnect()
  if (id) void endLeftLink(id)
}
