// The device sends light of both wavelengths through one fiber and measures what comes back.
import { logInfo, toJson } from '../../../core/log'
import { pause } from '../../../core/pause'
import { onTesterEvent } from '../../../drivers/testerEvents'
import { Duty_Cycle_LS } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import { isSimplexReading } from '../../../measurement/simplexReadings'
import { type Bench, NoVerdict } from '../station'
import { hear } from './fiberAnswer'

const LIMIT_MS = 30_000
/** The light needs it to become steady. */
const LIGHT_MS = 1000
const DARK_MS = 100

const START_METER = [1, 3]
const STOP = [0, 0]

const logStop = (error: unknown): void =>
  logInfo(`The simplex meter is not stopped | ${toJson(error)}`)

async function switchOff({ tester, station }: Bench): Promise<void> {
  // By then another device may be there.
  if (!station.isThere) return
  logInfo(`Write Simplex Light Source Stop Command: Stop Command, Duty_Cycle${STOP}`)
  await tester.writeSimplexLightSource(STOP).catch(logStop)
  await pause(DARK_MS)
  if (!station.isThere) return
  logInfo('Write Simplex Power Meter Stop Command:')
  await tester.writeSimplexPowerMeter(STOP).catch(logStop)
  await tester.stopSimplexPowerMeterNotification().catch(logStop)
}

/** A meter that is still going off would take the next step's readings with it. */
let goingOff: Promise<void> = Promise.resolve()

async function switchOn({ tester, task }: Bench): Promise<void> {
  const start = [1, Duty_Cycle_LS.simplex_DutyCycle]
  logInfo(`Write Simplex Light Source Start Command: Start Command, Duty_Cycle${start}`)
  await task.answer(tester.writeSimplexLightSource(start))
  await task.answer(pause(LIGHT_MS))
  logInfo(`Write Simplex Power Meter Start Command:${START_METER}`)
  await task.answer(tester.writeSimplexPowerMeter(START_METER))
}

/** Resolves as soon as the device measures. Light and meter go off with the step. */
export async function startSimplexMeter(bench: Bench): Promise<void> {
  const { tester, task } = bench
  await task.answer(goingOff)
  const state = await task.answer(tester.getSimplexPowerMeter())
  logInfo(`Read Simplex Power Meter:${toJson(state)}`)
  task.onEnd(() => {
    goingOff = switchOff(bench)
  })
  const answer = hear<void>(task, (take, fail) => {
    const subscription = onTesterEvent('SIMPLEX_POWER_METER_READ_STATUS', reading => {
      if (isSimplexReading(reading)) take()
    })
    const timer = setTimeout(() => {
      const { SIMPLEXTESTPOPTAKINGLKONGTIME } = strings.AutoTestPopup
      fail(new NoVerdict(strings.SetReference.ALERTTITLE, SIMPLEXTESTPOPTAKINGLKONGTIME, true))
    }, LIMIT_MS)
    return () => {
      subscription.remove()
      clearTimeout(timer)
    }
  })
  await task.answer(tester.startSimplexPowerMeterNotification())
  const isOn = state?.simplex_PowerMeter_Mode === 1 || state?.simplex_PowerMeter_Mode === 2
  if (!isOn) await switchOn(bench)
  return answer
}
