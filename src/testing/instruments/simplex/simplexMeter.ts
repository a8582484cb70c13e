import {
  AutoTestDetailInfo,
  SimplexSetRefInfo,
  setAutoTestDetailInfo,
  setSimplexSetRefInfo,
  setSimplexTestStatusInfo,
} from '../../../core/current'
import { LiveValue } from '../../../core/liveValue'
import { logInfo, toJson } from '../../../core/log'
import { store } from '../../../core/store'
import { formatTestTime } from '../../../core/times'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { onTesterEvent } from '../../../drivers/testerEvents'
import type { TestedJob } from '../../../measurement/jobLimits'
import { connectedTester } from '../../../measurement/setReference'
import {
  isSimplexReading,
  readSimplexLevels,
  type SimplexLevels,
  type SimplexResult,
  simplexPowerMeter,
  simplexSetReference,
} from '../../../measurement/simplexReadings'
import type { SimplexReading } from '../../../packets/instruments'
import { takeTestedJob } from '../../../testRun/testedJob'

const START = [1, 3]
const STOP = [0, 0]

/**
 * After so long without a reading, what is on show may be of a fiber that is no longer plugged in. Real
 * testers may take ten seconds for one.
 */
export const SIMPLEX_SILENCE_MS = 30_000

/** Waits for an answer of the tester; for ever, once nobody wants it any more. */
type Step = <T>(answer: Promise<T>) => Promise<T>

export interface SimplexMeasured extends SimplexResult {
  levels: SimplexLevels
  /** For which it was measured, whichever job is current by now. */
  tested: TestedJob
}

interface SimplexMeterOptions {
  /** Of the fiber, as typed in the user's unit. A host without a field for it has none. */
  length?: () => string
  /** Hears each measurement, but not what a new length makes of the last one. */
  onMeasured?: (measured: SimplexMeasured) => void
}

/**
 * The simplex power meter of the connected tester and what it measures, for every screen that shows
 * it. Who starts and stops it keeps its state: see `InstrumentRun`.
 */
export class SimplexMeter {
  /** Changes with the readings, several times a second, so only figures follow it. */
  readonly measured = new LiveValue<SimplexMeasured | null>(null)
  /** The tester measures and says so; a reference can be taken. */
  readonly isFlowing = new LiveValue(false)
  private isOpen = false
  private isOn = false
  private wasSkipped = false

  constructor(private readonly options: SimplexMeterOptions = {}) {}

  /** Answers with the end of it. The tester goes on measuring. */
  open(): () => void {
    const subscription = onTesterEvent('SIMPLEX_POWER_METER_READ_STATUS', this.hear)
    this.isOpen = true
    return () => {
      subscription.remove()
      this.isOpen = false
      if (this.isOn) void this.stopReadings()
      this.isOn = false
    }
  }

  // Commands

  async isRunning(): Promise<boolean> {
    const state = await DeviceManagerProxy().getSimplexPowerMeter()
    return state?.simplex_PowerMeter_Mode === 1 || state?.simplex_PowerMeter_Mode === 2
  }

  /** Hears a meter that runs already. */
  async listen(): Promise<void> {
    await DeviceManagerProxy().startSimplexPowerMeterNotification()
    this.isOn = this.isOpen
    // The screen was left before the tester answered.
    if (!this.isOpen) void this.stopReadings()
  }

  async start(step: Step = answer => answer): Promise<void> {
    // A tester that measures without telling would leave the screen empty.
    await step(this.listen())
    try {
      await step(DeviceManagerProxy().writeSimplexPowerMeter(START))
      logInfo(`Write Simplex Power Meter Start Command: ${START}`)
    } catch (error) {
      this.forget()
      void this.stopReadings()
      throw error
    }
  }

  async stop(): Promise<void> {
    await DeviceManagerProxy().writeSimplexPowerMeter(STOP)
    logInfo(`Write Simplex Power Meter Stop Command: ${STOP}`)
    this.forget()
    await this.stopReadings()
  }

  /** The tester has gone or measures no more. What it measured last stays on show. */
  forget(): void {
    this.isOn = false
    this.isFlowing.set(false)
  }

  private stopReadings(): Promise<unknown> {
    return (
      DeviceManagerProxy()
        .stopSimplexPowerMeterNotification()
        // The tester may be gone already.
        .catch(error => logInfo(`Error stop Simplex Power Meter Notification | ${toJson(error)}`))
    )
  }

  // Readings

  private readonly hear = (reading: SimplexReading): void => {
    // One may still come after the stop.
    if (!this.isOn) return
    if (!isSimplexReading(reading)) {
      this.isFlowing.set(false)
      this.measured.set(null)
      return
    }
    // What is still on show may be another fiber, and could be saved from now on.
    const isFirst = !this.isFlowing.read()
    if (isFirst) this.isFlowing.set(true)
    // Nobody reads ten figures a second.
    const isWanted = isFirst || this.wasSkipped || this.measured.read() === null
    this.wasSkipped = !isWanted
    if (!isWanted) return
    const measured = this.judge(readSimplexLevels(reading), takeTestedJob(false))
    this.options.onMeasured?.(measured)
  }

  /** The length has changed: the fiber is judged by what is shown now. */
  judgeAgain(): void {
    const last = this.measured.read()
    if (last) this.judge(last.levels, last.tested)
  }

  private judge(levels: SimplexLevels, tested: TestedJob): SimplexMeasured {
    const result = simplexPowerMeter(levels, this.options.length?.() ?? '', tested)
    const measured = { ...result, levels, tested }
    const { statuses, measurement } = result
    setAutoTestDetailInfo({ ...AutoTestDetailInfo, NearMeasurement: measurement })
    setSimplexTestStatusInfo({
      TestStatus_Near_Short: statuses.short,
      TestStatus_Near_Long: statuses.long,
    })
    this.measured.set(measured)
    return measured
  }

  /** What arrives through the cords alone is what later losses count from. */
  async takeReference(): Promise<void> {
    const NearMeasurement = await simplexSetReference()
    const now = new Date()
    const DateTimeSetRef = formatTestTime(now.getTime())
    const TakenBy = connectedTester()
    setSimplexSetRefInfo({ ...SimplexSetRefInfo, DateTimeSetRef, NearMeasurement, TakenBy })
    store.dispatch({ type: 'LAST_SIMPLEX_SETREF_DATE', payload: now.getDate() })
    store.dispatch({ type: 'SIMPLEX_SETREF_INFO_DATE', payload: DateTimeSetRef })
    // What was measured until now counts from the reference before.
    this.measured.set(null)
  }
}
