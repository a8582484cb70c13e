import { useEffect, useState } from 'react'
import { useLiveValue } from '../../../core/liveValue'
import { useCurrent } from '../../../core/readers'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { CustomDropdown } from '../../../ui/CustomDropdown'
import { Section } from '../../../ui/Section'
import { channelList } from '../channels'
import { type InstrumentState, isStarting } from '../instrumentFlow'
import styles from './ChannelView.module.css'
import { ChannelInstruments } from './channelInstruments'
import { MOPLightSourceComponent } from './MOPLightSourceComponent'
import { MPOPowerMeterComponent } from './MPOPowerMeterComponent'

const toItem = (channel: number) => ({
  label: formatString(strings.MPOLightSourcePowerMeter.CHANNEL_LABEL, channel),
  value: channel,
})

const isInUse = ({ run, running }: { run: InstrumentState; running: unknown }): boolean =>
  running !== null || isStarting(run)

function ChannelPicker({ instruments }: { instruments: ChannelInstruments }) {
  const { channel, light, meter } = instruments
  const picked = useLiveValue(channel)
  // What runs, or is about to, has its channel.
  const isLit = useLiveValue(light.instrument.state, isInUse)
  const isMeasuring = useLiveValue(meter.instrument.state, isInUse)
  const channels = useCurrent(channelList)
  const { SCREEN_TITLE, CHANNEL, SELECT_CHANNEL } = strings.MPOLightSourcePowerMeter
  return (
    <Section title={SCREEN_TITLE}>
      <div className={styles.channel}>
        {CHANNEL}
        <CustomDropdown
          data={channels.map(toItem)}
          selectedItem={picked === null ? undefined : toItem(picked)}
          onSelect={({ value }) => channel.set(value)}
          placeholder={SELECT_CHANNEL}
          label={CHANNEL}
          disable={isLit || isMeasuring}
          testID="Channel"
        />
      </div>
    </Section>
  )
}

/** What the far tester of an MPO link can do by itself, one channel at a time. */
export function ChannelView() {
  const [instruments] = useState(() => new ChannelInstruments())
  useEffect(() => instruments.open(), [instruments])
  return (
    <main className={styles.content} data-testid="MPOLSPMScreen">
      <ChannelPicker instruments={instruments} />
      <MOPLightSourceComponent instruments={instruments} />
      <MPOPowerMeterComponent instruments={instruments} />
    </main>
  )
}
