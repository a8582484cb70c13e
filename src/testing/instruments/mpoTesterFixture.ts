import { onTestFinished, vi } from 'vitest'
import { ProfileType } from '../../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { DeviceInfoModel } from '../../core/records'
import { store } from '../../core/store'
import { DeviceManagerProxy } from '../../drivers/deviceManager'

export const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** Has an MPO tester connected, and a job for 12 fibers. Time stands still. */
export async function connectMpoTester(tester: Partial<DeviceInfoModel> = {}): Promise<void> {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ demoMode: false })
  setCurrentProfile({ ...CurrentProfile, ProfileType: ProfileType.MPOF, adapterType: 12 })
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      IsConnected: true,
      MPOTesterON: true,
      MacAddress: 'A',
      ...tester,
    }),
  )
  await DeviceManagerProxy().deviceConnect('A')
}
