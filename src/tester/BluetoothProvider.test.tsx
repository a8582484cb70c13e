// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { store } from '../core/store'
import { navigationRef } from '../ui/navigation'
import { type RouteTable, StackView } from '../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { BluetoothProvider } from './BluetoothProvider'
import { tellHalfCalibrated } from './testerContext'

setUpPhone()

const blank = { load: async () => ({ default: () => null }) }
const routes: RouteTable = { NewHomeScreen: blank, Home_AutoTest: blank }

test('every lost tester is announced where no screen does so itself', async () => {
  show(
    <BluetoothProvider>
      <StackView routes={routes} initialRouteName="NewHomeScreen" />
    </BluetoothProvider>,
  )
  await wait(0)
  const lose = (disconnectEventId: number) =>
    act(() => {
      store.dispatch({ type: 'SET_DEVICE_DISCONNECT_EVENT', payload: { disconnectEventId } })
    })
  lose(1)
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  act(() => navigationRef.reset({ index: 0, routes: [{ name: 'Home_AutoTest' as never }] }))
  lose(2)
  press('errOkBtn')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  expect(store.getState().bleConnectInfo.isDeviceDisconnect).toBe(false)
})

test('a half calibrated tester is announced once, and no other in its place', async () => {
  const connect = (MacAddress: string) =>
    act(() => setCurrentDeviceInfo({ ...CurrentDeviceInfo, IsConnected: true, MacAddress }))
  connect('AA:01')
  show(<BluetoothProvider>{null}</BluetoothProvider>)
  act(() => tellHalfCalibrated('AA:01'))
  expect(textOf('PopupModal')).toContain('Calibration not finished')
  connect('AA:02')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  connect('AA:01')
  press('errOkBtn')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
})
