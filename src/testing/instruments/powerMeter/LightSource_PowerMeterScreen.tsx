/*
 * Shows the light source and the power meter of the connected tester, or a notice when there is
 * none. The screen reads which tester is connected and uses its address as the key of everything
 * below. Instruments then makes one PowerMeter and shares it with the meter's card, the debug
 * buttons and the reference button, so all of them see the same readings.
 */
import { useCallback, useEffect, useState } from 'react'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../../core/current'
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { useAppSelector } from '../../../core/store'
import { Auto } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import { NoTester } from '../../../tester/NoTester'
import { ActionButton } from '../../../ui/ActionButton'
import { HomeBottomTabInner } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { HeaderComponent } from '../../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { useFocusEffect } from '../../../ui/navigation'
import { autoMeterCsv, deleteCsvs, meterCsv, shareCsv } from '../debugCsv'
import styles from './LightSource_PowerMeterScreen.module.css'
import { LightSourceComponent } from './LightSourceComponent'
import { PowerMeterComponent } from './PowerMeterComponent'
import { PowerMeter } from './powerMeter'

/**
 * Adds the screen to the routes that navigation knows. It takes no parameters, hence undefined.
 */
declare module '../../../ui/navigation' {
  interface Routes {
    LightSource_PowerMeterScreen: undefined
  }
}

function DebugButtons({ meter }: { meter: PowerMeter }) {
  // Goes by the choice and not by what runs, so the file that fits the mode can still be exported
  // after the meter has stopped.
  const isAuto = useLiveValue(meter.instrument.state, ({ choice }) => choice === Auto)
  const { CSVEXPORTBTN, CLEARCSV } = strings.TestResults
  return (
    <div className={styles.buttons}>
      <ActionButton
        tag="negative"
        label={CSVEXPORTBTN}
        onPress={() => void shareCsv(isAuto ? autoMeterCsv : meterCsv)}
        testID="ExportMeterCsv"
      />
      <ActionButton
        tag="negative"
        label={CLEARCSV}
        onPress={() => void deleteCsvs()}
        testID="ClearMeterCsv"
      />
    </div>
  )
}

function ReferenceButton({ meter }: { meter: PowerMeter }) {
  // A reference needs a running meter with usable light. In the automatic mode that means simplex
  // readings are flowing, at one wavelength a level that is known and not over range. A level that
  // stays on the screen after a stop does not enable the button, because running is null then.
  const running = useLiveValue(meter.instrument.state, state => state.running)
  const hasBoth = useLiveValue(meter.simplex.isFlowing)
  const hasPower = useLiveValue(
    meter.figures,
    ({ power, isOverRange }) => power !== undefined && !isOverRange,
  )
  const isTaking = useAppSelector(state => state.lspmCommandSequenceInfo.isSimplexSetRefInProgress)
  return (
    <div className={styles.buttons}>
      <ActionButton
        label={strings.SetReference.SETREF}
        icon={IMAGE_CONSTANT.SetRef}
        disabled={running === null || !(running === Auto ? hasBoth : hasPower)}
        isLoading={isTaking}
        onPress={() => meter.takeReference()}
        testID="MeterSetReference"
      />
    </div>
  )
}

/** Both instruments of one tester. */
function Instruments() {
  // The function form keeps a new PowerMeter from being built at each render. What open returns is
  // the effect's cleanup, so the meter is closed on unmount.
  const [meter] = useState(() => new PowerMeter())
  useEffect(() => meter.open(), [meter])
  useFocusEffect(useCallback(() => meter.instrument.enter(), [meter]))
  const isDebugging = useCurrent(() => CurrentSettingsInfo.lspmDebug === true)
  return (
    <>
      <main className={styles.content} data-testid="LightSource_PowerMeterScreen">
        <LightSourceComponent />
        <PowerMeterComponent meter={meter} />
      </main>
      {isDebugging && <DebugButtons meter={meter} />}
      <ReferenceButton meter={meter} />
    </>
  )
}

/** The tester at one end of a fiber sends light, the one at the other end says how much arrives. */
export default function LightSource_PowerMeterScreen() {
  // A tester without an address gives an empty string and still gets its instruments; only
  // undefined stands for no tester. Another address changes the key, which mounts new instruments
  // instead of carrying readings over.
  const tester = useCurrent(() => {
    const { IsConnected, CopperTesterON, MacAddress } = CurrentDeviceInfo
    return IsConnected && !CopperTesterON ? (MacAddress ?? '') : undefined
  })
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.LightSource_PowerMeter.LIGHTSOURCE_POWERMETER} />
      {tester === undefined ? (
        <main className={styles.content} data-testid="LightSource_PowerMeterScreen">
          <div className={styles.empty}>
            <NoTester />
          </div>
        </main>
      ) : (
        <Instruments key={tester} />
      )}
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
