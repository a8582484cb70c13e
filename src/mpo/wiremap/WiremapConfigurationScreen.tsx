/*
 * Shows the display settings of the wiremap in a sheet and writes them to the store. A control
 * reports its one changed field, which is merged into the settings last read and dispatched as a
 * whole object; the store then gives the controls their new values, so they hold no copy. The
 * sheet itself knows just whether it is open, and its route ends when it has gone.
 */
import { useState } from 'react'
import {
  setWiremapDisplaySettings,
  WiremapDisplayDirection,
  type WiremapDisplaySettings,
  WiremapDisplayWavelength,
} from '../../core/state/mpoWiremapDisplay'
import { useAppDispatch, useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { useNavigation } from '../../ui/navigation'
import { SegmentedSelector } from '../../ui/SegmentedSelector'
import { Sheet } from '../../ui/Sheet'
import styles from './WiremapConfigurationScreen.module.css'

/**
 * Adds this route to the interface that the navigation declares, so that its name is known to the
 * type checker there. It is undefined because the route takes no parameters.
 */
declare module '../../ui/navigation' {
  interface Routes {
    WiremapConfigurationScreen: undefined
  }
}

/**
 * The tile keeps no state: it reports the opposite of the value it was given and shows the change
 * when the owner passes it back.
 */
interface FieldToggleTileProps {
  label: string
  value: boolean
  onChange: (value: boolean) => void
  testID: string
}

/** Says whether a field is shown, and changes that. */
const FieldToggleTile = ({ label, value, onChange, testID }: FieldToggleTileProps) => (
  <button
    type="button"
    role="switch"
    aria-checked={value}
    className={styles.tile}
    onClick={() => onChange(!value)}
    data-testid={testID}
  >
    {label}
    <span className={styles.state}>
      {value ? strings.home_Autotest.ON : strings.home_Autotest.OFF}
    </span>
  </button>
)

/**
 * Reads the store here and not in the sheet, so that a changed setting renders the controls again
 * and leaves the sheet around them alone.
 */
function DisplaySettings() {
  const settings = useAppSelector(state => state.wiremapDisplaySettings)
  const dispatch = useAppDispatch()
  // The action gets a full object, so the fields that are not named must come along: change({
  // showDelay: false }) sends the wavelengths and the direction as they were.
  const change = (changes: Partial<WiremapDisplaySettings>) =>
    dispatch(setWiremapDisplaySettings({ ...settings, ...changes }))
  const texts = strings.home_Autotest
  const { DIRECTION, BOTH } = strings.AdapterPolarityScreen
  // BOTH is a text above and a value in each of these two, hence the new names.
  const { W1, W2, BOTH: BOTH_WAVELENGTHS } = WiremapDisplayWavelength
  const { MAIN_TO_REMOTE, REMOTE_TO_MAIN, BOTH: BOTH_WAYS } = WiremapDisplayDirection
  return (
    <div className={styles.content}>
      <div className={styles.tiles}>
        <FieldToggleTile
          label={texts.MPO_DISPLAY_DELAY}
          value={settings.showDelay}
          onChange={showDelay => change({ showDelay })}
          testID="showDelay"
        />
        <FieldToggleTile
          label={texts.MPO_DISPLAY_LENGTH}
          value={settings.showLength}
          onChange={showLength => change({ showLength })}
          testID="showLength"
        />
        <FieldToggleTile
          label={texts.MPO_DISPLAY_LOSS}
          value={settings.showLoss}
          onChange={showLoss => change({ showLoss })}
          testID="showLoss"
        />
      </div>
      <SegmentedSelector
        label={strings.SetReference.LAMBDA}
        options={[
          { label: texts.W1, value: W1 },
          { label: texts.W2, value: W2 },
          { label: BOTH, value: BOTH_WAVELENGTHS },
        ]}
        value={settings.wavelengths}
        onChange={wavelengths => change({ wavelengths })}
      />
      <SegmentedSelector
        label={DIRECTION}
        options={[
          { label: 'M → R', value: MAIN_TO_REMOTE },
          { label: 'R → M', value: REMOTE_TO_MAIN },
          { label: BOTH, value: BOTH_WAYS },
        ]}
        value={settings.direction}
        onChange={direction => change({ direction })}
      />
    </div>
  )
}

/** What the live wiremap says of each fiber. Every choice counts at once. */
export default function WiremapDisplaySettingsBottomSheet() {
  const navigation = useNavigation()
  const [isOpen, setOpen] = useState(true)
  // Closing does not navigate. The route is left in onGone; going back here already would take the
  // sheet away before it reports that it has gone.
  const close = () => setOpen(false)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={() => navigation.goBack()}
      title={strings.AdapterPolarityScreen.VIEW_MPO_LIVE_TEST_DATA}
      onClose={close}
      onBackdropPress={close}
      testID="WiremapDisplaySettings"
    >
      <DisplaySettings />
    </Sheet>
  )
}
