/*
 * Draws the test of a single fiber: its length, the switches of light source and power meter, the
 * measured figures, the last reference, and the buttons that take a reference or save. One
 * SimplexTest lives as long as the mounted screen and holds the state. The parts subscribe to its
 * live values and report back through calls such as send and changeLength. Its run decides which
 * popup is open and which button is busy. Connection, units and references come from shared
 * records through useCurrent instead.
 */
import { useCallback, useEffect, useId, useState } from 'react'
import { UnitOptions } from '../../../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { useLiveValue } from '../../../core/liveValue'
import { toJson } from '../../../core/log'
import { useCurrent } from '../../../core/readers'
import { useAppSelector } from '../../../core/store'
import { strings } from '../../../i18n/strings'
import { askToRepeat } from '../../../i18n/texts'
import { findSimplexReference } from '../../../measurement/simplexReadings'
import { pathOfJob } from '../../../repositories/jobFiles'
import { ActionButton } from '../../../ui/ActionButton'
import { BackBottomComponent } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { DecimalInput } from '../../../ui/DecimalInput'
import { HeaderComponentWithProjectAndProfile } from '../../../ui/HeaderComponentWithProjectAndProfile'
import { IMAGE_CONSTANT, type ImageSource } from '../../../ui/images'
import { useFocusEffect, useNavigation } from '../../../ui/navigation'
import { Picture } from '../../../ui/Picture'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { Remark } from '../../../ui/Remark'
import { Section } from '../../../ui/Section'
import { Spinner } from '../../../ui/Spinner'
import { CableLabel } from '../../CableLabel'
import { labelOfJob } from '../../hub/testHub'
import { InstrumentSwitch } from '../InstrumentCard'
import type { InstrumentRun } from '../instrumentRun'
import '../../routes'
import styles from './SimplexFiberCableScreen.module.css'
import { SimplexFigures } from './SimplexFigures'
import { Simplex_SetRefDetailsComponent } from './SimplexReferenceDetails'
import type { SimplexState } from './simplexFlow'
import { SimplexTest } from './simplexTest'

interface TestProps {
  test: SimplexTest
}

/**
 * Makes the test of this screen and ties it to the screen's life, its focus and the connected
 * tester.
 */
function useSimplexTest(): SimplexTest {
  // The function form keeps later renders from building another SimplexTest, which would lose the
  // typed length and the readings.
  const [test] = useState(() => new SimplexTest())
  // The effect does nothing but return a cleanup, so close comes when the screen unmounts, not
  // when it merely loses focus.
  useEffect(() => () => test.close(), [test])
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  // Turned into text so that the dependencies below compare by content. An array would be a new
  // object at each reading and would look like a change each time.
  const place = useCurrent(() => toJson([CurrentDeviceInfo.MacAddress, pathOfJob(CurrentProfile)]))
  // What enter returns is handed on as the end of that focus. The callback does not read place,
  // but a change of it yields a new callback, so the test is entered again for another tester or
  // job. Without a connection nothing is entered.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: another tester or job begins anew
    useCallback(() => (isConnected ? test.enter() : undefined), [test, isConnected, place]),
  )
  return test
}

function FiberLength({ test }: TestProps) {
  const length = useLiveValue(test.length)
  const texts = strings.SimplexFiberCableScreen
  // Only the label follows the unit. The text itself goes to changeLength as typed, with no
  // conversion here.
  const isInFeet = useCurrent(() => CurrentSettingsInfo.unitValue === UnitOptions.FEET)
  // Ties the label to its field with an id that no other instance on the page shares.
  const id = useId()
  return (
    <div className={styles.length}>
      <h1 className={styles.title}>{texts.SIMPLEXTEST}</h1>
      <label htmlFor={id}>{isInFeet ? texts.LENGTH_FEET : texts.LENGTH}</label>
      <DecimalInput
        id={id}
        value={length}
        decimals="preserve"
        onChangeValue={text => test.changeLength(text)}
        returnKeyType="done"
        className={styles.field}
        testID="SimplexLength"
      />
    </div>
  )
}

