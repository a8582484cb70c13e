// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { FiberDeviceType, ProfileType } from '../core/constants'
import { setCurrentDeviceInfo } from '../core/current'
import { setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel } from '../core/records'
import { copyTemplateJob } from '../projects/templateJobs'
import { getActiveRouteName } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { NewBottomTabs } from './NewBottomTabs'

setUpPhone()

const blank = { load: async () => ({ default: () => null }) }
const routes = {
  NewHomeScreen: { load: async () => ({ default: NewBottomTabs }) },
  BleScan: blank,
  Home_AutoTest: blank,
}

test.each([
  ['no tester', undefined, 'No Tester Connected', 'BleScan'],
  ['a tester for other jobs', FiberDeviceType.SM, 'Mismatch connectivity', 'NewHomeScreen'],
])('with %s a test is refused, and what can be done is said', async (_, kind, text, leadsTo) => {
  const tester = { IsConnected: kind !== undefined, FiberDeviceType: kind }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), tester))
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(10)
  press('AutotestBtn')
  expect(textOf('PopupModal')).toContain(text)
  press('errOkBtn')
  await wait(10)
  expect(getActiveRouteName()).toBe(leadsTo)
})
