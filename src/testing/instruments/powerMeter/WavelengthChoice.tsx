import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { RadioButton } from '../../../ui/RadioButton'
import { isUnderWay } from '../instrumentFlow'
import type { InstrumentRun } from '../instrumentRun'
import styles from './WavelengthChoice.module.css'
import type { Choice } from './wavelengthSlots'

interface WavelengthChoiceProps {
  instrument: InstrumentRun
  /** As the tester and the job of the moment have them. */
  readChoices: () => Choice[]
  label: string
  testID: string
}

/** One wavelength, or all in turn. */
export function WavelengthChoice({
  instrument,
  readChoices,
  label,
  testID,
}: WavelengthChoiceProps) {
  useCurrent(() => readChoices().map(choice => choice.label))
  const choice = useLiveValue(instrument.state, state => state.choice)
  const isLocked = useLiveValue(instrument.state, ({ run }) => isUnderWay(run))
  return (
    <div role="radiogroup" aria-label={label} className={styles.choices}>
      {readChoices().map(({ label: name, value }) => (
        <RadioButton
          key={value}
          label={name}
          value={value}
          selected={choice}
          disabled={isLocked}
          onSelecting={chosen => instrument.choose(chosen)}
          testID={`${testID}-${value}`}
        />
      ))}
    </div>
  )
}
