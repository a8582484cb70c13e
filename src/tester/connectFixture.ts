import { afterEach, beforeEach, vi } from 'vitest'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { LogRepo } from '../core/logger'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { ToastService } from '../core/toastService'
import type { BlePeripheral } from '../platform/bleCentral'
import type { ScriptedAnswer, ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { ProjectRepo } from '../repositories/projectRepo'
import { connectTester, dismissNotice } from './connectTester'
import { watchTester } from './testerContext'

export const peripheral = (localName: string, type: number, battery: number): BlePeripheral => ({
  id: 'AA:01',
  rssi: -60,
  advertising: {
    localName,
    serviceUUIDs: ['5500'],
    manufacturerData: { bytes: [255, type, 0, battery] },
  },
})

const counts = {
  adc_Count_LongWL: 9000,
  opampgain1_LongWL: 10,
  opampgain2_LongWL: 10,
  adc_Count_ShortWL: 8000,
  opampgain1_ShortWL: 10,
  opampgain2_ShortWL: 10,
  adc_CountF_LongWL: 9000,
  opampgain1F_LongWL: 10,
  opampgain2F_LongWL: 10,
  adc_CountF_ShortWL: 8000,
  opampgain1F_ShortWL: 10,
  opampgain2F_ShortWL: 10,
}
/** What a tester keeps of a reference between two ends. */
export const referenceReading = {
  ...counts,
  TiaGain_Far: 40200,
  batteryStatus: 80,
  temperature_Near: 100,
  temperature_Far: 100,
  delay: 120,
  timeStamp: 1_700_000_000_000,
}
export let central: ScriptedCentral
export let toasts: string[]
export let log: string[]

export function script(answers: Record<string, ScriptedAnswer>): void {
  for (const [target, answer] of Object.entries(answers)) central.respond(`read ${target}`, answer)
}

/** Long enough for every step to end, whatever its end. */
export async function connect(tester: BlePeripheral, milliseconds = 30_000): Promise<void> {
  const done = connectTester(tester)
  await vi.advanceTimersByTimeAsync(milliseconds)
  await done
}

/** For each test of the file a radio that answers as it is told, and a clock that stands still. */
export function setUpRadio(): void {
  let stopWatching: () => void
  beforeEach(async () => {
    vi.useFakeTimers()
    central = useMemoryPlatform().ble
    await ProjectRepo.createProject({ Name: 'Without jobs' })
    store.dispatch({ type: 'RESET_APP_STATE' })
    setCurrentSettingsInfo({ isSound: false })
    setCurrentDeviceInfo(new DeviceInfoModel())
    dismissNotice()
    toasts = []
    ToastService.setToastRef(message => toasts.push(message))
    log = []
    vi.spyOn(LogRepo, 'create').mockImplementation((_, __, text) => void log.push(text))
    stopWatching = watchTester()
  })
  afterEach(async () => {
    // The queue of commands is one for all tests; it must not wait for a clock that is gone.
    await vi.advanceTimersByTimeAsync(30_000)
    stopWatching()
    vi.restoreAllMocks()
    vi.useRealTimers()
  })
}
