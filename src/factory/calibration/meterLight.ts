import { LiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { onTesterEvent } from '../../drivers/testerEvents'
import type { RawReading } from '../../measurement/opticalPower'
import { SILENCE_MS, startReadings } from '../../testing/instruments/powerMeter/meterReadings'

/** What the power meter of a tester sees at this moment. Nothing is calibrated with older light. */
export class MeterLight {
  /** As the tester counts, ten times a second. */
  readonly count = new LiveValue<number | undefined>(undefined)
  reading: RawReading | undefined
  private silence: ReturnType<typeof setTimeout> | undefined

  /** Answers with the end of it; the tester goes on measuring. */
  open(): () => void {
    const subscription = onTesterEvent(
      'POWER_METER_READ_STATUS',
      ({ adc_Count: count, opam_Gain1: gain1, opam_Gain2: gain2 }) => {
        // Without a count it says nothing, and what was heard before is soon too old.
        if (count) this.take({ count, gain1, gain2 })
      },
    )
    this.start()
    return () => {
      subscription.remove()
      clearTimeout(this.silence)
      this.forget()
    }
  }

  private start(): void {
    startReadings([1, 1], answer => answer).catch(error =>
      logInfo(`The power meter is not started | ${error}`),
    )
    this.expectMore()
  }

  private take(reading: RawReading): void {
    this.reading = reading
    this.count.set(reading.count)
    this.expectMore()
  }

  private forget(): void {
    this.reading = undefined
    this.count.set(undefined)
  }

  /** The command may have been lost, or the meter switched off on the tester. */
  private expectMore(): void {
    clearTimeout(this.silence)
    this.silence = setTimeout(() => {
      this.forget()
      this.start()
    }, SILENCE_MS)
  }
}
