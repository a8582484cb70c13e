import { useLiveValue } from '../../../core/liveValue'
import { strings } from '../../../i18n/strings'
import { DecimalInput } from '../../../ui/DecimalInput'
import { Spinner } from '../../../ui/Spinner'
import { Figure, toText } from './Figure'
import styles from './PowerMeterFigures.module.css'
import type { PowerMeter } from './powerMeter'
import type { Slot } from './wavelengthSlots'

interface MeterProps {
  meter: PowerMeter
}

function Power({ meter }: MeterProps) {
  const isOn = useLiveValue(meter.instrument.state, ({ running }) => running !== null)
  const { power, isOverRange, isAwaited } = useLiveValue(meter.figures, figures => ({
    power: figures.power,
    isOverRange: figures.isOverRange,
    isAwaited: figures.count === undefined,
  }))
  const texts = strings.LightSource_PowerMeter
  return (
    <div className={styles.row}>
      {texts.POWER}
      {isOn && isAwaited ? (
        <Spinner size={40} label={texts.POWER} />
      ) : (
        <output
          className={isOverRange ? styles.warning : styles.power}
          aria-live="off"
          data-testid="MeterPower"
        >
          {isOverRange ? texts.POWER_OVR : toText(power)}
        </output>
      )}
    </div>
  )
}

function Loss({ meter }: MeterProps) {
  const loss = useLiveValue(meter.figures, figures => figures.loss)
  return (
    <div className={styles.row}>
      {strings.LightSource_PowerMeter.LOSS}
      <Figure value={loss} testID="MeterLoss" />
    </div>
  )
}

function LossLimit({ meter, slot }: MeterProps & { slot: Slot }) {
  const limit = useLiveValue(meter.limits, limits => limits[slot])
  const label = strings.LightSource_PowerMeter.LOSS_LIMIT
  return (
    <div className={styles.row}>
      {label}
      <DecimalInput
        value={limit}
        decimals="preserve"
        onChangeValue={text => meter.changeLimit(slot, text)}
        returnKeyType="done"
        className={styles.field}
        label={label}
        testID="MeterLimit"
      />
    </div>
  )
}

function Margin({ meter }: MeterProps) {
  const margin = useLiveValue(meter.figures, figures => figures.margin)
  return (
    <div className={styles.row}>
      {strings.LightSource_PowerMeter.MARGIN}
      <Figure value={margin} isMargin testID="MeterMargin" />
    </div>
  )
}

function Notes({ meter }: MeterProps) {
  const { count, isOverRange, referenceTime } = useLiveValue(meter.figures, figures => ({
    count: figures.count,
    isOverRange: figures.isOverRange,
    referenceTime: figures.referenceTime,
  }))
  const { ADC_COUNT, OVERRANGE, LAST_SETREF_ON } = strings.LightSource_PowerMeter
  return (
    <div className={styles.notes}>
      <span className={isOverRange ? styles.overRange : undefined}>
        {`${ADC_COUNT} ${count ?? '-'} ${isOverRange ? OVERRANGE : ''}`}
      </span>
      {referenceTime && (
        <span data-testid="MeterReference">{`${LAST_SETREF_ON} ${referenceTime}`}</span>
      )}
    </div>
  )
}

/** What arrives at one wavelength. Each figure follows the readings by itself. */
export const PowerMeterFigures = ({ meter, slot }: MeterProps & { slot: Slot }) => (
  <div className={styles.figures}>
    <Power meter={meter} />
    <Loss meter={meter} />
    <LossLimit meter={meter} slot={slot} />
    <Margin meter={meter} />
    <Notes meter={meter} />
  </div>
)
