import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { endCopperWatch } from './wiremapWatch'

interface Options {
  /** Keeps the remembered link, so that the tester can be found again. */
  keepLink?: boolean
  /** Copper screens stay copper after their tester has gone. */
  keepFamily?: boolean
}

/** Starts over without a tester. The label printer stays known. */
export function forgetTester({ keepLink = false, keepFamily = false }: Options = {}): void {
  const { PrinterInfo, CopperTesterON } = CurrentDeviceInfo
  endCopperWatch()
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { PrinterInfo }, keepFamily && { CopperTesterON }),
  )
  if (!keepLink) store.dispatch({ type: 'SET_BLECONNECT', payload: '' })
}
