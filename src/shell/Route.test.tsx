// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { setCurrentDeviceInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { type Outcome, TestOutcome } from '../testing/liveTest/testOutcome'
import { useUnsavedResult } from '../testing/liveTest/unsavedResults'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { Route } from './Route'

const outcome = new TestOutcome()

vi.mock('./routes', () => {
  const Splash = () => {
    useUnsavedResult(outcome)
    return <p>Splash</p>
  }
  return { routes: { SplashScreen: { load: async () => ({ default: Splash }) } } }
})

setUpPhone()
afterEach(() => {
  outcome.state.set(null)
  setCurrentDeviceInfo(new DeviceInfoModel())
})

const unsaved = { save: 'open' } as Outcome

async function pressBack(): Promise<boolean> {
  let isHandled = false
  show(<Route />)
  await wait(0)
  act(() => {
    isHandled = phone.lifecycle.pressBack()
  })
  return isHandled
}

test.each([
  ['nothing but the app', null, false],
  ['a result that is not saved', unsaved, true],
])('the question whether to close the app names %s', async (_, result, isNamed) => {
  outcome.state.set(result)
  expect(await pressBack()).toBe(true)
  expect(textOf('PopupModal')).toContain('Do you want to close')
  expect(textOf('PopupModal')?.includes('Test result data will be lost')).toBe(isNamed)
  press('errOkBtn')
  await wait(0)
  expect(phone.lifecycle.exits).toBe(1)
})

test.each([
  ['with nothing to lose', null, false, false],
  ['but not with a result that is not saved', unsaved, false, true],
  ['but not with a tester connected', null, true, true],
])('a browser offers no close, and leaves the page %s', async (_, result, IsConnected, isKept) => {
  Object.assign(phone.lifecycle, { exitApp: undefined })
  outcome.state.set(result)
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected }))
  expect(await pressBack()).toBe(isKept)
  expect(screen.queryByTestId('PopupModal')).toBeNull()
})
