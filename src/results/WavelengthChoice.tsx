/*
 * Offers two radio buttons labelled with the short and long wavelengths that wavelengthsOf reads
 * from the result. It holds no selection itself: a click is logged and passed to onSelect, and the
 * parent must hand back a new selected value.
 */
import { RadioValue } from '../core/constants'
import { logInfo } from '../core/log'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { RadioButton } from '../ui/RadioButton'
import { wavelengthsOf } from './fiberValues'
import styles from './WavelengthChoice.module.css'

interface WavelengthChoiceProps {
  /**
   * Borrowed from wavelengthsOf, so the two cannot drift apart in what they accept.
   */
  result: Parameters<typeof wavelengthsOf>[0]
  selected: RadioValue
  onSelect: (value: RadioValue) => void
}

/** At which wavelength of its tester the losses of a result are shown. */
export function WavelengthChoice({ result, selected, onSelect }: WavelengthChoiceProps) {
  const choose = (value: RadioValue) => {
    logInfo(`Check Redio button in Test result show screen: ${value}`)
    onSelect(value)
  }
  const { SHORT_WL_MM, LONG_WL_MM } = strings.SummaryAutoTestScreen
  const { short, long } = wavelengthsOf(result)
  // The value doubles as the React key, and a parent has to read VALUEONE as short and VALUETWO as
  // long.
  const choices = [
    {
      label: formatString(SHORT_WL_MM, short),
      value: RadioValue.VALUEONE,
      testID: 'shortWLRadioBtn',
    },
    { label: formatString(LONG_WL_MM, long), value: RadioValue.VALUETWO, testID: 'longWLRadioBtn' },
  ]
  return (
    <div role="radiogroup" className={styles.choices}>
      {choices.map(radio => (
        <RadioButton key={radio.value} {...radio} selected={selected} onSelecting={choose} />
      ))}
    </div>
  )
}
