// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { store } from '../../core/store'
import { type RouteTable, StackView } from '../../ui/StackView'
import { phone, setUpPhone, show, wait } from '../../ui/testFrame'

setUpPhone()

const Splash = () => <p>Splash</p>
const routes: RouteTable = {
  CompatibilityCheckScreen: { load: () => import('./CompatibilityCheckScreen') },
  BottomTab: { load: () => import('./BottomTab') },
  SplashScreen: { load: async () => ({ default: Splash }) },
}

const open = async (name: 'CompatibilityCheckScreen' | 'BottomTab') => {
  await routes[name]!.load()
  show(<StackView routes={routes} initialRouteName={name} />)
  await wait(100)
}

test.each([
  ['10', 'Android Version of Phone is  10. '],
  ['unknown', 'Android Version of Phone is  unknown. '],
])('Android %s is told that it is too old, and can only close the app', async (release, text) => {
  phone.device.systemVersion = release
  await open('CompatibilityCheckScreen')
  expect(screen.getByTestId('CompatibilityCheckScreen').textContent).toContain(text)
  fireEvent.click(screen.getByText('Close'))
  expect(phone.lifecycle.exits).toBe(1)
})

test('Android 11 goes on to the start', async () => {
  phone.device.systemVersion = '11'
  await open('CompatibilityCheckScreen')
  expect(screen.getByText('Splash')).toBeTruthy()
})

test('the tabs keep their screens, and a running test hides all but the first', async () => {
  await open('BottomTab')
  const tabs = () => screen.getAllByRole('button', { name: /^(Home|Project|Settings)$/ })
  const names = () => tabs().map(tab => tab.getAttribute('aria-label'))
  expect(names()).toEqual(['Home', 'Project', 'Settings'])
  fireEvent.click(tabs()[2]!)
  await wait(100)
  expect(tabs().map(tab => tab.getAttribute('aria-current'))).toEqual([null, null, 'page'])
  act(() => void store.dispatch({ type: 'START_AUTOTEST', payload: true }))
  expect(names()).toEqual(['Home'])
})
