/*
 * Lets the user set the loss limits and the label of a reference cord, then starts its test. A
 * single CordSetUp holds the draft: the rows edit it, saving it checks and stores the limits, and
 * only then is it known whether the label is already in use. A used label has to be confirmed in a
 * popup first; otherwise the test begins at once. Both ways end in the same start function, which
 * marks the test as this app's own and the profile as a cord's before it opens the test screen.
 */
import { useCallback, useEffect, useId, useState } from 'react'
import { CurrentDeviceInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { getJobWavelengths } from '../../../core/kinds'
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { store, useAppSelector } from '../../../core/store'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { NoTester } from '../../../tester/NoTester'
import { useContinuousTest } from '../../../ui/AutomatedAutotestInProgressIndication'
import { DecimalRow } from '../../../ui/frames/DecimalRow'
import { EditScreen } from '../../../ui/frames/EditScreen'
import { HeaderComponentWithProjectAndProfile } from '../../../ui/HeaderComponentWithProjectAndProfile'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { useFocusEffect, useIsFocused, useNavigation } from '../../../ui/navigation'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { Section } from '../../../ui/Section'
import { TextField } from '../../../ui/TextField'
import { isFiberConnected } from '../../cabling'
import '../../routes'
import { CordSetUp } from './cordSetUp'
import styles from './TRCTestConfigScreen.module.css'

declare module '../../../ui/navigation' {
  interface Routes {
    TRCTestConfigScreen: undefined
  }
}

/**
 * Two separate selections from the draft: the text as typed, and the first fault that concerns the
 * label. Faults of the limits are not shown here.
 */
function LabelRow({ draft }: Pick<CordSetUp, 'draft'>) {
  const id = useId()
  const label = useLiveValue(draft.state, ({ values }) => values.label)
  const fault = useLiveValue(draft.state, ({ faults }) => faults.find(f => f.field === 'label'))
  return (
    <div className={styles.row}>
      <label htmlFor={id}>{strings.TRCConfig.TRCLabel}</label>
      <TextField
        id={id}
        name="label"
        className={styles.field}
        value={label}
        onChangeText={text => draft.change({ label: text })}
        returnKeyType="done"
        isWrong={fault !== undefined}
        testID="CordLabel"
      />
      {fault && (
        <p role="alert" className={styles.fault}>
          {fault.text}
        </p>
      )}
    </div>
  )
}

/** A test of a cord that the other end has started is none that waits here. */
function useFarEndIgnored(): void {
  // A screen that stays mounted below another one must not clear the trigger, hence the check of
  // the focus.
  const isFocused = useIsFocused()
  const isStarted = useAppSelector(
    ({ fiberDeviceWireMap: live }) => live.remoteTRCTestTrigger && isFiberConnected(live),
  )
  // Clearing the trigger makes isStarted false, so the effect runs once more, returns early and
  // comes to rest.
  useEffect(() => {
    if (!isFocused || !isStarted) return
    store.dispatch({ type: 'SET_REMOTE_TRC_TEST_TRIGGER', payload: false })
  }, [isFocused, isStarted])
}

/** Before the links the technician tests his own cords, which may lose far less. */
export default function TRCTestConfigScreen() {
  const navigation = useNavigation()
  // Created by the initializer, so one set-up, with its typed label, lasts as long as the screen
  // is mounted.
  const [setUp] = useState(() => new CordSetUp())
  const [isAsking, setAsking] = useState(false)
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const tester = useCurrent(() => CurrentDeviceInfo.FiberDeviceType)
  // Runs at each focus, and again when the type of tester changes while the screen has the focus.
  // Limits typed before are then replaced if a shipped row is found, whereas the label stays.
  // Without useCallback each render would pass a new function and overwrite what is being typed.
  // The void keeps the promise from being returned as if it were a clean-up function.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: each kind of tester has its limits
    useCallback(() => void setUp.fillIn(), [setUp, tester]),
  )
  useFarEndIgnored()
  const isSeries = useContinuousTest() !== null
  const job = useCurrent(() => CurrentProfile)
  const [short, long] = getJobWavelengths(job, CurrentDeviceInfo)

  // Reached directly or through the popup's OK, so it closes the popup in either case.
  const start = () => {
    setAsking(false)
    // Before the command leaves, or the tester's echo of it counts as a test of the far end.
    store.dispatch({ type: 'SET_IS_TEST_START_BY_THIS_APP', payload: true })
    // Puts ISTRCON into the current profile, which has to be done before the test screen opens.
    // The label passed on is trimmed: " Cord 1 " arrives as "Cord 1".
    setUp.begin()
    navigation.navigate('TestScreen', { cableId: setUp.label, trcMode: true })
  }
  const { home_Autotest, ModalComponent, ConfigurationType, TRCConfig: texts } = strings
  // The const assertion keeps each field as the literal 'short' or 'long', which are keys of the
  // draft, instead of any string.
  const limits = [
    { field: 'short', label: formatString(texts.TRDCLimit850, short) },
    { field: 'long', label: formatString(texts.TRDCLimit1300, long) },
  ] as const
  return (
    <EditScreen
      title={<HeaderComponentWithProjectAndProfile />}
      draft={setUp.draft}
      save={{
        text: home_Autotest.TEST,
        icon: IMAGE_CONSTANT.AutoTestIcon,
        isDisabled: !isConnected || isSeries,
        // Reads isLabelUsed when called, not when rendered, because the draft's save is what sets
        // it.
        open: () => (setUp.isLabelUsed ? setAsking(true) : start()),
      }}
      back={{ log: 'Moved back from the set-up of a test reference cord' }}
      home={{ log: 'Moved home from the set-up of a test reference cord' }}
      failureText={strings.MasterDataScreen.SOMETHINGWENTWRONG}
    >
      <Section
        title={
          <span>
            {texts.TRC}
            <small className={styles.subtitle}>{texts.TRCSREFCODE}</small>
          </span>
        }
      >
        {limits.map(({ field, label }) => (
          <DecimalRow
            key={field}
            draft={setUp.draft}
            field={field}
            label={`${label} (dB)`}
            isWide
            placeholder="Enter TRC Limit"
          />
        ))}
        <LabelRow draft={setUp.draft} />
        <p className={styles.row}>
          <span>{texts.TRCCONFIGTxt}</span>
          <strong>{ConfigurationType[job.Configuration]}</strong>
        </p>
      </Section>
      {!isConnected && <NoTester />}
      {isAsking && (
        <PopupModalComponent
          isTRCTestedLabel
          labelName={ModalComponent.ALERT}
          descriptionName={home_Autotest.TRCCHECKLABEL}
          onpressOK={start}
          onpressCancel={() => setAsking(false)}
        />
      )}
    </EditScreen>
  )
}
