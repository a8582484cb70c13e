/*
 * Turns the start reports of a tester into navigation, store triggers and the state of an overlay.
 * One listener reads the operation from the first byte and hands the report to the follower for a
 * set reference, an auto test or a reference-cord test. The first two announce the awaited answer,
 * ask for status reports, register for completion and then open a screen or trigger the open one.
 * The third opens no screen: it keeps its state in this module until a result, a final status, a
 * timeout or the end of listening dismisses it.
 */
import {
  ConnectionType,
  DeviceConfigurationType,
  LogCategory,
  TestTypeSetup,
} from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import type { Subscription } from '../core/eventBus'
import { logDebug, logInfo } from '../core/log'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { onTesterEvent } from '../drivers/testerEvents'
import { registerTestCompletedNotification } from '../testRun/testRun'
import { awaitAnswer, clearPendingAutoTestCompletion } from '../testRun/whoseAnswer'
import { getActiveRouteName, navigationRef } from '../ui/navigation'
import { isFirmwareUpdating } from './firmwareUpdating'

/** A reference-cord test that never reports must not cover the app for ever. */
const TRC_LIMIT_MS = 30_000
/** The whole report with which a tester ends a reference-cord test. */
const FINAL_STATUS = 9
/** The second byte of a report. */
const LOOPBACK = 1

const info = (text: string, ...more: unknown[]): void =>
  logInfo(text, LogCategory.BLECOMMUNICATION, ...more)
const debug = (text: string, ...more: unknown[]): void =>
  logDebug(text, LogCategory.BLECOMMUNICATION, ...more)

/**
 * Success and failure both end in the log, so the promise does not reject and callers may drop it
 * with void.
 */
async function ask(request: () => Promise<unknown>, done: string, failed: string): Promise<void> {
  try {
    await request()
    info(done)
  } catch (error) {
    info(failed, error)
  }
}

const followTestStatus = (): void =>
  void ask(
    () => DeviceManagerProxy().startSetReferenceStatusNotification(),
    'RESPONSE OF SET-REF NOTIFICATION ON | 6603',
    'NOTIF RES-ERROR VALUE:::',
  )

async function awaitCompletion(connectionType: ConnectionType): Promise<void> {
  // What is still kept came before the start, from another cable; later it is the answer, which the
  // screen that opens has yet to hear.
  const { remoteAutoTestTrigger } = store.getState().fiberDeviceWireMap
  if (!remoteAutoTestTrigger) clearPendingAutoTestCompletion()
  // Callers await this before they navigate, so the registration is done by the time the screen
  // opens.
  await registerTestCompletedNotification(connectionType, CurrentProfile)
}

async function followSetReference(isTimed: boolean): Promise<void> {
  if (store.getState().fiberDeviceWireMap.suppressCertificateSetReferenceNavigation) {
    info('Suppress SetReference navigation for certificate report generation')
    return
  }
  // While one is taken here, the report is its echo.
  if (!store.getState().autoConnectInfo.setRefLoading) awaitAnswer('reference', { isTimed })
  followTestStatus()
  // An open SetReference screen is told through the store; navigating and registering for
  // completion are left out.
  if (getActiveRouteName() === 'SetReference') {
    store.dispatch({ type: 'SET_REMOTE_SET_REFERENCE_TEST_TRIGGER', payload: true })
    return
  }
  await awaitCompletion(ConnectionType.DUAL_END_CONNECTED)
  navigationRef.navigate('SetReference', { isMainStartedSetRef: true })
}

async function followAutoTest(isTimed: boolean): Promise<void> {
  // A tester also reports the tests that this app started; following those would open the screen a
  // second time.
  if (store.getState().fiberDeviceWireMap.isTestStartByThisApp) {
    info('Ignoring self auto-test start notification on main end')
    return
  }
  awaitAnswer('test', { isTimed })
  followTestStatus()
  const isLoopback = CurrentProfile.Configuration === DeviceConfigurationType.LL
  await awaitCompletion(
    isLoopback ? ConnectionType.LOCAL_LOOP_CONNECTED : ConnectionType.DUAL_END_CONNECTED,
  )
  // Read again because time has passed in the await: of two reports that both got this far, the
  // first sets the trigger and the second stops here.
  if (store.getState().fiberDeviceWireMap.remoteAutoTestTrigger) return
  store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
  store.dispatch({ type: 'SET_IS_TEST_START_BY_THIS_APP', payload: false })
  navigationRef.navigate('TestScreen', {
    cableId: CurrentProfile.LabelScheme?.CurrentLabel || 'Label needs to manage in new flow',
    startedFromRemote: true,
    expectedConnectionType: ConnectionType.DUAL_END_CONNECTED,
  })
}

// Reference cords tested from the other end

let isTrcRunning = false
/**
 * Defined exactly as long as a remote reference-cord test is followed, so it serves both as the
 * way to end it and as the sign that the overlay is up.
 */
let dismissTrc: (() => void) | undefined

export const isRemoteTrcShown = (): boolean => dismissTrc !== undefined

/**
 * Marks a reference-cord test run by this app. followTrcTest then ignores the start report until
 * stopTRCTest clears the mark.
 */
