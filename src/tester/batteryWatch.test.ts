import { afterEach, beforeEach, expect, test } from 'vitest'
import { setCurrentDeviceInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { dismissLowBattery, forgetLowBattery, lowBattery, watchBattery } from './batteryWatch'

let end: () => void

beforeEach(() => {
  end = watchBattery()
  connect(false)
})
afterEach(() => {
  end()
  forgetLowBattery()
})

const connect = (CopperTesterON: boolean) =>
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true, CopperTesterON }))
const report = (charge: number) => raiseTesterEvent('BATTERY_REMAINING_STATUS_CHANGED', charge)

test.each([
  ['a fiber tester below 20 %', false, 19, 0, true],
  ['a fiber tester at 20 %', false, 20, 0, false],
  ['a charging tester', false, 5, 3, false],
  ['a copper tester below 50 %', true, 49, 0, true],
])('the notice of a low battery for %s', (_, isCopper, charge, powerState, isShown) => {
  connect(isCopper)
  raiseTesterEvent('BATTERY_POWER_STATUS', powerState)
  report(charge)
  expect(lowBattery.read().isShown).toBe(isShown)
})

test('the notice stays away once read, until the battery was charged', () => {
  raiseTesterEvent('BATTERY_POWER_STATUS', 0)
  report(10)
  dismissLowBattery()
  report(9)
  expect(lowBattery.read().isShown).toBe(false)
  report(60)
  report(10)
  expect(lowBattery.read().isShown).toBe(true)
})
