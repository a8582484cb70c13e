import { CurrentDeviceInfo } from '../core/current'
import { logInfo } from '../core/log'
import {
  type DualEndedData,
  dualEndDataWithOutTemp,
  dualEndDataWithTemp,
  isTemperature,
} from '../packets/testData'

/** Processor firmware from which testers name themselves in dual-ended data. */
const STM_Version = '4.0.14'

/** A dual-ended result as the connected tester's firmware sends it. */
export function readDualEndedData(bytes: readonly number[]): DualEndedData {
  if (!isTemperature(bytes.length)) return dualEndDataWithOutTemp(bytes)
  // All versions have the form "4.0.14", whose text order is their order.
  const hasIdentities = (CurrentDeviceInfo.STMVersion ?? '') >= STM_Version
  const data = dualEndDataWithTemp(bytes, hasIdentities)
  if (data.FarDarkVoltADC !== null) {
    logInfo(`Read Auto Test FAR Dark voltage${data.FarDarkVoltADC}`)
  }
  return data
}
