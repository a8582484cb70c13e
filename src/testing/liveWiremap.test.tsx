// @vitest-environment happy-dom
import { act } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { EthernetMapConverted } from '../copper/EthernetMapConverted'
import { FiberDeviceType, ProfileType } from '../core/constants'
import {
  getCopperWiremap,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setWiremapInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel } from '../core/records'
import { createDemoTesters } from '../demo/createDemoTesters'
import { setSimulatedTesters } from '../drivers/deviceManager'
import { receiveMpoReading, setMpoCalculation } from '../drivers/mpoWiremap'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { watchTester } from '../tester/testerContext'
import { BackBottomComponent } from '../ui/BottomBar'
import { StackView } from '../ui/StackView'
import { setUpPhone, show, wait } from '../ui/testFrame'
import TestHubScreen from './hub/TestHubScreen'
import { SetReferenceFibers } from './setReference/SetReferenceFibers'
import { SetReferenceScreen } from './setReference/SetReferenceScreen'

vi.mock('../copper/EthernetMapConverted', { spy: true })
vi.mock('../ui/BottomBar', { spy: true })
vi.mock('./setReference/SetReferenceFibers', { spy: true })

setUpPhone()
let endWatch: () => void
beforeEach(() => {
  setCurrentSettingsInfo({ demoMode: true })
  setSimulatedTesters(createDemoTesters())
  setMpoCalculation({
    performCalculations: async rawData => ({ rawData }),
    hasMPOFiberMismatch: () => false,
  })
  endWatch = watchTester()
})
afterEach(() => endWatch())

const copper = {
  tester: { CopperTesterON: true },
  jobType: ProfileType.LPCU,
  Screen: TestHubScreen,
  picture: EthernetMapConverted,
  report(length: number) {
    const cable = { ...getCopperWiremap(null), lengthData: [length, 2, 3, 4] }
    raiseTesterEvent('WIREMAP_STATUS', cable)
    raiseTesterEvent('WIREMAP_STATUS_GLOBAL', cable)
  },
}
const mpo = {
  tester: { CopperTesterON: false, MPOTesterON: true, FiberDeviceType: FiberDeviceType.MPO },
  jobType: ProfileType.MPOF,
  Screen: SetReferenceScreen,
  picture: SetReferenceFibers,
  report: (remote: number) =>
    receiveMpoReading({ main: { fiber_count: 1 }, remote: { fiber_count: remote } }),
}

test.each([
  ['copper cable at the hub', copper],
  ['MPO cable at the set reference', mpo],
])('a live %s redraws its picture, not the screen', async (_, { tester, jobType, ...cable }) => {
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true }, tester))
  setCurrentProfile({ ...CurrentProfile, ProfileType: jobType })
  setWiremapInfo([])
  const routes = { Home_AutoTest: { load: async () => ({ default: cable.Screen }) } }
  show(<StackView routes={routes} initialRouteName="Home_AutoTest" />)
  const report = async (value: number) => {
    act(() => cable.report(value))
    await wait(300)
  }
  await wait(1000)
  await report(1)
  expect(BackBottomComponent).toHaveBeenCalled()
  vi.mocked(cable.picture).mockClear()
  vi.mocked(BackBottomComponent).mockClear()
  for (const value of [2, 3, 4, 5]) await report(value)
  expect(vi.mocked(cable.picture).mock.calls.length).toBeGreaterThanOrEqual(4)
  // It is drawn whenever its screen is.
  expect(BackBottomComponent).not.toHaveBeenCalled()
})
