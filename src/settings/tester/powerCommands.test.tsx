// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest'
import { DeviceRole } from '../../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { store } from '../../core/store'
import { ToastService } from '../../core/toastService'
import { createDemoTesters } from '../../demo/createDemoTesters'
import { DeviceManagerProxy, setSimulatedTesters } from '../../drivers/deviceManager'
import type { ScriptedAnswer } from '../../platform/standIns/bleScripted'
import { rememberedLink } from '../../tester/rememberedLink'
import { watchTester } from '../../tester/testerContext'
import { getActiveRouteName } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, setUpPhone, show, wait } from '../../ui/testFrame'
import { changePowerState, runningCommand, switchMPORole } from './powerCommands'

setUpPhone()
const id = 'AA:01'
const POWER = '8800/8810'
const ROLE = '180A/7710'
const STREAM = '8800/8821'
const printer = { IsConnected: true, IpAdress: '10.0.0.2' }
const refused = new Error('refused')
let toasts: string[]
let stopWatching = () => {}

beforeEach(async () => {
  toasts = []
  ToastService.setToastRef(text => toasts.push(text))
  setCurrentSettingsInfo({})
  const kind = { IsConnected: true, Name: 'MPO-1', MPOTesterON: true, PrinterInfo: printer }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), kind))
  stopWatching = watchTester()
  const load = async () => ({ default: () => null })
  const routes = { NewHomeScreen: { load }, SettingScreen: { load } }
  show(<StackView routes={routes} initialRouteName="SettingScreen" />)
  const linked = DeviceManagerProxy().deviceConnect(id)
  await wait(1000)
  await linked
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id } })
  phone.ble.calls.length = 0
})
afterEach(async () => {
  await wait(30_000)
  stopWatching()
})

/** What became of the tester, and what the user sees. */
const outcome = () => ({
  isConnected: CurrentDeviceInfo.IsConnected,
  link: rememberedLink()?.id,
  screen: getActiveRouteName(),
  toasts,
  isLossTold: store.getState().bleConnectInfo.isDeviceDisconnect,
})
const gone = {
  isConnected: false,
  link: undefined,
  screen: 'NewHomeScreen',
  toasts: [],
  isLossTold: false,
}
const stays = { ...gone, isConnected: true, link: id, screen: 'SettingScreen' }
const failed = ['Failed to Device Restart']

const disconnects = () =>
  phone.ble.calls
    .filter(({ operation }) => operation === 'disconnect')
    .map(({ peripheral }) => peripheral)

const leaveUnanswered = (): ScriptedAnswer => {
  phone.ble.drop(id)
  return refused
}

test.each<[string, 'restart' | 'powerOff', ScriptedAnswer | (() => ScriptedAnswer), object]>([
  ['a restart', 'restart', undefined, gone],
  ['a refused restart', 'restart', refused, { ...stays, toasts: failed }],
  ['a restart that is never answered', 'restart', 'silence', { ...stays, toasts: failed }],
  [
    'a tester lost in place of its restart',
    'restart',
    leaveUnanswered,
    { ...stays, isConnected: false, toasts: failed, isLossTold: true },
  ],
  ['a shutdown', 'powerOff', undefined, gone],
  ['a shutdown without an answer', 'powerOff', leaveUnanswered, gone],
  ['a refused shutdown', 'powerOff', refused, gone],
])('%s', async (_, command, answer, expected) => {
  phone.ble.respond(`write ${POWER}`, answer)
  const done = changePowerState(command)
  await wait(5000)
  await done
  expect(phone.ble.written(POWER)).toEqual([[command === 'restart' ? 1 : 2]])
  expect(outcome()).toEqual(expected)
  expect(CurrentDeviceInfo.PrinterInfo).toEqual(printer)
  await wait(5000)
  // One that stays on although it is forgotten would be hidden from every search.
  const isLeftLinked = expected === gone && answer !== leaveUnanswered
  expect(disconnects()).toEqual(isLeftLinked ? [id] : [])
})

test.each([
  ['is disconnected by the app', id, gone],
  [
    'stays when it cannot be',
    '',
    { ...stays, link: undefined, toasts: ['Failed to Device Disconnect'] },
  ],
])('a simulated tester that is switched off %s', async (_, link, expected) => {
  setSimulatedTesters(createDemoTesters())
  setCurrentSettingsInfo({ demoMode: true })
  store.dispatch({ type: 'SET_BLECONNECT', payload: link && { id: link } })
  await changePowerState('powerOff')
  expect(outcome()).toEqual(expected)
  expect(phone.ble.calls).toEqual([])
})

test('a tester that stays on takes nothing from the next one', async () => {
  await changePowerState('powerOff')
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id: 'AA:02' } })
  await wait(5000)
  expect(disconnects()).toEqual([])
})

test('a tester that has gone is told nothing', async () => {
  phone.ble.drop(id)
  await changePowerState('powerOff')
  expect(phone.ble.written(POWER)).toEqual([])
  expect(getActiveRouteName()).toBe('SettingScreen')
})

test.each<[string, string | null, object, string[]]>([
  [
    'takes it with a restart',
    null,
    { ...gone, toasts: ['Role changed successfully.'] },
    [STREAM, ROLE, POWER],
  ],
  ['keeps its own when the stream cannot be ended', STREAM, { ...stays, toasts: failed }, [STREAM]],
  ['keeps its own when it refuses another', ROLE, { ...stays, toasts: failed }, [STREAM, ROLE]],
  [
    'is forgotten when only the restart fails',
    POWER,
    { ...gone, toasts: failed },
    [STREAM, ROLE, POWER],
  ],
])('an MPO tester with a new role %s', async (_, failing, expected, written) => {
  if (failing) phone.ble.respond(`write ${failing}`, refused)
  const done = switchMPORole(DeviceRole.Remote)
  void switchMPORole(DeviceRole.Main)
  expect(runningCommand.read()).toBe('switchRole')
  await wait(5000)
  await done
  const writes = phone.ble.calls.filter(({ operation }) => operation === 'write')
  expect(writes.slice(0, written.length).map(({ target }) => target)).toEqual(written)
  expect(phone.ble.written(ROLE)).toEqual(written.includes(ROLE) ? [[2]] : [])
  expect(phone.ble.written(POWER)).toEqual(written.includes(POWER) ? [[1]] : [])
  expect([outcome(), runningCommand.read()]).toEqual([expected, null])
  // One that stays is a main tester still, and goes on reading its fibers.
  expect(phone.ble.written(STREAM).at(-1)?.[0]).toBe(outcome().isConnected ? 1 : 0)
})
