// Nothing leads here: the app's buttons take the live test.
import { useCallback, useEffect, useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { useAppDispatch, useAppSelector } from '../../core/store'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { NoTester } from '../../tester/NoTester'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import cards from '../../ui/cards.module.css'
import { HeaderComponentWithProjectAndProfile } from '../../ui/HeaderComponentWithProjectAndProfile'
import { useFocusEffect, useIsFocused, useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { LiveTestParams } from '../liveTest/liveTest'
import { TestProgressOverlay } from '../liveTest/TestProgressOverlay'
import { TestQuestions } from '../liveTest/TestQuestions'
import { isBusy } from '../liveTest/testRunFlow'
import { useUnsavedResult } from '../liveTest/unsavedResults'
import { useLiveTest } from '../liveTest/useLiveTest'
import { toHub } from '../routes'
import { handOverTest } from './finishedTest'
import { useTesterDisplay } from './useTesterDisplay'

const noParams: LiveTestParams = {}

/** So long a series shows that one of its tests gave no result. */
const SERIES_MS = 2000

/** Why there is no result, where the test itself does not say it. */
function NoResult({ onClose }: { onClose: () => void }) {
  const dispatch = useAppDispatch()
  const { isDeviceDisconnect, disconnectedDeviceName } = useAppSelector(
    state => state.bleConnectInfo,
  )
  const { SetReference, AutoTestPopup, home_Autotest: hub } = strings
  if (!isDeviceDisconnect) {
    return (
      <PopupModalComponent
        labelName={SetReference.ALERTTITLE}
        descriptionName={AutoTestPopup.AUTOTESTPOPTAKINGLKONGTIME}
        onpressOK={onClose}
      />
    )
  }
  const close = () => {
    // Told once: the next screen would tell it again.
    dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
    onClose()
  }
  return (
    <PopupModalComponent
      labelName={hub.DISCONNECT}
      descriptionName={(disconnectedDeviceName || hub.TESTER) + hub.ISDISCONNECTED}
      onpressOK={close}
    />
  )
}

/** Shows a test for as long as the tester measures; its result has a screen of its own. */
export default function AutoTestScreen() {
  const { params = noParams } = useRoute<'AutoTestProgressScreen'>()
  const navigation = useNavigation()
  const test = useLiveTest(params, true)
  const { run, label } = useLiveValue(test.state)
  const hasResult = useLiveValue(test.outcome.state, outcome => outcome !== null)
  const isSeries = useContinuousTest() !== null
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const [hasBegun, setBegun] = useState(false)
  const isFocused = useIsFocused()
  useTesterDisplay(test, run)
  useUnsavedResult(test.outcome)

  const isOver = run === 'idle'
  const isStuck = !isBusy(run) && !hasResult
  useEffect(() => {
    if (!isOver) setBegun(true)
    // From beneath another screen it would take the place of that one.
    if (!isOver || !hasResult || !isFocused) return
    handOverTest(test.outcome)
    navigation.replace('SummaryAutoTest', { cableId: label, trcMode: params.trcMode })
  }, [isOver, hasResult, isFocused, test, label, params, navigation])
  useFocusEffect(
    useCallback(() => {
      if (!isSeries || !isStuck) return
      const timer = setTimeout(() => navigation.dispatch(toHub()), SERIES_MS)
      return () => clearTimeout(timer)
    }, [isSeries, isStuck, navigation]),
  )

  const goBack = () => {
    if (isStuck) return navigation.dispatch(toHub())
    const text = strings.Toast.AUTOTESTISINPROGRESSCANNOTNAVIGATE
    ToastService.show(text, 'error', ToastTime.LONG)
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponentWithProjectAndProfile job={test.tested.job} />
      <main className={cards.cards} data-testid="AutoTestProgress">
        {isConnected || !isStuck ? (
          <TestProgressOverlay
            test={test}
            label={label}
            isPreparingResult={run === 'grading'}
            isPoEMode={false}
          />
        ) : (
          <NoTester />
        )}
      </main>
      <BackBottomComponent onclickBack={goBack} btnShow={false} />

      {isStuck && isOver && hasBegun && !isSeries && (
        <NoResult onClose={() => navigation.dispatch(toHub())} />
      )}
      {!(isStuck && isSeries) && <TestQuestions test={test} run={run} />}
    </CustomScreen>
  )
}