interface ColumnProps {
  instrument: InstrumentRun
  icon: ImageSource
  title: string
  testID: string
}

/**
 * Serves light source and power meter alike, so both switches explain themselves with the same
 * warning text.
 */
const InstrumentColumn = ({ instrument, icon, title, testID }: ColumnProps) => (
  <div className={styles.column}>
    <h2 className={styles.title}>
      <Picture source={icon} size={20} />
      {title}
    </h2>
    <InstrumentSwitch
      instrument={instrument}
      explain={() => strings.SimplexFiberCableScreen.LS_WARNING_DESCRIPTION}
      testID={testID}
    />
  </div>
)

/** Only this draws itself anew with the readings. */
function Figures({ test }: TestProps) {
  const measured = useLiveValue(test.meter.measured)
  // Reduced to a yes or no, because the spinner depends on whether the meter runs, not on its
  // mode.
  const isOn = useLiveValue(test.powerMeter.state, ({ running }) => running !== null)
  // A measurement comes before the state of the meter, so figures stay after a stop until they are
  // cleared. The spinner shows only while the meter runs and nothing has been measured yet.
  if (measured) return <SimplexFigures test={test} measured={measured} />
  return isOn ? (
    <div className={styles.waiting}>
      <Spinner size={64} label={strings.LightSource_PowerMeter.POWERMETER} />
    </div>
  ) : null
}

/** Leads to the reference that the connected tester has. */
function LastReference({ test }: TestProps) {
  const hasReference = useCurrent(() => findSimplexReference() !== undefined)
  const date = useAppSelector(state => state.autoConnectInfo.simplexSetRefInfoDate)
  // The two come from different places, the reference from a lookup and the date from the store,
  // so one may be there without the other. The button needs both.
  if (!hasReference || !date) return null
  return (
    <button
      type="button"
      className={styles.last}
      onClick={() => test.send('showReference')}
      data-testid="SimplexLastReference"
    >
      {`${strings.home_Autotest.LASTDONETODAY} ${date}`}
    </button>
  )
}

function Actions({ test }: TestProps) {
  const run = useLiveValue(test.state, state => state.run)
  const isFlowing = useLiveValue(test.meter.isFlowing)
  // Only whether there is a measurement matters here, so the buttons need not follow the changing
  // figures.
  const isMeasured = useLiveValue(test.meter.measured, measured => measured !== null)
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  // Swaps the emphasis of the buttons: without a reference, taking one is marked positive; once
  // there is one, saving is.
  const hasReference = useCurrent(() => findSimplexReference() !== undefined)
  const texts = strings.SimplexFiberCableScreen
  // A reference needs readings that arrive now from a connected tester. Saving needs a
  // measurement, and flowing readings only while connected: if the tester drops out after
  // measuring, Save stays enabled and Set Reference does not. While either action runs, the other
  // is disabled.
  return (
    <footer className={styles.buttons}>
      <ActionButton
        tag={hasReference ? 'negative' : 'positive'}
        label={texts.SETREFERENCE}
        fitLabel
        icon={IMAGE_CONSTANT.SetRef}
        isLoading={run === 'referring'}
        disabled={!isFlowing || !isConnected || run === 'saving'}
        onPress={() => test.send('refer')}
        testID="SimplexSetReference"
      />
      <ActionButton
        tag={hasReference ? 'positive' : 'negative'}
        label={texts.SAVE}
        fitLabel
        icon={IMAGE_CONSTANT.SimplexSaveIcon}
        isLoading={run === 'saving'}
        // What a lost tester has measured is not lost with it.
        disabled={!isMeasured || (isConnected && !isFlowing) || run === 'referring'}
        onPress={() => test.send('save')}
        testID="SimplexSave"
      />
    </footer>
  )
}