export function updateStartTRCTest(): void {
  isTrcRunning = true
  store.dispatch({ type: 'SET_TRC_TEST_RUNNING', payload: true })
}

export function stopTRCTest(): void {
  isTrcRunning = false
  store.dispatch({ type: 'SET_TRC_TEST_RUNNING', payload: false })
}

function followTrcTest(changed: () => void): void {
  // True for a test of this app as well as for one already followed, so a repeated report adds no
  // second listener or timer.
  if (isTrcRunning) return
  awaitAnswer('test', { isTimed: false })
  isTrcRunning = true
  info('TRC TEST START NOTIFICATION RECEIVED ON REMOTE END')
  info('TRC TEST START NOTIFICATION ON REMOTE END')
  // Kept for the whole test, so the stop request goes to the same object as the start request.
  const tester = DeviceManagerProxy()
  void ask(
    () => tester.startAutoTestDualEndNotification(),
    'RESPONSE OF TRC TEST NOTIFICATION ON | 6603',
    'NOTIF RES-ERROR VALUE:::',
  )

  let results = 0
  let timer: ReturnType<typeof setTimeout>
  // Starts the 30 s anew. With DEBD, a first result after 20 s moves the end to 50 s at the
  // latest.
  const limitWait = (): void => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      info('TRC TEST POPUP TIMEOUT ON REMOTE END')
      dismissTrc?.()
    }, TRC_LIMIT_MS)
  }
  const listener = onTesterEvent('SET_REF_DATA_VALUE', () => {
    results++
    info('TRC TEST RESULT NOTIFICATION RECEIVED ON REMOTE END')
    // DEBD brings one result for each direction: the first extends the wait, the second dismisses.
    // In other configurations the first result is already the last.
    if (CurrentProfile.Configuration !== DeviceConfigurationType.DEBD || results === 2) {
      dismissTrc?.()
      return
    }
    info('TRC TEST FIRST DEBD RESULT RECEIVED ON REMOTE END, WAITING FOR SECOND DIRECTION')
    limitWait()
  })
  // The state is cleared before `changed` is called, so whoever reads isRemoteTrcShown in response
  // gets false. Once it is undefined, the optional calls elsewhere do nothing, and a test cannot
  // be dismissed twice.
  dismissTrc = () => {
    isTrcRunning = false
    dismissTrc = undefined
    listener.remove()
    clearTimeout(timer)
    info('TRC TEST POPUP DISMISSED ON REMOTE END')
    void ask(
      () => tester.stopAutoTestDualEndNotification(),
      'TRC TEST STOP NOTIFICATION ON REMOTE END',
      'NOTIF RES-ERROR VALUE:::',
    )
    changed()
  }
  limitWait()
  // Comes after dismissTrc is set, because the caller reads the new state from it.
  changed()
  const route: string | null = getActiveRouteName()
  // These two screens get a trigger through the store besides the overlay.
  if (route === 'TRCTestConfigScreen' || route === 'AutoTestProgressScreen') {
    store.dispatch({ type: 'SET_REMOTE_TRC_TEST_TRIGGER', payload: true })
  }
}

let listener: Subscription | undefined

/**
 * Follows tests that the technician starts on the tester or at the other end. `changed` is called
 * when the overlay of a reference-cord test comes or goes.
 */
export function listenToTesterStarts(changed: () => void): void {
  // While a listener exists, a further call changes nothing, and the first `changed` stays in use
  // until listening is stopped.
  listener ??= onTesterEvent('SET_REFERENCE_OR_AUTO_TEST_START_STATUS', report => {
    if (isFirmwareUpdating.read()) {
      info('Ignored a test start during a firmware update')
      return
    }
    // A report of [2, 1] is an auto test in a loop and counts as timed; [2, 2] does not. In a
    // report of one byte, setup is undefined and isTimed is false.
    const [operation, setup] = report
    // Only a loop is surely timed by the connected tester's own clock.
    const isTimed = setup === LOOPBACK
    // The length counts: [9] ends the followed test, while [9, 2] is not taken for an end.
    if (report.length === 1 && operation === FINAL_STATUS && dismissTrc) {
      info('TRC TEST FINAL DEVICE STATUS RECEIVED ON REMOTE END')
      dismissTrc()
    } else if (operation === TestTypeSetup.SETREFERENCE) void followSetReference(isTimed)
    else if (operation === TestTypeSetup.AUTOTEST) void followAutoTest(isTimed)
    else if (operation === TestTypeSetup.TRCTEST) followTrcTest(changed)
  })
}

export function stopListeningToTesterStarts(): void {
  listener?.remove()
  listener = undefined
  // Ends a followed test too; otherwise its result listener and timer would outlive the watch.
  dismissTrc?.()
}

/** Each connected tester is asked anew to report what is started on it. */
export function startNotificationForTestStartStatus(): void {
  DeviceManagerProxy()
    .startTestStartStatusNotification()
    .then(
      () => debug('START NOTIFICATION OF TEST START STATUS | 6601'),
      error => debug('START NOTIFICATION OF TEST START STATUS ERROR VALUE FROM 6601:', error),
    )
}
