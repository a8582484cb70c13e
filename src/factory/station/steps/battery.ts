import { logInfo, toJson } from '../../../core/log'
import { pause } from '../../../core/pause'
import { ToastService, ToastTime } from '../../../core/toastService'
import type { Tester } from '../../../drivers/testers'
import { strings } from '../../../i18n/strings'
import { toCells } from '../card'
import {
  type BatteryReading,
  setAfterChargingBatteryData,
  setBeforeChargingBatteryData,
} from '../deviceResults'
import type { Bench, Step, Verdict } from '../station'

/** As the device counts; above it a first reading is a negative one. */
const HIGHEST_CURRENT = 1100
const VOLTAGES = { lowest: 3200, highest: 4200 }
const COUNTDOWN_SECONDS = 90
const COUNTDOWNS = 3

async function readBattery({ tester, task }: Bench): Promise<BatteryReading> {
  const current = await task.answer(tester.getBatteryCurrent())
  const voltage = await task.answer(tester.getBatteryVoltage())
  const state = await task.answer(tester.getBatteryChargingState())
  return {
    BatteryCurrent: current ?? undefined,
    BatteryVoltage: voltage ?? undefined,
    BatteryDeviceChargingState: state ?? undefined,
  }
}

const isCharging = ({ BatteryDeviceChargingState: state }: BatteryReading): boolean =>
  Number(state ?? 0) !== 0

/** A reading that fails says as little as one without a charger: the next one comes in a second. */
const asksForCharge = async (tester: Tester): Promise<boolean> => {
  try {
    return ((await tester.getBatteryChargingState()) ?? 0) !== 0
  } catch (error) {
    logInfo(`The charging state is not read | ${toJson(error)}`)
    return false
  }
}

/** Answers whether the device charges before the time is up. */
async function awaitCharger({ tester, task, tell }: Bench): Promise<boolean> {
  for (let seconds = COUNTDOWN_SECONDS; seconds > 0; seconds--) {
    tell(seconds + strings.PreProdTestScreen.COUNTDOWN)
    await task.answer(pause(1000))
    if (await task.answer(asksForCharge(tester))) return true
  }
  return false
}

/** Both readings are kept together, or the device's file would mix those of two runs. */
function conclude(before: BatteryReading, after: BatteryReading): Required<Verdict> {
  setBeforeChargingBatteryData(before)
  setAfterChargingBatteryData(after)
  const voltage = Number(after.BatteryVoltage)
  const isPassed =
    Number(after.BatteryCurrent) < HIGHEST_CURRENT &&
    voltage >= VOLTAGES.lowest &&
    voltage <= VOLTAGES.highest &&
    isCharging(after)
  const texts = strings.PreProdTestScreen
  const row = (name: string, field: keyof BatteryReading) =>
    toCells([name, before[field] ?? '-', after[field] ?? '-'])
  const card = {
    title: texts.BATTERY_DETAILS,
    head: ['', texts.BEFORE_CHARGING_BATTERY, texts.AFTER_CHARGING_BATTERY],
    rows: [
      row(texts.BATTERY_CURRENT, 'BatteryCurrent'),
      row(texts.BATTERY_VOLTAGE, 'BatteryVoltage'),
      row(texts.BATTERY_CHARGINGSTATE, 'BatteryDeviceChargingState'),
    ],
  }
  return { isPassed, card }
}

/** Reads the battery with the charger, and without any before. */
export const battery: Step = {
  name: 'battery',
  label: () => strings.PreProdTestScreen.BATTERYTEST,
  isOffered: () => true,
  async run(bench) {
    const { tester, task, ask, tell } = bench
    await task.answer(tester.writeBatteryCommand())
    const first = await readBattery(bench)
    const raw = Number(first.BatteryCurrent)
    const BatteryCurrent = raw > HIGHEST_CURRENT ? raw - 65535 : first.BatteryCurrent
    const before = { ...first, BatteryCurrent }
    let hasCharger = isCharging(first)
    let countdowns = 0
    for (;;) {
      const isLast = !hasCharger && countdowns === COUNTDOWNS
      if (hasCharger || isLast) {
        const second = await readBattery(bench)
        if (isCharging(second)) {
          const text = strings.Toast.BATTERYTESTSUCCESSFULLY
          ToastService.show(text, 'success', ToastTime.LONG)
          return conclude(before, second)
        }
        if (isLast) {
          ToastService.show(strings.Toast.BATTERYTESTFAIL, 'error', ToastTime.LONG)
          return conclude(before, second)
        }
        // It was unplugged again.
        countdowns = 0
      }
      tell(undefined)
      const { BATTERYCHARGE } = strings.PreProdTestScreen
      await ask({ title: strings.SetReference.ALERTTITLE, text: BATTERYCHARGE })
      countdowns++
      hasCharger = await awaitCharger(bench)
    }
  },
}