/**
 * Maps states of the test to popup texts. It is a function because the texts and the label of the
 * job must be those of the moment. The type is partial, as states such as 'saving' have no popup
 * here.
 */
const notices = (): Partial<
  Record<SimplexState, { labelName?: string; descriptionName: string }>
> => {
  const texts = strings.SimplexFiberCableScreen
  return {
    asking: {
      labelName: texts.SIMPLEXSETREFTITAL,
      descriptionName: texts.SIMPLEXSETREFDESCRIPTION,
    },
    confirmingRepeat: {
      labelName: strings.home_Autotest.ALERTTITLE,
      descriptionName: askToRepeat(labelOfJob()),
    },
    noData: { descriptionName: texts.DATANOTRECEVIED },
    lengthInvalid: {
      labelName: texts.VALIDLENGTHTITAL,
      descriptionName: texts.VALIDLENGTHMESSAGE,
    },
    labelMissing: {
      labelName: texts.LABELSCHMEMISMATCH,
      descriptionName: texts.LABELESCHEMEMISMATCHDESCRIPTION,
    },
  }
}

function Notices({ test }: TestProps) {
  const run = useLiveValue(test.state, state => state.run)
  const dismiss = () => test.send('dismiss')
  // Undefined for a state without an entry, in which case no popup is drawn.
  const notice = notices()[run]
  // Comes before the check for a missing notice, because this state has no entry in the table and
  // would otherwise show nothing.
  if (run === 'referenceShown') return <Simplex_SetRefDetailsComponent onClose={dismiss} />
  if (!notice) return null
  // Only these two states offer a way out: OK sends 'confirm' and Cancel sends 'dismiss'. The
  // other popups merely inform, so their OK dismisses and they have no Cancel.
  const isQuestion = run === 'asking' || run === 'confirmingRepeat'
  return (
    <PopupModalComponent
      {...notice}
      onpressOK={isQuestion ? () => test.send('confirm') : dismiss}
      onpressCancel={isQuestion ? dismiss : undefined}
    />
  )
}

/** One fiber between two testers: light from the far one, verdict and result at this one. */
export default function SimplexFiberCableScreen() {
  // The parts below share this one test, so what one of them sends shows up in the others through
  // its live values.
  const test = useSimplexTest()
  const navigation = useNavigation()
  const label = useCurrent(labelOfJob)
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const { LIGHTSOURCE, POWERMETER } = strings.LightSource_PowerMeter
  // The screen itself subscribes to no reading, which leaves the redrawing to the parts that do. A
  // lost connection adds a remark but leaves the figures and buttons in place, so a finished
  // measurement can still be saved.
  return (
    <CustomScreen isSafe>
      <HeaderComponentWithProjectAndProfile />
      <main className={styles.content} data-testid="SimplexFiberCableScreen">
        <CableLabel
          screen="SimplexFiberCableScreen"
          label={label}
          onChoose={chosen => void test.chooseLabel(chosen)}
        />
        <Section>
          <FiberLength test={test} />
          <div className={styles.columns}>
            <InstrumentColumn
              instrument={test.lightSource}
              icon={IMAGE_CONSTANT.LED_Icon}
              title={LIGHTSOURCE}
              testID="SimplexLightSource"
            />
            <InstrumentColumn
              instrument={test.powerMeter}
              icon={IMAGE_CONSTANT.SpeedoMeter}
              title={POWERMETER}
              testID="SimplexPowerMeter"
            />
          </div>
          {!isConnected && (
            <Remark testID="SimplexDisconnected">
              {`Tester${strings.AutomatedAutoTest.ISDISCONNECTED}`}
            </Remark>
          )}
        </Section>
        <Figures test={test} />
        <LastReference test={test} />
      </main>
      <Actions test={test} />
      <BackBottomComponent
        onclickBack={() => navigation.goBack()}
        onclickHome={() => navigation.navigate('NewHomeScreen')}
      />
      <Notices test={test} />
    </CustomScreen>
  )
}
