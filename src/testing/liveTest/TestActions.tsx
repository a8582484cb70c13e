/*
 * Draws the footer of a test from two sources: the outcome of the last test, and the present state
 * of tester, job and cable. TestActions first derives a set of flags, and these decide which
 * remarks appear, which buttons can be pressed and which one stands out. Saving, testing and
 * stopping are callbacks of the parent, while the ways to the hub and to the list of testers are
 * dispatched here.
 */
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { LastVerdict } from '../../jobs/labels/LastVerdict'
import { ActionButton } from '../../ui/ActionButton'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { IMAGE_CONSTANT } from '../../ui/images'
import { LabelText } from '../../ui/LabelText'
import { CommonActions, useNavigation } from '../../ui/navigation'
import { Remark } from '../../ui/Remark'
import { labelOfJob } from '../hub/testHub'
import { testKindOf } from '../kinds/testKinds'
import { toHub } from '../routes'
import styles from './TestActions.module.css'
import type { Outcome } from './testOutcome'

/** That the result is kept, and which cable comes next. */
function Saved({ nextLabel, tested }: Pick<Outcome, 'nextLabel' | 'tested'>) {
  const saved = strings.SummaryAutoTestScreen.INSPECTION_SAVED
  // Stays empty without a next label; the filter below then drops it, and the saved text stands
  // alone without a separator.
  const next = nextLabel && `${strings.home_Autotest.NEXTCABLE}${nextLabel}`
  return (
    <Remark icon={IMAGE_CONSTANT.Pass_Circle} testID="TestSaved">
      <span className={styles.saved}>
        <LabelText>{[saved, next].filter(Boolean).join(' · ')}</LabelText>
        {nextLabel && <LastVerdict label={nextLabel} job={tested.job} />}
      </span>
    </Remark>
  )
}

/** After a reference cord: the cables are tested from the hub. */
function NextCable() {
  const navigation = useNavigation()
  const label = useCurrent(labelOfJob)
  return (
    <ActionButton
      label={`${strings.home_Autotest.NEXTCABLE}\n${label}`}
      fitLabel
      textStyle={{ whiteSpace: 'pre-line' }}
      onPress={() => navigation.dispatch(toHub())}
      testID="NextCable"
    />
  )
}

interface NoTestReasonProps {
  isTesterHere: boolean
  /** A new test would take the place of the result. */
  isSaveDue: boolean
  outcome: Outcome | null
}

/** Why no test can start now. */
function NoTestReason({ isTesterHere, isSaveDue, outcome }: NoTestReasonProps) {
  const navigation = useNavigation()
  const { NOTESTERCONNECTED, LISTOFTESTERS } = strings.bleText
  if (isTesterHere) {
    const { SAVEBEFORENEXT } = strings.SummaryAutoTestScreen
    // With a tester present two causes are left, and a due save is named first. Otherwise it is
    // the cable that is not ready.
    return <Remark>{isSaveDue ? SAVEBEFORENEXT : strings.SetReference.BROKENCONNECTIVITY}</Remark>
  }
  // Without a result the screen itself says so.
  if (!outcome) return null
  const openTesters = () => {
    // The stack is replaced by two routes with the second on top, so going back from the list of
    // testers leads home and not to this screen.
    const routes = [{ name: 'NewHomeScreen' }, { name: 'BleScan' }]
    navigation.dispatch(CommonActions.reset({ index: 1, routes }))
  }
  const action = { label: LISTOFTESTERS, onPress: openTesters, testID: 'ConnectTester' }
  return (
    // Connecting a tester closes this screen: an unsaved result would be lost.
    <Remark action={outcome.save === 'done' ? action : undefined}>{NOTESTERCONNECTED}</Remark>
  )
}

interface TestActionsProps {
  outcome: Outcome | null
  onSave: () => void
  onSaveAs: () => void
  /** Without it the result is all there is to deal with. */
  onTest?: () => void
  onStopSeries: () => void
  /** No test begins before the result is on disk. */
  isSaveFirst?: boolean
}

