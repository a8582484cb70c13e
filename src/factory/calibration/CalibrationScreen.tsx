import { useCallback, useEffect, useRef, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { store } from '../../core/store'
import { formatEpochDateTime } from '../../core/times'
import { strings } from '../../i18n/strings'
import { NoTester } from '../../tester/NoTester'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { KeyboardAwareScrollContainer } from '../../ui/KeyboardAwareScrollContainer'
import { useFocusEffect, useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import { identifyTester } from '../certificate/certificate'
import { watchDeviceUnderTest } from '../deviceUnderTest'
import { NoDevice } from '../NoDevice'
import { useWayOut } from '../useWayOut'
import { CalibrationActions, RestoreButton } from './CalibrationActions'
import styles from './CalibrationScreen.module.css'
import { CalibrationTable } from './CalibrationTable'
import { type Bench, identify, recordOf } from './calibratedDevice'
import { FiberCalibration } from './fiberCalibration'

declare module '../../ui/navigation' {
  interface Routes {
    CalibrationScreen: { isPreProductionEnable?: boolean } | undefined
  }
}

function Facts({ calibration: { device } }: { calibration: FiberCalibration }) {
  const { model, serialNumber, date } = useCurrent(() => ({
    ...identifyTester(device.record),
    date: formatEpochDateTime(device.record.CalibrationDate),
  }))
  const texts = strings.CalibrationScreen
  return (
    <Section>
      <dl className={styles.facts}>
        <dt>{texts.TESTINSTRUMENT}</dt>
        <dd data-testid="TestInstrument">{model}</dd>
        <dt>{texts.SERIALNUMBER}</dt>
        <dd>{serialNumber}</dd>
        <dt>{texts.CALIBRATIONDATE}</dt>
        <dd data-testid="CalibrationDate">{date}</dd>
      </dl>
    </Section>
  )
}

function CalibrationNotice({ calibration }: { calibration: FiberCalibration }) {
  const notice = useLiveValue(calibration.state, state => state.notice)
  return (
    notice && (
      <PopupModalComponent labelName={notice} onpressOK={() => calibration.dismissNotice()} />
    )
  )
}

/** Lasts as long as its tester stays. */
function Calibration({ bench }: { bench: Bench }) {
  const [calibration] = useState(() => new FiberCalibration(bench))
  useFocusEffect(useCallback(() => calibration.open(), [calibration]))
  const shown = useRef<HTMLDivElement>(null)
  return (
    <>
      <KeyboardAwareScrollContainer>
        <div ref={shown} className={styles.cards}>
          <CalibrationTable calibration={calibration} />
          <Facts calibration={calibration} />
        </div>
        {bench === 'connected' && (
          <div className={styles.restore}>
            <RestoreButton calibration={calibration} />
          </div>
        )}
      </KeyboardAwareScrollContainer>
      <CalibrationActions calibration={calibration} shown={shown} />
      <CalibrationNotice calibration={calibration} />
    </>
  )
}

function NoFiberTester({ bench }: { bench: Bench }) {
  const isConnected = useCurrent(() => recordOf(bench).IsConnected === true)
  // Of a tester that was lost here the next screen need not tell once more.
  useEffect(() => void store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false }), [])
  if (bench === 'underTest') return <NoDevice />
  return <NoTester text={isConnected ? strings.CalibrationScreen.FIBERTESTERNEEDED : undefined} />
}

/** Calibrates the power meter of a fiber tester: the connected one, or a new one at the maker's bench. */
export default function CalibrationScreen() {
  const navigation = useNavigation()
  const { params } = useRoute<'CalibrationScreen'>()
  const [bench] = useState<Bench>(params?.isPreProductionEnable ? 'underTest' : 'connected')
  const tester = useCurrent(() => identify(recordOf(bench)))
  const { goOut, question } = useWayOut()
  useEffect(() => (bench === 'underTest' ? watchDeviceUnderTest() : undefined), [bench])
  const goHome = () => {
    logInfo('Moved  from Calibration screen to new home screen')
    const leave = () => navigation.navigate('NewHomeScreen')
    if (bench === 'underTest') goOut(leave)
    else leave()
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.CalibrationScreen.CALIBRATION} />
      <main className={styles.content} data-testid="CalibrationScreen">
        {tester === undefined ? (
          <div className={styles.cards}>
            <NoFiberTester bench={bench} />
          </div>
        ) : (
          <Calibration key={tester} bench={bench} />
        )}
      </main>
      <BackBottomComponent onclickBack={() => navigation.goBack()} onclickHome={goHome} />
      {question}
    </CustomScreen>
  )
}
