/*
 * Offers the wavelengths as a group of radio buttons. Wavelengths draws a group for any owner that
 * supplies the selection, and WavelengthChoice binds it to an instrument: the choice comes from
 * the instrument's state and a tap goes back to its choose method.
 */
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { RadioButton } from '../../../ui/RadioButton'
import { isUnderWay } from '../instrumentFlow'
import type { InstrumentRun } from '../instrumentRun'
import styles from './WavelengthChoice.module.css'
import type { Choice } from './wavelengthSlots'

interface ChoiceProps {
  /** As the tester and the job of the moment have them. */
  readChoices: () => Choice[]
  label: string
  testID: string
}

interface WavelengthsProps extends ChoiceProps {
  selected: string
  disabled: boolean
  onSelecting: (choice: string) => void
}

export function Wavelengths({ readChoices, label, testID, ...radio }: WavelengthsProps) {
  // The result is dropped on purpose: the call makes the group follow a change of the labels,
  // while the buttons below read the choices afresh.
  useCurrent(() => readChoices().map(choice => choice.label))
  return (
    <div role="radiogroup" aria-label={label} className={styles.choices}>
      {readChoices().map(({ label: name, value }) => (
        <RadioButton
          key={value}
          label={name}
          value={value}
          testID={`${testID}-${value}`}
          {...radio}
        />
      ))}
    </div>
  )
}

interface WavelengthChoiceProps extends ChoiceProps {
  instrument: InstrumentRun
  isLocked?: boolean
}

/** One wavelength, or all in turn. */
export function WavelengthChoice({ instrument, isLocked, ...choices }: WavelengthChoiceProps) {
  const choice = useLiveValue(instrument.state, state => state.choice)
  // No other wavelength can be picked while a change is under way.
  const isWaiting = useLiveValue(instrument.state, ({ run }) => isUnderWay(run))
  return (
    <Wavelengths
      {...choices}
      selected={choice}
      disabled={isWaiting || isLocked === true}
      onSelecting={chosen => instrument.choose(chosen)}
    />
  )
}
