import { useCallback } from 'react'
import { LogCategory, type WiremapMode } from '../../../core/constants'
import { CurrentDeviceInfo } from '../../../core/current'
import { useLiveValue } from '../../../core/liveValue'
import { logInfo } from '../../../core/log'
import { useCurrent } from '../../../core/readers'
import { useAppSelector } from '../../../core/store'
import { strings } from '../../../i18n/strings'
import { NoTester } from '../../../tester/NoTester'
import { BackBottomComponent } from '../../../ui/BottomBar'
import { CustomDropdown } from '../../../ui/CustomDropdown'
import { CustomScreen } from '../../../ui/CustomScreen'
import { HeaderComponent } from '../../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { useFocusEffect, useNavigation, useRoute } from '../../../ui/navigation'
import { Section } from '../../../ui/Section'
import { StartStopButton } from '../StartStopButton'
import { EthernetWireChart } from './EthernetWireChart'
import styles from './ToneGeneratorScreen.module.css'
import { isTone, toneList } from './toneChoices'
import { isLoopTestRunning, isTonePlaying, toneGenerator } from './toneGenerator'

declare module '../../../ui/navigation' {
  interface Routes {
    /** In which mode the tester goes on when its tone has ended. */
    ToneGenerator: { wiremapMode?: WiremapMode } | undefined
  }
}

function ToneChoices() {
  const { frequency, wireOn } = useLiveValue(toneGenerator.state)
  const texts = strings.ToneGenerator
  return (
    <Section title={texts.FREQUENCY}>
      <div className={styles.choices}>
        <CustomDropdown
          data={toneList}
          selectedItem={toneList.find(({ value }) => value === frequency)}
          onSelect={({ value }) => toneGenerator.choose({ frequency: value })}
          placeholder={texts.SELECTFREQUENCY}
          label={texts.FREQUENCY}
          hasAdditionalStyle
          testID="ToneFrequency"
        />
        <EthernetWireChart
          toneOnWire={wireOn}
          onSelectionChange={target => toneGenerator.choose({ wireOn: target })}
        />
      </div>
    </Section>
  )
}

function ToneSwitch() {
  const { run, frequency } = useLiveValue(toneGenerator.state)
  const { START, STOP } = strings.ToneGenerator
  const isOn = useAppSelector(isTonePlaying)
  return (
    <div className={styles.foot}>
      <StartStopButton
        label={isOn ? STOP : START}
        icon={IMAGE_CONSTANT.musicIcon}
        isOn={isOn}
        isBusy={run === 'starting' || run === 'stopping'}
        disabled={run === 'asking' || (!isOn && !isTone(frequency))}
        onPress={() => toneGenerator.press()}
        testID="ToneSwitch"
      />
    </div>
  )
}

/** Plays a tone on a cable, which a probe finds among others. It goes on without the screen. */
export default function ToneGeneratorScreen() {
  const navigation = useNavigation()
  const mode = useRoute<'ToneGenerator'>().params?.wiremapMode
  const { hasTester, tester } = useCurrent(() => ({
    hasTester: CurrentDeviceInfo.IsConnected === true,
    tester: CurrentDeviceInfo.MacAddress,
  }))
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: each tester is asked anew
    useCallback(
      () => (hasTester ? toneGenerator.enter(mode) : undefined),
      [hasTester, tester, mode],
    ),
  )
  const leave = (to: string, target: 'Home_AutoTest' | 'NewHomeScreen') => () => {
    const loop = `wasLoopRunning.current:: ${isLoopTestRunning()}`
    logInfo(
      `Moved from tone generator screen to ${to} screen: ${loop} and isToneGeneratorOn:: ${isTonePlaying()}`,
      LogCategory.ACTION,
    )
    navigation.navigate(target)
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.ToneGenerator.TONEGENERATOR} />
      <main className={styles.content} data-testid="ToneGeneratorScreen">
        {hasTester ? <ToneChoices /> : <NoTester />}
      </main>
      {hasTester && <ToneSwitch />}
      <BackBottomComponent
        onclickBack={leave(
          'profile details screen | Status before going back to home_autotest',
          'Home_AutoTest',
        )}
        onclickHome={leave('home screen | Status before going back to home', 'NewHomeScreen')}
      />
    </CustomScreen>
  )
}
