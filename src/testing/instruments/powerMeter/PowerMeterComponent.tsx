/*
 * Shows the power meter's card: the switch, the choice of wavelengths and the figures that fit the
 * choice. The PowerMeter comes from the screen, and this code only reads its live values and
 * passes on what the user enters. A popup appears over it when the meter reports missing data.
 */
import { useLiveValue } from '../../../core/liveValue'
import { Auto } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { DecimalInput } from '../../../ui/DecimalInput'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { PopupModalComponent } from '../../../ui/PopupModalComponent'
import { InstrumentCard } from '../InstrumentCard'
import type { Question } from '../instrumentRun'
import { AutoFigures } from './AutoFigures'
import styles from './PowerMeterComponent.module.css'
import { FigureRow, PowerMeterFigures } from './PowerMeterFigures'
import type { PowerMeter } from './powerMeter'
import { WavelengthChoice } from './WavelengthChoice'
import { isSlot, labelOf, meterChoices, type Slot } from './wavelengthSlots'

function explain(question: Question): string {
  const texts = strings.LightSource_PowerMeter
  // In the tests a press alone starts the meter, with no question to accept, so there is no text
  // for a start.
  if (question.kind === 'start') return ''
  if (question.choice === Auto) return texts.POWER_METER_POPUP_DESCRIPTION
  const wavelength = labelOf(question.choice, meterChoices())
  return formatString(texts.POWER_METER_MODE_CHANGE_DESCRIPTION, wavelength)
}

interface MeterProps {
  meter: PowerMeter
}

/**
 * The limit belongs to the slot: it is read and changed under the same key, so each wavelength
 * keeps its own. The input is passed on as text, since a half-typed entry such as "-" is no number
 * yet; the margin is then undefined.
 */
function SlotFigures({ meter, slot }: MeterProps & { slot: Slot }) {
  const isOn = useLiveValue(meter.instrument.state, ({ running }) => running !== null)
  const limit = useLiveValue(meter.limits, limits => limits[slot])
  const label = strings.LightSource_PowerMeter.LOSS_LIMIT
  return (
    <PowerMeterFigures
      figures={meter.figures}
      isOn={isOn}
      limit={
        <FigureRow label={label}>
          <DecimalInput
            value={limit}
            decimals="preserve"
            onChangeValue={text => meter.changeLimit(slot, text)}
            returnKeyType="done"
            className={styles.limit}
            label={label}
            testID="MeterLimit"
          />
        </FigureRow>
      }
    />
  )
}

/** Measures the light that arrives at the tester. */
export function PowerMeterComponent({ meter }: MeterProps) {
  // The choice picks the view, not what runs, so the right figures stand there before a start and
  // after a stop. Whatever is no slot is shown as the automatic mode.
  const choice = useLiveValue(meter.instrument.state, state => state.choice)
  // The meter raises this when a reference in the automatic mode gets no reading. OK has to lower
  // it again, or the popup would stay.
  const isDataMissing = useLiveValue(meter.isDataMissing)
  const title = strings.LightSource_PowerMeter.POWERMETER
  return (
    <InstrumentCard
      instrument={meter.instrument}
      icon={IMAGE_CONSTANT.PowerMeterIcon}
      title={title}
      explain={explain}
      testID="PowerMeterSwitch"
    >
      <WavelengthChoice
        instrument={meter.instrument}
        readChoices={meterChoices}
        label={title}
        testID="meter"
      />
      {isSlot(choice) ? <SlotFigures meter={meter} slot={choice} /> : <AutoFigures meter={meter} />}
      {isDataMissing && (
        <PopupModalComponent
          descriptionName={strings.SimplexFiberCableScreen.DATANOTRECEVIED}
          onpressOK={() => meter.isDataMissing.set(false)}
        />
      )}
    </InstrumentCard>
  )
}
