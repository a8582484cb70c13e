/*
 * Shows the firmware update of the connected tester and lets its user start it. One UpdateRun for
 * each mounted screen holds the state; the component reads it as a live value and draws from it
 * the details, the progress, the foot with its button and the popup at the end. Control goes back
 * to the run through press and dismiss. While an update is under way the link may end, so the
 * absence of a tester is shown only in 'ready', and the details are drawn from the tester that was
 * connected last.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { CurrentDeviceInfo } from '../core/current'
import { useLiveValue } from '../core/liveValue'
import { logInfo } from '../core/log'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { isTesterIdentified } from '../tester/firmwareCheck'
import { NoTester } from '../tester/NoTester'
import { ActionButton } from '../ui/ActionButton'
import { BackBottomComponent, DisableBackBottomComponent } from '../ui/BottomBar'
import { CustomScreen } from '../ui/CustomScreen'
import { HeaderComponent } from '../ui/HeaderComponent'
import { CommonActions, useFocusEffect, useNavigation, useRoute } from '../ui/navigation'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { Remark } from '../ui/Remark'
import { type BatteryWarning, useBatteryGate } from './batteryGate'
import { UpdateDetails, UpdateProgress, UpToDate } from './UpdateDetails'
import styles from './UpdateFirmwareScreen.module.css'
import { isUpdating, type UpdateState } from './updateFlow'
import { UpdateRun } from './updateRun'
import { useWayOut } from './wayOut'

/**
 * Types the parameters that useRoute gives for this route. They may be left out altogether; both
 * flags then count as false.
 */
declare module '../ui/navigation' {
  interface Routes {
    UpdateFirmwareScreen:
      | {
          /** The tester receives all of its firmware, whatever it has. */
          forceFWUpdate?: boolean
          /** The tester is of no use without the update. */
          liteFirmwareGate?: boolean
        }
      | undefined
  }
}

/** How an update ended, in the words of the screen. */
function outcomeOf(state: UpdateState): { title: string; text?: string } | undefined {
  const texts = strings.UpdateSoftwareVerionScreen
  // 'ready' and the busy states fall to the default and get no popup. A new end state needs a case
  // here, or its user has no OK to press and the run is not dismissed.
  switch (state) {
    case 'succeeded':
      return { title: texts.FWUPGRADESUCCESSFULLY, text: texts.PLEASEWAITFORRESTART }
    case 'failed':
      return { title: texts.UPGRADEUNSUCCESS }
    case 'radioNotStarted':
      return { title: texts.DEFFAILED }
    case 'copperNotReady':
      return { title: texts.UPGRADEUNSUCCESS, text: texts.NOTREADY }
    case 'copperUnconfirmed':
      return { title: texts.UNCONFIRMEDTITLE, text: texts.UNCONFIRMED }
    case 'copperSilent':
      return { title: texts.ASSUMEDTITLE, text: texts.ASSUMED }
    default:
      return undefined
  }
}

/** The connected tester, or the one that was connected last: an update ends its link. */
function useLastTester() {
  const tester = useCurrent(() => CurrentDeviceInfo)
  // Replaced only by a render that finds a connection, so after a loss the details still have
  // versions to show. Before the first connection it holds what the first render found.
  const last = useRef(tester)
  if (tester.IsConnected) last.current = tester
  return last.current
}

function useUpdateRun(isForced: boolean): UpdateRun {
  // The initializer runs once per mount: a later change of isForced does not reach a run that
  // exists.
  const [run] = useState(() => new UpdateRun(isForced))
  // What open returns is the cleanup, which React calls when the screen unmounts.
  useEffect(() => run.open(), [run])
  // Joined to one string because hook dependencies are compared by identity: equal values give an
  // equal string, while an array would be new each time and would renew the plan without need.
  const tester = useCurrent(() => {
    const { IsConnected, SerialNumber, STMVersion, NRFVersion } = CurrentDeviceInfo
    return [IsConnected, SerialNumber, STMVersion, NRFVersion].join()
  })
  // A changed tester string gives a new callback, and with it a new plan. `void` drops the
  // promise, since an effect may return nothing but a cleanup.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: each tester has its own plan
    useCallback(() => void run.plan(), [run, tester]),
  )
  return run
}

