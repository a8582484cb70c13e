/*
 * Picks the dialog that belongs to the run state of a live test. A dialog changes nothing by
 * itself: its buttons call confirm or dismiss on the test, the test moves to another state, and
 * the next render shows what follows. Dialogs that only inform offer dismiss alone, while those
 * that ask offer both.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { askToRepeat } from '../../i18n/texts'
import { prepareDeviceAndConfigAlertMessage } from '../../measurement/compatibility'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { getSetup } from '../cabling'
import { LossQuestion } from './LossQuestion'
import type { LiveTest } from './liveTest'
import { SwapCablePrompt } from './SwapCablePrompt'
import type { RunState } from './testRunFlow'

interface TestQuestionsProps {
  test: LiveTest
  run: RunState
}

/** What a test has to tell or to ask before it goes on. */
export function TestQuestions({ test, run }: TestQuestionsProps) {
  const setup = useAppSelector(getSetup)
  // Worked out before the switch, although only a refusal shows it: a hook must be called on each
  // render and cannot sit in one of the branches.
  const mismatch = useCurrent(() => prepareDeviceAndConfigAlertMessage(CurrentProfile, setup))
  // The arrow keeps the method bound to its test and holds back whatever arguments a button would
  // pass.
  const confirm = () => test.confirm()
  const dismiss = () => test.dismiss()
  const { SetReference, AutoTestPopup, AutomatedAutoTest, home_Autotest: hub } = strings
  switch (run) {
    case 'refused':
      return (
        <PopupModalComponent
          labelName={SetReference.MISMATCHSELECTION}
          descriptionName={mismatch}
          onpressOK={dismiss}
        />
      )
    // One question for two moments: before the start, when there is no set reference, and after an
    // answer, when it came from a far tester that the reference does not belong to.
    case 'confirmingNoReference':
    case 'confirmingUnreferenced':
      return (
        <PopupModalComponent
          labelName={SetReference.MISSINGSETREFTITLE}
          descriptionName={SetReference.MISSINGSETREFMSG}
          onpressOK={confirm}
          onpressCancel={dismiss}
        />
      )
    case 'confirmingNoRoom':
      return (
        <PopupModalComponent
          labelName={hub.STORAGEFULLTITLE}
          descriptionName={hub.STORAGEFULLMSG}
          onpressOK={confirm}
          onpressCancel={dismiss}
        />
      )
    // Confirming lets the unsaved result go; dismissing keeps it and starts nothing.
    case 'confirmingLoss':
      return <LossQuestion onLose={confirm} onStay={dismiss} />
    case 'confirmingLabel':
      return (
        <PopupModalComponent
          labelName={hub.ALERTTITLE}
          descriptionName={hub.TRCCHECKLABEL}
          onpressOK={confirm}
          onpressCancel={dismiss}
        />
      )
    // The label in question is read straight from the state of the test; without one the question
    // is built with an empty label.
    case 'confirmingRepeat':
      return (
        <PopupModalComponent
          labelName={hub.ALERTTITLE}
          descriptionName={askToRepeat(test.state.read().repeatedLabel ?? '')}
          onpressOK={confirm}
          onpressCancel={dismiss}
        />
      )
    case 'timedOut':
      return (
        <PopupModalComponent
          labelName={SetReference.ALERTTITLE}
          descriptionName={AutoTestPopup.AUTOTESTPOPTAKINGLKONGTIME}
          onpressOK={dismiss}
        />
      )
    case 'notStarted':
      return (
        <PopupModalComponent
          labelName={AutomatedAutoTest.UNSUCCESS}
          descriptionName={SetReference.RECONNECTDEVICE}
          onpressOK={dismiss}
        />
      )
    case 'firmwareDiffers':
      return (
        <PopupModalComponent
          labelName={SetReference.NOXELFIRMWAREMISMATCHTITLE}
          descriptionName={SetReference.NOXELFIRMWAREMISMATCHMESSAGE}
          onpressOK={dismiss}
        />
      )
    // Dismissing here ends the test as a whole, so the first direction has to be measured again as
    // well.
    case 'awaitingSwap':
      return <SwapCablePrompt isOwn={test.isOwn} onContinue={confirm} onCancel={dismiss} />
    // The states with nothing to tell or ask, such as idle and measuring, end up here.
    default:
      return null
  }
}
