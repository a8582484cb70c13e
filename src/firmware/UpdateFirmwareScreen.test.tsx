// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ScriptedUpdate, updateTargets } from '../ble/scriptedUpdate'
import { CopperDeviceType, TestTypeSetup } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { takeCharge } from '../tester/batteryWatch'
import { watchTester } from '../tester/testerContext'
import { CommonActions, getActiveRouteName, navigationRef, StackActions } from '../ui/navigation'
import { type RouteTable, StackView } from '../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { judgeBattery } from './batteryGate'
import UpdateFirmwareScreen from './UpdateFirmwareScreen'

setUpPhone()
const id = 'AA:01'
/**
 * Does nothing until `beforeEach` has set it, so `afterEach` can call it even if the setup failed
 * early.
 */
let stopWatching = () => {}

/**
 * Stands in for the screens of which the tests need just the route name.
 */
const page = { load: async () => ({ default: () => null }) }
const routes: RouteTable = {
  NewHomeScreen: page,
  SettingScreen: page,
  BleScan: page,
  TestScreen: page,
  UpdateFirmwareScreen: { load: async () => ({ default: UpdateFirmwareScreen }) },
}

/** Whether the browser closes the page without a question. */
const closesPage = () => dispatchEvent(new Event('beforeunload', { cancelable: true }))
/**
 * From the bottom of the stack to the top.
 */
const routeNames = () => navigationRef.getRootState()!.routes.map(({ name }) => name)
/**
 * Replaces the whole stack, so a screen opened this way has none beneath it to go back to.
 */
const reset = (name: string, params?: object) =>
  navigationRef.dispatch(CommonActions.reset({ index: 0, routes: [{ name, params }] }))

async function open(params?: object): Promise<void> {
  // The stack has to be mounted before `reset` can reach it through `navigationRef`.
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(0)
  reset('UpdateFirmwareScreen', params)
  // What a screen begins when it opens goes on in the next step.
  for (const step of [0, 0, 500]) await wait(step)
}

beforeEach(async () => {
  setCurrentSettingsInfo({})
  // Large enough that the update is still under way after a second, on which the test of leaving
  // relies.
  phone.assets.readBytes = async () => new Uint8Array(50_000).fill(7)
  phone.ble.respond('read 180F/2A1A', [0])
  phone.ble.respond('read 180F/9906', [3, 0])
  const kind = { CopperTesterON: true, CopperDeviceType: CopperDeviceType.COPPER_LITE }
  // This version is older than the 2.1.42 that the app offers, so an update is due unless a test
  // changes it.
  const tester = { IsConnected: true, Name: 'Cu', SerialNumber: 'C1', STMVersion: '1.0.00' }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), kind, tester))
  stopWatching = watchTester()
  // Started here and awaited after the wait, so that what the connection does over time can happen
  // in between.
  const linked = DeviceManagerProxy().deviceConnect(id)
  await wait(100)
  await linked
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id } })
})
afterEach(async () => {
  // Lets what a test left pending run out while the tester is still watched, so that it does not
  // reach the next test.
  await wait(30_000)
  stopWatching()
})

// The limit for fiber lies between 20 and 21 %, that for copper between 25 and 50 %. At 15 % on
// the charger the answer is 'plugIn' in place of 'charge'. While the charging state is unknown
// there is no warning, not even at 5 %.
test.each([
  ['a fiber tester at 20 %', 20, false, false, 'charge'],
  ['a fiber tester at 21 %', 21, false, false, undefined],
  ['a charging fiber tester', 15, true, false, 'plugIn'],
  ['a copper tester with one bar', 25, false, true, 'charge'],
  ['a copper tester with two bars', 50, false, true, undefined],
  ['a tester that has not told its charging state', 5, undefined, false, undefined],
] as const)('the battery of %s', (_, charge, isCharging, isCopper, warning) => {
  expect(judgeBattery(charge, isCharging, isCopper)).toBe(warning)
})

test('an empty battery keeps the update back until the tester is charged', async () => {
  await open()
  // Looked up anew at each call, so the state read is that of the button now on the screen.
  const button = () => screen.getByTestId<HTMLButtonElement>('UpdateNow')
  expect(button().disabled).toBe(false)
  // For a copper tester 25 % is one bar, which is too little.
  takeCharge(25)
  await wait(0)
  expect([button().disabled, textOf('Remark')]).toEqual([
    true,
    'Connect the device to power or charge it until at least 2 battery bars are shown before updating.',
  ])
  // Testers have more codes for charging than one.
  raiseTesterEvent('BATTERY_POWER_STATUS', 9)
  await wait(0)
  // On the charger the remark stays, with another text, but it no longer holds the update back.
  expect([button().disabled, textOf('Remark')]).toEqual([
    false,
    'Please make sure device in charging mode',
  ])
})