/** What can be done now, or why nothing can be done. */
function UpdateFoot({ run, warning }: { run: UpdateRun; warning: BatteryWarning }) {
  // Three cases: null is not known yet and draws nothing, undefined means that nothing stands in
  // the way, and a name gives the remark that takes the place of the button.
  const obstacle = useLiveValue(run.state, state => state.obstacle)
  const isCopper = useCurrent(() => CurrentDeviceInfo.CopperTesterON)
  const texts = strings.UpdateSoftwareVerionScreen
  // It is known before anybody could read about it.
  if (obstacle === null) return null
  // Of the two warnings only 'charge' disables the button. With 'plugIn' the remark is shown and
  // the update can still be started.
  return (
    <div className={styles.foot}>
      {obstacle ? (
        <Remark testID="UpdateObstacle">
          {obstacle === 'noImage' ? texts.NOIMAGE : texts.NEEDSANDROID}
        </Remark>
      ) : (
        <>
          {warning === 'charge' && (
            <Remark>{isCopper ? texts.COPPER_CHARGEDEVICE : texts.CHARGEDEVICE}</Remark>
          )}
          {warning === 'plugIn' && <Remark>{texts.CHECKDEVICECHARGINGSTATE}</Remark>}
          <ActionButton
            label={texts.UPDATENOW}
            onPress={() => run.press()}
            disabled={warning === 'charge'}
            testID="UpdateNow"
          />
        </>
      )}
    </div>
  )
}

/** Brings the firmware of the connected tester to what the app carries for it. */
export default function UpdateFirmwareScreen() {
  const navigation = useNavigation()
  const { params } = useRoute<'UpdateFirmwareScreen'>()
  const run = useUpdateRun(params?.forceFWUpdate === true)
  const { run: state, percent, update, obstacle } = useLiveValue(run.state)
  const tester = useLastTester()
  const isConnected = useCurrent(isTesterIdentified)
  const warning = useBatteryGate()
  const wayOut = useWayOut(run, params?.liteFirmwareGate === true)

  const openSettings = () => {
    // What lies beneath them stays: a result there may have yet to be saved.
    if (navigation.getState().routes.some(({ name }) => name === 'SettingScreen')) {
      navigation.navigate('SettingScreen')
      return
    }
    // Without settings in the stack they become its only route, so this screen is gone from it.
    navigation.dispatch(CommonActions.reset({ index: 0, routes: [{ name: 'SettingScreen' }] }))
  }
  const openHome = () => {
    logInfo('Moved from UpdateSoftwaveversion screen to home screen')
    navigation.navigate('NewHomeScreen')
  }
  const outcome = outcomeOf(state)
  // `state` is the value of this render, so it still reads 'succeeded' after dismiss has put the
  // run back to 'ready'. After any other end the user stays here and can try again.
  const close = () => {
    run.dismiss()
    if (state === 'succeeded') openHome()
  }
  const isReady = state === 'ready'
  // A processor without its radio only gets half-way.
  const isWhole = percent === 100
  // In the other states a missing link may belong to the update, as when the tester restarts.
  const isLost = isReady && !isConnected
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.UpdateSoftwareVerionScreen.UPDATE} />
      <main className={styles.content} data-testid="UpdateFirmwareScreen">
        {isLost && <NoTester />}
        {!isLost && !update && <UpToDate />}
        {!isLost && update && (
          <UpdateDetails
            tester={tester}
            versions={update.versions}
            canInstall={obstacle === undefined}
          />
        )}
        {(isUpdating(state) || (state === 'succeeded' && isWhole)) && (
          <UpdateProgress percent={percent} isDone={isWhole && !tester.CopperTesterON} />
        )}
      </main>
      {isReady && isConnected && update && <UpdateFoot run={run} warning={warning} />}
      {wayOut.isClosed ? (
        <DisableBackBottomComponent />
      ) : (
        <BackBottomComponent
          onclickBack={wayOut.leave(openSettings)}
          onclickHome={wayOut.leave(openHome)}
        />
      )}
      {outcome && (
        <PopupModalComponent
          labelName={outcome.title}
          descriptionName={outcome.text}
          onpressOK={close}
        />
      )}
      {wayOut.isAsking && (
        <PopupModalComponent
          labelName={strings.bleText.FIRMWAREUPGRADE}
          descriptionName={strings.bleText.LITEFIRMWAREMANDATORYUPDATEINFO}
          onpressOK={wayOut.letTesterGo}
        />
      )}
    </CustomScreen>
  )
}
