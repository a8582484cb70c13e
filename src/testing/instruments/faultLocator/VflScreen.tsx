/*
 * Lets the user pick channels and switch the red laser of an MPO tester on and off. One
 * FaultLocator holds the state for as long as the screen lives; the duration field and the switch
 * read its live values and call its methods, and neither keeps a copy. The locator is open while a
 * tester is connected. Closing it sends the laser no stop, so the light may go on after the user
 * has left.
 */
import { useEffect, useId, useState } from 'react'
import { LogCategory } from '../../../core/constants'
import { CurrentDeviceInfo } from '../../../core/current'
import { useLiveValue } from '../../../core/liveValue'
import { logInfo } from '../../../core/log'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import type { MpoVflState } from '../../../packets/mpo'
import { NoTester } from '../../../tester/NoTester'
import { BackBottomComponent } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { HeaderComponent } from '../../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { useNavigation, useRoute } from '../../../ui/navigation'
import { TextField } from '../../../ui/TextField'
import { isBusy as mustWait } from '../instrumentFlow'
import { StartStopButton } from '../StartStopButton'
import { ChannelGrid } from './ChannelGrid'
import { FaultLocator, findDurationFault, needsDuration } from './faultLocator'
import styles from './VflScreen.module.css'

declare module '../../../ui/navigation' {
  interface Routes {
    /** What the tester has just said of its fault locator; false when it was not asked. */
    VflScreen: { vflData?: MpoVflState | false } | undefined
  }
}

interface LocatorProps {
  locator: FaultLocator
}

/**
 * Shown only while several channels are chosen. Text with anything but digits is dropped by
 * typeDuration, so the field keeps what it held; "75" is taken as typed but marked wrong, as it is
 * above 60.
 */
function Duration({ locator }: LocatorProps) {
  const id = useId()
  const duration = useLiveValue(locator.duration)
  const fault = findDurationFault(duration)
  const texts = strings.home_Autotest
  return (
    <div className={styles.duration}>
      <label htmlFor={id}>{`${texts.MPOVFLDURATION}:`}</label>
      <TextField
        id={id}
        value={duration}
        onChangeText={text => locator.typeDuration(text)}
        keyboardType="number-pad"
        returnKeyType="done"
        maxLength={2}
        placeholder="1"
        isWrong={fault !== undefined}
        className={styles.field}
        testID="VflDuration"
      />
      {fault && (
        <p role="alert" className={styles.fault}>
          {texts[fault]}
        </p>
      )}
    </div>
  )
}

function LocatorSwitch({ locator }: LocatorProps) {
  const { run, running, choice } = useLiveValue(locator.instrument.state)
  // The value is not used here, but canStart depends on it: without this subscription, typing "75"
  // would not by itself render the button as disabled.
  useLiveValue(locator.duration)
  const { GETTINGVFLSTATUS, START, STOP } = strings.ToneGenerator
  // An empty list counts as on as well: the tester has not said that its laser is off, so the user
  // must be able to stop it.
  const isOn = running !== null
  const isBusy = mustWait(run, isOn)
  return (
    <div className={styles.foot}>
      {needsDuration(choice) && <Duration locator={locator} />}
      <StartStopButton
        label={isBusy ? GETTINGVFLSTATUS : isOn ? STOP : START}
        icon={IMAGE_CONSTANT.VFLIcon}
        isOn={isOn}
        isBusy={isBusy}
        disabled={!isBusy && !isOn && !locator.canStart}
        onPress={() => locator.press()}
        testID="VflSwitch"
      />
    </div>
  )
}

/** Lights fibers of an MPO cable one by one, so that they are found at their other end. */
export default function VflScreen() {
  const navigation = useNavigation()
  // False becomes undefined, and the locator then asks the tester itself.
  const known = useRoute<'VflScreen'>().params?.vflData || undefined
  // Made once, as a new locator would lose the choice. What the route knew serves the first open()
  // only, which clears it.
  const [locator] = useState(() => new FaultLocator(known))
  // Serves as the key of the effect below: another address closes the locator and opens it again,
  // even if both testers count as connected. Undefined stands for no connection.
  const tester = useCurrent(() =>
    CurrentDeviceInfo.IsConnected ? (CurrentDeviceInfo.MacAddress ?? '') : undefined,
  )
  useEffect(() => (tester === undefined ? undefined : locator.open()), [locator, tester])
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.home_Autotest.VFLBTNTEXT} />
      <main className={styles.content} data-testid="VflScreen">
        {tester === undefined ? <NoTester /> : <ChannelGrid locator={locator} />}
      </main>
      {tester !== undefined && <LocatorSwitch locator={locator} />}
      <BackBottomComponent
        onclickBack={() => navigation.goBack()}
        onclickHome={() => {
          logInfo('Moved from Home Auto Test screen to home screen', LogCategory.ACTION)
          navigation.navigate('NewHomeScreen')
        }}
      />
    </CustomScreen>
  )
}