/** What the technician can do now, under the thumb; the likely step stands out. */
export function TestActions({
  outcome,
  onSave,
  onSaveAs,
  onTest,
  onStopSeries,
  isSaveFirst = false,
}: TestActionsProps) {
  // During a series the start button turns into the stop button, which stays enabled even when no
  // test could begin.
  const isSeries = useContinuousTest() !== null
  const isTesterHere = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  // What a tester said of the fiber outlives its link.
  const kind = useCurrent(() => testKindOf(CurrentProfile))
  // What counts as ready is decided by the kind of the current job, applied to the wiremap in the
  // store.
  const isReady = useAppSelector(state => kind.isReady(state.fiberDeviceWireMap))
  const texts = strings.SummaryAutoTestScreen
  const isCopper = useCurrent(isCopperJob)
  const isSaveOffered = outcome?.isSaveOffered === true
  // A result is open before it is saved, busy while it is being written, and done afterwards. The
  // flags below rest on these three.
  const isOpen = outcome?.save === 'open'
  const isBusy = outcome?.save === 'busy'
  // Applies to copper and to callers that ask for it. In other cases a test can be requested over
  // an open result, and the loss is asked about after the press.
  const isSaveDue = (isCopper || isSaveFirst) && isOpen
  // Each part can block a start by itself. As isSaveDue needs an open result, a finished save
  // frees the button again.
  const canTest = !isBusy && isTesterHere && isReady && !isSaveDue
  // This text is used only during a series; it depends on whether the two save buttons share the
  // row.
  const stopText = isSaveOffered ? strings.AutomatedAutoTest.STOPTEST : texts.STOPCONTINOUSTEST
  const startText = isCopper ? strings.home_Autotest.TEST : strings.home_Autotest.AUTOTEST
  const startIcon = isSeries ? IMAGE_CONSTANT.PowerMeter_StopIcon : IMAGE_CONSTANT.AutoTestIcon
  // Stays true while the save is busy, so the highlight does not jump to the test button for that
  // moment.
  const isSaveNext = isSaveOffered && (isOpen || isBusy)
  // The highlight then moves from Save to Save as, but Save can still be pressed: a second result
  // under the same label is allowed.
  const isLabelTaken = isOpen && outcome.repeatedLabel !== undefined
  // Once the result of a cord is saved, the save buttons give way to NextCable, and the test
  // button gives up its highlight.
  const isCordDone = outcome?.tested.cord !== undefined && outcome.save === 'done'
  return (
    <footer className={styles.actions}>
      {outcome && !isOpen && !isBusy && <Saved {...outcome} />}
      {isLabelTaken && (
        <Remark testID="RepeatedLabel">
          {formatString(texts.LABELHASRESULT, outcome.repeatedLabel)}
        </Remark>
      )}
      {onTest && !isSeries && !isBusy && !canTest && (
        <NoTestReason isTesterHere={isTesterHere} isSaveDue={isSaveDue} outcome={outcome} />
      )}
      <div className={styles.buttons}>
        {isSaveOffered && !isCordDone && (
          <>
            <ActionButton
              tag={isSaveNext && !isLabelTaken ? 'positive' : 'negative'}
              icon={IMAGE_CONSTANT.SaveIcon}
              label={texts.SAVE}
              fitLabel
              disabled={!isOpen}
              isLoading={isBusy}
              onPress={onSave}
              testID="TestSave"
            />
            <ActionButton
              tag={isLabelTaken ? 'positive' : 'negative'}
              label={texts.SAVEAS}
              fitLabel
              disabled={!isOpen}
              onPress={onSaveAs}
              testID="TestSaveAs"
            />
          </>
        )}
        {onTest && (
          <ActionButton
            tag={isSaveNext || isCordDone ? 'negative' : 'positive'}
            icon={isSaveOffered ? undefined : startIcon}
            label={isSeries ? stopText : startText}
            fitLabel
            isLoading={isBusy && !isSaveOffered}
            disabled={!isSeries && !canTest}
            onPress={isSeries ? onStopSeries : onTest}
            testID="TestStart"
          />
        )}
        {isCordDone && <NextCable />}
      </div>
    </footer>
  )
}
