/*
 * Lays out the figures for one wavelength: level, loss, allowed loss, margin and notes. All rows
 * read from the one live value of type Figures, and each selects just the parts that it shows. The
 * row with the limit is handed in ready-made, so nothing here needs to know the wavelength or how
 * a limit is stored.
 */
import type { ReactNode } from 'react'
import { type LiveValue, useLiveValue } from '../../../core/liveValue'
import { strings } from '../../../i18n/strings'
import { Spinner } from '../../../ui/Spinner'
import { Figure, toText } from './Figure'
import type { Figures } from './meterReadings'
import styles from './PowerMeterFigures.module.css'

interface FiguresProps {
  figures: LiveValue<Figures>
}

export const FigureRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.row}>
    {label}
    {children}
  </div>
)

/**
 * A missing count means that no reading has come yet. The spinner turns only if the meter is also
 * on; when it is off, the last level stays, or a dash if there was none. Over range a text
 * replaces the number.
 */
function Power({ figures, isOn }: FiguresProps & { isOn: boolean }) {
  const { power, isOverRange, isAwaited } = useLiveValue(figures, now => ({
    power: now.power,
    isOverRange: now.isOverRange,
    isAwaited: now.count === undefined,
  }))
  const texts = strings.LightSource_PowerMeter
  return (
    <FigureRow label={texts.POWER}>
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
    </FigureRow>
  )
}

function Loss({ figures }: FiguresProps) {
  const loss = useLiveValue(figures, now => now.loss)
  return (
    <FigureRow label={strings.LightSource_PowerMeter.LOSS}>
      <Figure value={loss} testID="MeterLoss" />
    </FigureRow>
  )
}

function Margin({ figures }: FiguresProps) {
  const margin = useLiveValue(figures, now => now.margin)
  return (
    <FigureRow label={strings.LightSource_PowerMeter.MARGIN}>
      <Figure value={margin} isMargin testID="MeterMargin" />
    </FigureRow>
  )
}

/**
 * The raw count stays visible over range, where the level gives way to a text. A count of 0 is
 * shown as 0, because ?? puts the dash only in place of a missing one.
 */
function Notes({ figures }: FiguresProps) {
  const { count, isOverRange, referenceTime } = useLiveValue(figures, now => ({
    count: now.count,
    isOverRange: now.isOverRange,
    referenceTime: now.referenceTime,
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

/**
 * The limit is an element and not a number, because its input needs the meter and the slot, which
 * the caller has.
 */
interface PowerMeterFiguresProps extends FiguresProps {
  isOn: boolean
  /** The row with the loss that is allowed. */
  limit: ReactNode
}

/** What arrives at one wavelength. Each figure follows the readings by itself. */
export const PowerMeterFigures = ({ figures, isOn, limit }: PowerMeterFiguresProps) => (
  <div className={styles.figures}>
    <Power figures={figures} isOn={isOn} />
    <Loss figures={figures} />
    {limit}
    <Margin figures={figures} />
    <Notes figures={figures} />
  </div>
)