test.each<[string, () => void]>([
  ['Back', () => press('BackBtnClick')],
  ['Home', () => press('ProjectHomeBtn')],
  ["the phone's button", () => void phone.lifecycle.pressBack()],
  ['another way', () => reset('SettingScreen')],
])('a tester of no use without its update is let go by who leaves: %s', async (_, leave) => {
  // `liteFirmwareGate` makes the update mandatory, so leaving has to be confirmed and costs the
  // connection.
  await open({ liteFirmwareGate: true })
  leave()
  await wait(0)
  // The attempt is held up, even when it is a reset from outside the screen, until the question is
  // answered.
  expect(getActiveRouteName()).toBe('UpdateFirmwareScreen')
  expect(textOf('PopupModal')).toContain('firmware update is mandatory')
  press('errOkBtn')
  await wait(1000)
  // The way leads to the search for testers, whichever exit was taken, with the home screen
  // beneath it.
  expect(routeNames()).toEqual(['NewHomeScreen', 'BleScan'])
  expect(CurrentDeviceInfo.IsConnected).toBe(false)
  // Exactly one: the change of screens that follows the answer must not let the tester go again.
  expect(phone.ble.calls.filter(({ operation }) => operation === 'disconnect')).toHaveLength(1)
})

test('nobody leaves during an update; a lost tester opens the way, and another one can be found', async () => {
  // Plays the tester's side of the update, so that it gets ahead without a device.
  const update = new ScriptedUpdate()
  phone.ble.respond(`write ${updateTargets.copperCommand}`, bytes => {
    // An answer is a list of targets with bytes, of which the first is used. The defaults cover a
    // write that gets no answer.
    const [[target = '', answer = []] = []] = update.answer(updateTargets.copperCommand, bytes)
    const [service = '', characteristic = ''] = target.split('/')
    // The answer comes as a notification after the write has returned. The 5 ms for each make the
    // update last long enough to be looked at halfway.
    setTimeout(() => phone.ble.notify(service, characteristic, answer), 5)
    return undefined
  })
  await open({ liteFirmwareGate: true })
  press('UpdateNow')
  await wait(1000)
  // The pattern fits 1 to 99, so the update has begun and is not over.
  expect(textOf('UpdatePercent')).toMatch(/^[1-9]\d?% Completed$/)
  expect(screen.queryByTestId('BackBtnClick')).toBeNull()
  // `true` says that the app took the button press, so the phone does not act on it.
  expect(phone.lifecycle.pressBack()).toBe(true)
  // `false` means that a listener cancelled the event, upon which a browser asks before it closes
  // the page.
  expect(closesPage()).toBe(false)
  reset('SettingScreen')
  // Neither the reset above nor the tester's word of an autotest may replace the screen now.
  raiseTesterEvent('SET_REFERENCE_OR_AUTO_TEST_START_STATUS', [TestTypeSetup.AUTOTEST, 1])
  await wait(100)
  expect(routeNames()).toEqual(['UpdateFirmwareScreen'])

  // The link breaks halfway, which ends the update as a failure.
  phone.ble.drop(id)
  await wait(0)
  expect(textOf('PopupModal')).toContain('Unsuccessful Firmware Upgrade')
  // With the update over, the page can be closed without a question again.
  expect(closesPage()).toBe(true)
  press('errOkBtn')
  await wait(0)
  press('ConnectTester')
  await wait(0)
  // No question about the mandatory update comes up here, since the tester is gone already.
  expect(getActiveRouteName()).toBe('BleScan')
})

test('a tester with the newest firmware is up to date, unless it is to receive it by force', async () => {
  // The same version as the one the app offers.
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, STMVersion: '2.1.42' })
  await open()
  expect(textOf('UpToDate')).toBe('Software is up to date')
  expect(screen.queryByTestId('UpdateNow')).toBeNull()
  press('BackBtnClick')
  // Nothing lay beneath the screen, so Back opens the settings in its place.
  expect(routeNames()).toEqual(['SettingScreen'])
  navigationRef.dispatch(CommonActions.navigate('TestScreen'))
  // Puts a second settings screen above the test screen, and the firmware screen on top of it.
  for (const name of ['SettingScreen', 'UpdateFirmwareScreen']) {
    // Gives the screen before time to load, so that the next push finds it in place.
    await wait(0)
    navigationRef.dispatch(StackActions.push(name))
  }
  await wait(0)
  await wait(0)
  press('BackBtnClick')
  // Back takes away the top screen alone. Going to the settings by name could have ended at the
  // first of the two and lost the test screen.
  expect(routeNames()).toEqual(['SettingScreen', 'TestScreen', 'SettingScreen'])
  // With force the equal version no longer counts as up to date, and 2.1.42 is offered over
  // 2.1.42.
  reset('UpdateFirmwareScreen', { forceFWUpdate: true })
  await wait(100)
  expect(textOf('LatestFirmware')).toBe('2.1.42')
  expect(screen.getByTestId('UpdateNow')).toBeTruthy()
})
