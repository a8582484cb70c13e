// What the steps have found out about the device under test, as its file tells it. Each is a live binding
// that its setter replaces by a copy.
import { deepCopy } from '../../core/json'
import { type DeviceBatteryInfoModel, TestResultModel } from '../../core/records'

/** Through a loop. */
export let AutoTestShortCableData: Readonly<TestResultModel> = new TestResultModel()
export function setAutoTestShortCableData(result: TestResultModel): void {
  AutoTestShortCableData = deepCopy(result)
}

/** Between two testers. */
export let AutoTest_DE_LongCableData: Readonly<TestResultModel> = new TestResultModel()
export function setAutoTest_DE_LongCableData(result: TestResultModel): void {
  AutoTest_DE_LongCableData = deepCopy(result)
}

export let SimplexShortCableData: Readonly<TestResultModel> = new TestResultModel()
export function setSimplexShortCableData(result: TestResultModel): void {
  SimplexShortCableData = deepCopy(result)
}

/** 1 when the operator saw the light of the fault locator, 0 when he did not. */
export let VFLInfo: 0 | 1 | undefined
export function setVFLInfo(isOn: 0 | 1 | undefined): void {
  VFLInfo = isOn
}

export type BatteryReading = Pick<
  DeviceBatteryInfoModel,
  'BatteryCurrent' | 'BatteryVoltage' | 'BatteryDeviceChargingState'
>

export let beforeChargingBatteryData: Readonly<BatteryReading> | undefined
export function setBeforeChargingBatteryData(reading: BatteryReading | undefined): void {
  beforeChargingBatteryData = reading && deepCopy(reading)
}

export let afterChargingBatteryData: Readonly<BatteryReading> | undefined
export function setAfterChargingBatteryData(reading: BatteryReading | undefined): void {
  afterChargingBatteryData = reading && deepCopy(reading)
}

/** Nothing of one device may reach the file of the next. */
export function forgetResults(): void {
  setAutoTestShortCableData(new TestResultModel())
  setAutoTest_DE_LongCableData(new TestResultModel())
  setSimplexShortCableData(new TestResultModel())
  setVFLInfo(undefined)
  setBeforeChargingBatteryData(undefined)
  setAfterChargingBatteryData(undefined)
}
