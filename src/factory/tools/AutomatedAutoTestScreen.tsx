/*
 * Lets a user start a series of tests at a chosen interval, shows its progress and stops it after
 * a confirmation. Start hands the typed interval to armContinuousTest, which answers with an
 * obstacle or with nothing; an obstacle becomes a popup, and nothing leads on to Home_AutoTest.
 * The running series is not kept here but read through useContinuousTest, so on coming back the
 * screen shows the series that is still going. While there is one, the interval is locked and the
 * stop button takes the place of the start button.
 */
import { useEffect, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { AutomatedAutoTestInfo, CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { store } from '../../core/store'
import { strings } from '../../i18n/strings'
import { prepareDeviceAndConfigAlertMessage } from '../../measurement/compatibility'
import { platform } from '../../platform/platform'
import { NoTester } from '../../tester/NoTester'
import { getTesterContext } from '../../tester/testerContext'
import { getSetup } from '../../testing/cabling'
import { INTERVAL } from '../../testing/seriesInterval'
import { ActionButton } from '../../ui/ActionButton'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import cards from '../../ui/cards.module.css'
import { DecimalInput } from '../../ui/DecimalInput'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { Spinner } from '../../ui/Spinner'
import styles from './AutomatedAutoTestScreen.module.css'
import { armContinuousTest, type Obstacle } from './continuousTest'

/**
 * Adds this screen to the routes that navigation knows by type; undefined means that it takes no
 * parameters.
 */
declare module '../../ui/navigation' {
  interface Routes {
    AutomatedAutoTestScreen: undefined
  }
}

/**
 * Has the order in which the modal at the end of the screen reads it: index 0 is the title, index
 * 1 the text.
 */
type Popup = readonly [title: string, text: string]

/**
 * Turns the obstacle into words by looking at the profile and the setup as they are now, not as
 * they were when the start was refused.
 */
function explain(obstacle: Obstacle): Popup {
  const texts = strings.SetReference
  // As a Record over Obstacle, this stops compiling when a new obstacle has no text. The entries
  // are functions so that only the popup that is needed gets built; the others never touch the
  // profile or the store.
  const popups: Record<Obstacle, () => Popup> = {
    setupUnsupported: () => [
      texts.CONFIGNOTSUPPORT,
      [
        texts.MISMATCHPROFILETEXTPART1,
        strings.ConfigurationType[CurrentProfile.Configuration] + texts.MISMATCHPROFILETEXTPART2,
      ].join('\n'),
    ],
    labelsAdHoc: () => [texts.LABELSCHMEMISMATCH, texts.LABELESCHEMEMISMATCHDESCRIPTION],
    referenceMissing: () => [texts.CONFIGNOTSUPPORT, texts.SETREFERROR],
    // The only text that depends on both sides: it is made from the current profile and from the
    // setup in the store.
    mismatch: () => [
      texts.MISMATCHSELECTION,
      prepareDeviceAndConfigAlertMessage(CurrentProfile, getSetup(store.getState())),
    ],
    cableBroken: () => [texts.BROKENCONNECTIVITY, texts.CABLECONNECTIVITYBROKEN],
    intervalWrong: () => [
      strings.AutomatedAutoTest.VALIDATIONTITLE,
      strings.AutomatedAutoTest.VALIDATIONMESSAGE,
    ],
  }
  return popups[obstacle]()
}

/**
 * Pressing the button merely opens the question; the series goes on until the user confirms.
 */
function StopButton() {
  const [isAsking, setAsking] = useState(false)
  const texts = strings.AutomatedAutoTestInProgressIndication
  // Closes the question first, then ends the series through the tester's context. The button
  // itself disappears once useContinuousTest no longer reports a series.
  const stop = () => {
    setAsking(false)
    getTesterContext().stopContinuousTest()
  }
  return (
    <>
      <ActionButton
        label={strings.AutomatedAutoTest.STOPTEST}
        onPress={() => setAsking(true)}
        testID="StopContinuousTest"
      />
      {isAsking && (
        <PopupModalComponent
          labelName={texts.STOPCONTINUOSTEST}
          descriptionName={texts.STOPCONTINUOSTESTMESSAGE}
          onpressOK={stop}
          onpressCancel={() => setAsking(false)}
        />
      )}
    </>
  )
}

/** Reports where a test was made say so only with it. */
async function askForPosition(): Promise<void> {
  // A request that fails counts as denied. The answer is logged and nothing else, so a refusal
  // does not keep a series from starting.
  const answer = await platform.permissions.request('location').catch(() => 'denied')
  logInfo(`Geolocation Permission in Automated Auto Test sceen | ${answer}`, LogCategory.PERMISSION)
}

/** Tests the same cable again and again, until someone stops it. */
export default function AutomatedAutoTestScreen() {
  const navigation = useNavigation()
  // Empty as long as no series runs; this one value decides between start and stop button, locks
  // the field and shows the progress.
  const series = useContinuousTest()
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  // Kept as text because the field is edited as text, and passed on unparsed. The usual interval
  // stands in only for a missing one; a stored 0 would be shown as 0.
  const [seconds, setSeconds] = useState(
    String(AutomatedAutoTestInfo.TestInterval ?? INTERVAL.usual),
  )
  const [isStarting, setStarting] = useState(false)
  const [obstacle, setObstacle] = useState<Obstacle>()
  // Asks once, when the screen opens. The void matters: React would take a returned promise for a
  // cleanup function.
  useEffect(() => void askForPosition(), [])

  const start = async () => {
    setStarting(true)
    // A function and not a value, because the user may leave while the start is being prepared;
    // armContinuousTest can ask it at any point along the way.
    const isWanted = () => navigation.isFocused()
    const found = await armContinuousTest(seconds, isWanted)
    setStarting(false)
    setObstacle(found)
    // Asked once more after the wait, so that a user who has gone elsewhere in the meantime is not
    // pulled over to the test screen.
    if (!found && isWanted()) navigation.navigate('Home_AutoTest')
  }
  const goHome = () => {
    logInfo('Moved from Automated Auto Test screen to home screen')
    navigation.navigate('NewHomeScreen')
  }
  const goBack = () => {
    logInfo('Moved from Automated Auto Test screen to back')
    navigation.navigate('FactoryMenuScreen')
  }
  const texts = strings.AutomatedAutoTest
  // Undefined without an obstacle, which keeps the modal away; its OK button clears the obstacle
  // and thereby closes it.
  const popup = obstacle && explain(obstacle)
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.AUTOMATEDAUTOTEST} />
      <main className={cards.cards} data-testid="AutomatedAutoTestScreen">
        <Section>
          <div className={styles.interval}>
            <span aria-hidden>{texts.TESTINTERVAL}</span>
            <DecimalInput
              className={styles.field}
              value={seconds}
              onChangeValue={setSeconds}
              isEditable={!series}
              label={texts.TESTINTERVAL}
              returnKeyType="done"
              testID="TestInterval"
            />
          </div>
          <p className={styles.note}>{texts.RESULTINFOMESSAGE}</p>
        </Section>
        {series && (
          <Section>
            <p className={styles.progress} data-testid="ContinuousProgress">
              <Spinner />
              {series.started === 0
                ? texts.TESTSTART
                : `${series.completed}/${series.started} ${texts.TESTINPROGRESS}`}
            </p>
          </Section>
        )}
        {!isConnected && <NoTester text={strings.home_Autotest.TESTER + texts.ISDISCONNECTED} />}
      </main>
      <div className={styles.foot}>
        {series ? (
          <StopButton />
        ) : (
          <ActionButton
            label={texts.STARTTEST}
            disabled={!isConnected}
            isLoading={isStarting}
            onPress={start}
            testID="StartContinuousTest"
          />
        )}
      </div>
      <BackBottomComponent onclickBack={goBack} onclickHome={goHome} />
      {popup && (
        <PopupModalComponent
          labelName={popup[0]}
          descriptionName={popup[1]}
          onpressOK={() => setObstacle(undefined)}
        />
      )}
    </CustomScreen>
  )
}
