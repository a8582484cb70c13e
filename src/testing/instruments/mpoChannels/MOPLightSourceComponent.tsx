import { useLiveValue } from '../../../core/liveValue'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { IMAGE_CONSTANT } from '../../../ui/images'
import { Remark } from '../../../ui/Remark'
import { InstrumentCard, useIsOneStarting } from '../InstrumentCard'
import { WavelengthChoice } from '../powerMeter/WavelengthChoice'
import { singleModePair } from '../powerMeter/wavelengthSlots'
import styles from './ChannelView.module.css'
import type { ChannelInstruments } from './channelInstruments'

/** Sends light into one channel. It goes on when the screen is left. */
export function MOPLightSourceComponent({ instruments }: { instruments: ChannelInstruments }) {
  const { instrument, litChannel } = instruments.light
  const channel = useLiveValue(instruments.channel)
  const lit = useLiveValue(litChannel)
  const isOn = useLiveValue(instrument.state, ({ running }) => running !== null)
  const isOneStarting = useIsOneStarting()
  const title = strings.LightSource_PowerMeter.LIGHTSOURCE
  return (
    <InstrumentCard
      instrument={instrument}
      icon={IMAGE_CONSTANT.LightScourceIcon}
      title={title}
      isUnready={channel === null}
      testID="LightSourceSwitch"
    >
      <WavelengthChoice
        instrument={instrument}
        readChoices={singleModePair}
        label={title}
        isLocked={channel === null || isOneStarting}
        testID="source"
      />
      {isOn && lit !== null && lit !== channel && (
        <div className={styles.remark}>
          <Remark testID="LitChannel">
            {formatString(strings.MPOLightSourcePowerMeter.CHANNEL_LABEL, lit)}
          </Remark>
        </div>
      )}
    </InstrumentCard>
  )
}
