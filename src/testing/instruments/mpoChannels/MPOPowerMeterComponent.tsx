import { CurrentProfile } from '../../../core/currentProfile'
import { useLiveValue } from '../../../core/liveValue'
import { readNumber } from '../../../core/numbers'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { Remark } from '../../../ui/Remark'
import { InstrumentCard } from '../InstrumentCard'
import { Figure } from '../powerMeter/Figure'
import { FigureRow, PowerMeterFigures } from '../powerMeter/PowerMeterFigures'
import { Wavelengths } from '../powerMeter/WavelengthChoice'
import { singleModePair } from '../powerMeter/wavelengthSlots'
import styles from './ChannelView.module.css'
import type { ChannelInstruments } from './channelInstruments'
import { limitAt } from './channelLimit'

/** A count with which no light arrives. */
const DARK_COUNT = 100

/** Measures the light that arrives in one channel. */
export function MPOPowerMeterComponent({ instruments }: { instruments: ChannelInstruments }) {
  const { instrument, figures, wavelength: chosen } = instruments.meter
  const channel = useLiveValue(instruments.channel)
  const wavelength = useLiveValue(chosen)
  const isOn = useLiveValue(instrument.state, ({ running }) => running !== null)
  const isDark = useLiveValue(figures, ({ count }) => count !== undefined && count < DARK_COUNT)
  const limit = useCurrent(() => readNumber(limitAt(CurrentProfile, wavelength)))
  const { POWERMETER, LOSS_LIMIT } = strings.LightSource_PowerMeter
  return (
    <InstrumentCard
      instrument={instrument}
      icon={IMAGE_CONSTANT.PowerMeterIcon}
      title={POWERMETER}
      isUnready={channel === null}
      testID="PowerMeterSwitch"
    >
      {isDark && (
        <div className={styles.remark}>
          <Remark testID="NoLight">
            {strings.MPOLightSourcePowerMeter.LIGHT_SOURCE_NOT_STARTED_WARNING}
          </Remark>
        </div>
      )}
      <Wavelengths
        readChoices={singleModePair}
        label={POWERMETER}
        selected={wavelength}
        disabled={channel === null}
        onSelecting={chosen.set}
        testID="meter"
      />
      {isOn && (
        <PowerMeterFigures
          figures={figures}
          isOn
          limit={
            <FigureRow label={LOSS_LIMIT}>
              <Figure value={limit} testID="MeterLimit" />
            </FigureRow>
          }
        />
      )}
    </InstrumentCard>
  )
}
