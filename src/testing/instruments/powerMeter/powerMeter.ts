import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../../core/current'
import { LiveValue } from '../../../core/liveValue'
import { logInfo, toJson } from '../../../core/log'
import { store } from '../../../core/store'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { Mode } from '../../../drivers/runMode'
import { onTesterEvent } from '../../../drivers/testerEvents'
import { Auto } from '../../../drivers/wavelengths'
import { readMeterLevel } from '../../../measurement/opticalPower'
import type { PowerMeterReading } from '../../../packets/instruments'
import { rememberedLink } from '../../../tester/rememberedLink'
import { autoMeterCsv, meterCsv } from '../debugCsv'
import { type Instrument, InstrumentRun, readAutoMode, type Step } from '../instrumentRun'
import { SIMPLEX_SILENCE_MS, SimplexMeter } from '../simplex/simplexMeter'
import { toAutoRow } from './autoRow'
import {
  type Figures,
  judgeReading,
  SILENCE_MS,
  startReadings,
  stopMeasuring,
  stopReadings,
} from './meterReadings'
import { findMeterReference, takeMeterReference } from './meterReferences'
import { firstSlot, isSlot, type Slot, slots } from './wavelengthSlots'

const ON = 1

/** dBm; not a number for a tester without the constants of the wavelength. */
const levelOf = ({ adc_Count, opam_Gain1, opam_Gain2 }: PowerMeterReading, slot: Slot): number =>
  readMeterLevel(
    CurrentDeviceInfo,
    { count: adc_Count, gain1: opam_Gain1, gain2: opam_Gain2 },
    CurrentDeviceInfo[slots[slot].responsivity],
    CurrentDeviceInfo[slots[slot].calibration],
  )

/** The power meter of the connected tester, with what it measures. */
export class PowerMeter {
  readonly instrument: InstrumentRun
  /** Changes with each reading, so only figures follow it. */
  readonly figures = new LiveValue<Figures>({})
  /** Both wavelengths at once: the automatic mode. */
  readonly simplex = new SimplexMeter({
    onMeasured: measured => {
      this.expectMore(SIMPLEX_SILENCE_MS)
      const row = CurrentSettingsInfo.lspmDebug && toAutoRow(measured)
      if (row) autoMeterCsv.add(row)
    },
  })
  /** The tester had nothing to take as a reference. */
  readonly isDataMissing = new LiveValue(false)
  /** dB that a fiber may lose; the user may type others. */
  readonly limits = new LiveValue<Record<Slot, string>>({
    '850': '3.5',
    '1300': '1.5',
    '1310': '1',
    '1550': '1',
  })
  /** Of this tester; the connected one may be another before the screen has closed. */
  private readonly testerId = rememberedLink()?.id ?? ''
  private reading: PowerMeterReading | null = null
  private silence: ReturnType<typeof setTimeout> | undefined

  constructor() {
    const { lastselectedWaveLength_PM: last } = store.getState().autoConnectInfo
    const choice = isSlot(last) || last === Auto ? last : firstSlot()
    this.instrument = new InstrumentRun(this.commands, choice)
    this.show()
  }

  /** Answers with the end of it. The tester goes on measuring. */
  open(): () => void {
    const subscription = onTesterEvent('POWER_METER_READ_STATUS', reading => this.hear(reading))
    const closeSimplex = this.simplex.open()
    return () => {
      subscription.remove()
      closeSimplex()
      this.instrument.leave()
      clearTimeout(this.silence)
      void stopReadings()
      void meterCsv.flush()
      void autoMeterCsv.flush()
    }
  }

  changeLimit(slot: Slot, limit: string): void {
    this.limits.change({ [slot]: limit })
    this.show()
  }

  /** The light that arrives now is what later losses count from. */
  takeReference(): void {
    logInfo('On Click SetReference')
    const { choice, running } = this.instrument.state.read()
    const { power, isOverRange } = this.figures.read()
    if (running !== choice) return
    if (choice === Auto) void this.takeAutoReference()
    // More light than the tester can count would hide as much loss later.
    if (!isSlot(choice) || power === undefined || isOverRange) return
    takeMeterReference(this.testerId, choice, power)
    this.show()
  }

