import { ConnectionType, DeviceConfigurationType } from '../../core/constants'
import { appEvents } from '../../core/eventBus'
import { logError, toJson } from '../../core/log'
import { store } from '../../core/store'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import type { LoopbackData } from '../../packets/testData'
import { registerTestCompletedNotification, TestRunEvent } from '../../testRun/testRun'
import { awaitAnswer, giveUpReference } from '../../testRun/whoseAnswer'

/** Ends the tester's display of its result. */
const END = 9

const loop = { Configuration: DeviceConfigurationType.LL }

/** The tester reports the start of a reference, at which the app opens its screen for references. */
const keepScreen = (payload: boolean): void =>
  void store.dispatch({ type: 'SET_SUPPRESS_CERTIFICATE_SET_REFERENCE_NAVIGATION', payload })

/** Nothing depends on it any more, and the tester may be gone. */
const ignoreFailure = (work: Promise<unknown>): void =>
  void work.catch(error => logError(`The tester was not told of the end | ${toJson(error)}`))

/**
 * Has the connected tester measure its light source through a loop. No test subtracts this reference:
 * it is kept nowhere. The answer ends it.
 */
export function measureLoop(
  onData: (data: LoopbackData) => void,
  onFailure: (error: unknown) => void,
): () => void {
  let isOver = false
  keepScreen(true)
  const subscription = appEvents.addListener(
    TestRunEvent.REFERENCE_COMPLETED,
    (data: LoopbackData) => {
      ignoreFailure(DeviceManagerProxy().writeTestState([END]))
      onData(data)
    },
  )
  const start = async () => {
    await registerTestCompletedNotification(ConnectionType.LOCAL_LOOP_CONNECTED, loop)
    if (isOver) return
    awaitAnswer('reference')
    await DeviceManagerProxy().writeSetReferneceLoopBack()
  }
  start().catch(onFailure)
  return () => {
    isOver = true
    subscription.remove()
    giveUpReference()
    keepScreen(false)
    ignoreFailure(DeviceManagerProxy().stopAutoTestLoopbackNotification())
  }
}
