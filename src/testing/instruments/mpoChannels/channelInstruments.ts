import { LiveValue } from '../../../core/liveValue'
import { ChannelLight } from './channelLight'
import { ChannelMeter } from './channelMeter'

/** Light source and power meter of an MPO tester, both for the channel that the user picks. */
export class ChannelInstruments {
  readonly channel = new LiveValue<number | null>(null)
  readonly meter = new ChannelMeter(this.channel)
  readonly light = new ChannelLight({
    read: this.channel.read,
    follow: channel => {
      // Figures are worked out for the picked channel.
      if (this.meter.instrument.state.read().running === null) this.channel.set(channel)
    },
  })

  /** Answers with the end of it. What runs on the tester goes on. */
  open(): () => void {
    this.light.instrument.enter()
    const closeMeter = this.meter.open()
    return () => {
      this.light.instrument.leave()
      closeMeter()
    }
  }
}