  private async takeAutoReference(): Promise<void> {
    const tell = (payload: boolean) =>
      store.dispatch({ type: 'SET_IS_SIMPLEX_SET_REF_IN_PROGRESS', payload })
    tell(true)
    try {
      await this.simplex.takeReference()
    } catch (error) {
      logInfo(`No simplex reference | ${toJson(error)}`)
      this.isDataMissing.set(true)
    } finally {
      tell(false)
    }
  }

  private readonly commands: Instrument = {
    lock: 'SET_IS_PM_STARTING',

    ask: async (choice, step) => {
      const tester = DeviceManagerProxy()
      logInfo('Start Read Power Meter:')
      const reading = await step(tester.getPowerMeter_WaveLength())
      logInfo('Read Power Meter Data:', undefined, toJson(reading))
      const isAuto = await step(readAutoMode(() => this.simplex.isRunning()))
      if (!isAuto && reading?.powerMeter_Status !== ON) return null
      const slot = isSlot(choice) ? choice : firstSlot()
      const running = isAuto ? Auto : slot
      try {
        await this.start(running, step)
      } catch (error) {
        // It measures, whether or not it takes the command once more.
        logInfo(`It is not renewed | ${toJson(error)}`)
        this.expectMore(SILENCE_MS)
      }
      return running
    },
    start: (choice, step) => this.start(choice, step),
    stop: running => (running === Auto ? this.simplex.stop() : stopMeasuring()),
    onChoice: choice => {
      store.dispatch({ type: 'SET_SELECTED_WAVELENGTH_PM', payload: choice })
      this.forget()
    },
    onRunning: running => {
      if (!CurrentSettingsInfo.demoMode) return
      Mode.IsDemoPMON = running !== null && running !== Auto
      Mode.IsDemoSimplexPMON = running === Auto
    },
  }

  private async start(choice: string, step: Step): Promise<void> {
    clearTimeout(this.silence)
    this.forget()
    await (choice === Auto ? this.simplex.start(step) : startReadings([ON, ON], step))
  }

  /**
   * A reading from before says nothing of what is measured now. After a stop the last one stays: the
   * user may be writing it down.
   */
  private forget(): void {
    this.reading = null
    this.simplex.measured.set(null)
    this.show()
  }

  /** A meter that falls silent may have been switched off on the tester, which is asked then. */
  private expectMore(milliseconds: number): void {
    clearTimeout(this.silence)
    this.silence = setTimeout(() => {
      if (this.instrument.state.read().running === null) return
      this.forget()
      this.instrument.enter()
    }, milliseconds)
  }

  private hear(reading: PowerMeterReading): void {
    const { running, choice } = this.instrument.state.read()
    // One may still come after the stop, or without its end.
    if (running === null || !isSlot(choice) || !Number.isFinite(reading.adc_Count)) return
    this.expectMore(SILENCE_MS)
    logInfo('Power Meter Notification Data Recevied', undefined, toJson(reading))
    this.reading = reading
    this.show()
    if (CurrentSettingsInfo.lspmDebug) this.log(reading, choice)
  }

  private show(): void {
    this.figures.set(this.judge())
  }

  private judge(): Figures {
    const { choice } = this.instrument.state.read()
    if (!isSlot(choice)) return {}
    const { power: base, time: referenceTime } = findMeterReference(this.testerId, choice)
    if (!this.reading) return { referenceTime }
    const limit = this.limits.read()[choice]
    const level = levelOf(this.reading, choice)
    return { ...judgeReading(this.reading.adc_Count, level, { base, limit }), referenceTime }
  }

  private log(reading: PowerMeterReading, slot: Slot): void {
    const level = levelOf(reading, slot)
    if (!Number.isFinite(level)) return
    const { loss, margin } = this.figures.read()
    const limit = this.limits.read()[slot]
    meterCsv.add([String(new Date()), slot, level, loss, limit, margin, reading.adc_Count])
  }
}
