import { CurrentDeviceInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { LiveValue } from '../../../core/liveValue'
import { logInfo, toJson } from '../../../core/log'
import { readNumber } from '../../../core/numbers'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { onTesterEvent } from '../../../drivers/testerEvents'
import { WaveLength } from '../../../drivers/wavelengths'
import { pickRow, readMeterLevel } from '../../../measurement/opticalPower'
import type { PowerMeterReading } from '../../../packets/instruments'
import { type Instrument, InstrumentRun, type Step } from '../instrumentRun'
import {
  type Figures,
  judgeReading,
  SILENCE_MS,
  startReadings,
  stopMeasuring,
  stopReadings,
} from '../powerMeter/meterReadings'
import { isShort, limitAt } from './channelLimit'

const ON = 1

/** What the tester's constants for the wavelength and the channel make of a reading. */
function judge(reading: PowerMeterReading, wavelength: string, channel: number): Figures {
  const tester = CurrentDeviceInfo
  const [responsivity, rows] = isShort(wavelength)
    ? [tester.Responisvity_SM_ShortWL ?? tester.Responsivity_W2, tester.CALIBRATION_1310]
    : [tester.Responisvity_SM_LongWL ?? tester.Responsivity_W1, tester.CALIBRATION_1550]
  const { Offset_Error, Reference_Power } = pickRow(rows ?? 0, channel)
  const { adc_Count: count, opam_Gain1: gain1, opam_Gain2: gain2 } = reading
  const level = readMeterLevel(tester, { count, gain1, gain2 }, responsivity, {
    Offset_Error: Number(Offset_Error) || 0,
  })
  return judgeReading(count, level, {
    // A channel that was never calibrated has none.
    base: readNumber(Reference_Power),
    limit: limitAt(CurrentProfile, wavelength),
  })
}

/** The power meter of an MPO tester. It measures one channel, whatever the wavelength. */
export class ChannelMeter {
  /** Changes with each reading, so only figures follow it. */
  readonly figures = new LiveValue<Figures>({})
  /** Of the light that arrives: the tester cannot tell. */
  readonly wavelength = new LiveValue<string>(WaveLength.ShortWaveLength_SM)
  readonly instrument: InstrumentRun<true>
  private silence: ReturnType<typeof setTimeout> | undefined

  /** `channel` is the picked one. A meter that runs already sets it. */
  constructor(private readonly channel: LiveValue<number | null>) {
    const commands: Instrument<true> = {
      lock: 'SET_IS_PM_STARTING',
      ask: (_, step) => this.ask(step),
      start: async (_, step) => {
        this.figures.set({})
        await startReadings([channel.read()!, ON], step)
        this.expectMore()
      },
      stop: stopMeasuring,
    }
    this.instrument = new InstrumentRun<true>(commands, true)
  }

  /** Answers with the end of it. The tester goes on measuring. */
  open(): () => void {
    const subscription = onTesterEvent('POWER_METER_READ_STATUS', reading => this.hear(reading))
    this.instrument.enter()
    return () => {
      subscription.remove()
      clearTimeout(this.silence)
      this.instrument.leave()
      void stopReadings()
    }
  }

  private async ask(step: Step): Promise<true | null> {
    const tester = DeviceManagerProxy()
    const status = await step(tester.getPowerMeter())
    if (!status || !('powerMeter_Channel' in status)) throw new Error('It has no channels')
    if (status.powerMeter_Status !== ON) return null
    this.channel.set(status.powerMeter_Channel)
    // Without its readings it is asked again.
    this.expectMore()
    await step(
      tester
        .startPowerMeterNotification()
        .catch(error => logInfo(`MOP Start Power Meter Notification Error: | ${toJson(error)}`)),
    )
    return true
  }

  /** A meter that falls silent may have been switched off on the tester. */
  private expectMore(): void {
    clearTimeout(this.silence)
    this.silence = setTimeout(() => {
      if (this.instrument.state.read().running === null) return
      this.figures.set({})
      this.instrument.enter()
    }, SILENCE_MS)
  }

  private hear(reading: PowerMeterReading): void {
    const channel = this.channel.read()
    // One may still come after the stop, or without its end.
    const isOn = this.instrument.state.read().running !== null
    if (!isOn || channel === null || !Number.isFinite(reading.adc_Count)) return
    this.expectMore()
    logInfo('MOP Power Meter Notification Data Recevied', undefined, toJson(reading))
    this.figures.set(judge(reading, this.wavelength.read(), channel))
  }
}
