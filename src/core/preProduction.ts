// What the factory tools know of the device under test. It has records of its own, so that nothing of it
// mixes with the tester and the references of everyday work. Like the records of `current` each is a
// live binding that its setter replaces by a copy. None outlives the app.
import { deepCopy } from './json'
import { tellReaders } from './readers'
import { AutoTestModel, DeviceInfoModel, SetRefrenceModel } from './records'

/** As the tester counts. */
interface RawCounts {
  ADC_Count_NearLong?: number
  ADC_Count_NearShort?: number
  /** Dual-ended only. */
  ADC_Count_FarLong?: number
  ADC_Count_FarShort?: number
}

export interface PreProductionSetRef extends Omit<SetRefrenceModel, 'TestStatus'>, RawCounts {
  /** False until its levels have been compared with the maker's ranges. */
  TestStatus?: 'Pass' | 'Fail' | boolean
}

export type PreProductionAutoTest = AutoTestModel & RawCounts

export let PreProdDeviceInfo: Readonly<DeviceInfoModel> = new DeviceInfoModel()
export const getPreProductionDeviceInfo = (): Readonly<DeviceInfoModel> => PreProdDeviceInfo
export function setPreProdDeviceInfo(device: DeviceInfoModel): void {
  PreProdDeviceInfo = deepCopy(device)
  tellReaders()
}

// What was measured on it.

/** Through a loop. */
export let PreProductionSetRefInfo: Readonly<PreProductionSetRef> = new SetRefrenceModel()
export function setPreProductionSetRefInfo(reference: PreProductionSetRef): void {
  PreProductionSetRefInfo = deepCopy(reference)
  tellReaders()
}

export let PreProduction_DualEnd_SetRefInfo: Readonly<PreProductionSetRef> = new SetRefrenceModel()
export function setPreProduction_DualEnd_SetRefInfo(reference: PreProductionSetRef): void {
  PreProduction_DualEnd_SetRefInfo = deepCopy(reference)
  tellReaders()
}

/** Through a single fiber. */
export let PreProductionSimplexSetRefInfo: Readonly<SetRefrenceModel> = new SetRefrenceModel()
export function setPreProductionSimplexSetRefInfo(reference: SetRefrenceModel): void {
  PreProductionSimplexSetRefInfo = deepCopy(reference)
  tellReaders()
}

/** Through a loop or a single fiber. */
export let PreProductionAutoTestInfo: Readonly<PreProductionAutoTest> = new AutoTestModel()
export function setPreProductionAutoTestInfo(test: PreProductionAutoTest): void {
  PreProductionAutoTestInfo = deepCopy(test)
  tellReaders()
}

export let PreProductionAutoTest_DualEnd_Info: Readonly<PreProductionAutoTest> = new AutoTestModel()
export function setPreProductionAutoTest_DualEnd_Info(test: PreProductionAutoTest): void {
  PreProductionAutoTest_DualEnd_Info = deepCopy(test)
  tellReaders()
}

/** What was measured on one device says nothing of the next. */
export function forgetMeasurements(): void {
  setPreProductionSetRefInfo(new SetRefrenceModel())
  setPreProduction_DualEnd_SetRefInfo(new SetRefrenceModel())
  setPreProductionSimplexSetRefInfo(new SetRefrenceModel())
  setPreProductionAutoTestInfo(new AutoTestModel())
  setPreProductionAutoTest_DualEnd_Info(new AutoTestModel())
}
