// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { FiberDeviceType, ProfileType } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { forgetTester } from '../tester/forgetTester'
import { connectCalibrated } from '../testing/setReference/setReferenceFixture'
import { StackView } from '../ui/StackView'
import { setUpPhone, show, wait } from '../ui/testFrame'
import { TesterComponent } from './TesterComponent'

setUpPhone()
const { MM, MPO } = FiberDeviceType
const { LPCU, MMF } = ProfileType

test.each<[string, FiberDeviceType | undefined, ProfileType, boolean, 'open' | 'off' | 'hidden']>([
  ['a fiber tester', MM, MMF, false, 'open'],
  ['no tester', undefined, MMF, false, 'off'],
  ['a copper job', MM, LPCU, false, 'off'],
  ['an MPO tester', MPO, MMF, false, 'hidden'],
  ['a simulated MPO tester', MPO, MMF, true, 'open'],
])('with %s the calibration is reached or not', async (_, type, job, demoMode, expected) => {
  setCurrentProfile({ ...CurrentProfile, ProfileType: job })
  setCurrentSettingsInfo({ demoMode })
  if (type === undefined) forgetTester()
  else connectCalibrated(type)
  const load = async () => ({ default: TesterComponent })
  show(<StackView routes={{ NewHomeScreen: { load } }} initialRouteName="NewHomeScreen" />)
  await wait(0)
  const entry = screen.queryByTestId<HTMLButtonElement>('CalibrationNavigationBtn')
  expect(entry ? (entry.disabled ? 'off' : 'open') : 'hidden').toBe(expected)
})
