/*
 * Shows a sheet in which the connected copper PoE tester is switched between automatic and manual
 * mode and, in manual mode, given a class from 1 to 8. A choice goes to the tester first and
 * becomes the shown setting once the writes have succeeded; otherwise the old setting stays.
 * Without such a tester the sheet shows NoTester instead. Closing takes two steps: the sheet is
 * closed, and when it is gone the screen is left.
 */
import { useState } from 'react'
import { CopperDeviceType } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { useCurrent } from '../core/readers'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { strings } from '../i18n/strings'
import { NoTester } from '../tester/NoTester'
import { ActionButton } from '../ui/ActionButton'
import { CustomDropdown } from '../ui/CustomDropdown'
import { useChoosing } from '../ui/frames/useChoosing'
import { useNavigation } from '../ui/navigation'
import { useWayBack } from '../ui/overlays'
import { SegmentedSelector } from '../ui/SegmentedSelector'
import { Sheet } from '../ui/Sheet'
import styles from './PoEClassConfigurationScreen.module.css'

/**
 * Adds the route to the shared Routes type by declaration merging; undefined means that it takes
 * no parameters.
 */
declare module '../ui/navigation' {
  interface Routes {
    PoEClassConfigurationScreen: undefined
  }
}

/**
 * These values are written to the tester as they are.
 */
const AUTO = 0
const MANUAL = 1

/** As what kind of powered device the tester presents itself to a port. It cannot be asked. */
function PoweredDevice() {
  // What was last sent from here, not what the tester holds. It begins at Auto and class 1
  // whenever the component is mounted.
  const [setting, setSetting] = useState({ mode: AUTO, poeClass: 1 })
  const { choose, problem } = useChoosing<Partial<typeof setting>>(async ({ mode, poeClass }) => {
    const tester = DeviceManagerProxy()
    // Compared with undefined because AUTO is 0 and would fail a plain truth check. A driver
    // without the method is passed over, and the choice is still shown.
    if (mode !== undefined) await tester.setPowerDeviceMode?.(mode)
    if (poeClass !== undefined) await tester.setPoEClass?.(poeClass)
    // Choosing a class keeps the mode; choosing a mode puts the class back to 1. Manual, class 4
    // and Auto give modes 1, 1, 0 with classes 1, 4, 1.
    setSetting({ mode: mode ?? setting.mode, poeClass: poeClass ?? 1 })
  }, strings.MasterDataScreen.SOMETHINGWENTWRONG)

  const texts = strings.ProfileDetailsScreen
  const modes = [
    { label: strings.LightSource_PowerMeter.AUTO, value: AUTO },
    { label: texts.MANUAL, value: MANUAL },
  ]
  // Class n stands at index n - 1, on which the selected item of the dropdown relies.
  const classes = Array.from({ length: 8 }, (_, i) => ({
    label: `${texts.CLASS} ${i + 1}`,
    value: i + 1,
  }))
  return (
    <>
      <SegmentedSelector
        label={texts.POWEREDDEVICE}
        options={modes}
        value={setting.mode}
        onChange={mode => choose({ mode })}
      />
      {setting.mode === MANUAL && (
        <div className={styles.class}>
          <span>{texts.SELECTCLASS}</span>
          <CustomDropdown
            data={classes}
            selectedItem={classes[setting.poeClass - 1]}
            onSelect={({ value }) => choose({ poeClass: value })}
            label={texts.SELECTCLASS}
            testID="PoEClass"
          />
        </div>
      )}
      {problem}
    </>
  )
}

/** Sets up the connected tester; nothing of it is kept. */
export default function PoEClassConfigurationScreen() {
  const navigation = useNavigation()
  const [isOpen, setOpen] = useState(true)
  // When the tester goes, PoweredDevice is unmounted and its setting is lost, so a reconnected one
  // starts from Auto again.
  const hasTester = useCurrent(
    () =>
      CurrentDeviceInfo.IsConnected === true &&
      CurrentDeviceInfo.CopperDeviceType === CopperDeviceType.COPPER_POE,
  )
  const close = () => setOpen(false)
  // The way back closes the sheet like the button and the backdrop do; goBack follows from onGone.
  useWayBack(close)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={() => navigation.goBack()}
      onBackdropPress={close}
      title={strings.ProfileDetailsScreen.CLASSCONFIGURATION}
      buttons={
        <ActionButton
          tag="negative"
          label={strings.ModalComponent.CLOSE}
          onPress={close}
          testID="ClosePoEClass"
        />
      }
      testID="PoEClassSheet"
    >
      <div className={styles.content}>{hasTester ? <PoweredDevice /> : <NoTester />}</div>
    </Sheet>
  )
}
