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

/** A tester that has gone, or has come only now, plays no tone as far as anybody knows. */
export function showToneAsOff(): void {
  const { toneGenerator } = store.getState().toneGenerator
  if (toneGenerator.status !== 1) return
  store.dispatch({ type: 'UPDATE_TONE_GENERATOR', payload: { ...toneGenerator, status: 0 } })
}

/** Starts over without a tester. The label printer stays known. */
export function forgetTester({ keepLink = false, keepFamily = false }: Options = {}): void {
  const { PrinterInfo, CopperTesterON } = CurrentDeviceInfo
  endCopperWatch()
  showToneAsOff()
  store.dispatch({ type: 'RESET_BATTERY_DATA' })
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { PrinterInfo }, keepFamily && { CopperTesterON }),
  )
  if (!keepLink) store.dispatch({ type: 'SET_BLECONNECT', payload: '' })
}
