/*
 * Switches the red light on, asks the operator whether it is seen, and makes the answer the
 * verdict. Switching off is registered with the task before the light is switched on, so that it
 * also happens when the start command fails or the question stays unanswered.
 */
import { LogCategory } from '../../../core/constants'
import { logError, logInfo } from '../../../core/log'
import { strings } from '../../../i18n/strings'
import { setVFLInfo } from '../deviceResults'
import type { Step } from '../station'

/** The operator looks whether the red light is on. */
export const faultLocator: Step = {
  name: 'faultLocator',
  label: () => strings.PreProdTestScreen.VFLTEST,
  isOffered: () => true,
  async run({ tester, task, ask }) {
    const { BLECOMMUNICATION } = LogCategory
    task.onEnd(() => {
      tester.writeVFL(0).then(
        () => logInfo(`${Date.now()} | STOP VFL command - 0`, BLECOMMUNICATION),
        error => logError(`${Date.now()} | ERROR WRITE 0 : STOP VFL:${error}`, BLECOMMUNICATION),
      )
    })
    try {
      await task.answer(tester.writeVFL(1))
    } catch (error) {
      // Thrown on after logging, so that no question is asked about a light that was not started.
      logError(`${Date.now()} | ERROR WRITE 1 : START VFL:${error}`, BLECOMMUNICATION)
      throw error
    }
    logInfo(`${Date.now()} | START VFL command - 1`, BLECOMMUNICATION)
    const { VFLSTATUS, VFLMODE } = strings.PreProdTestScreen
    const isOn = await ask({ title: VFLSTATUS, text: VFLMODE, isYesOrNo: true })
    setVFLInfo(isOn ? 1 : 0)
    return { isPassed: isOn }
  },
}
