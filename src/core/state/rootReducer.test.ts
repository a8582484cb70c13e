/*
 * Checks the root reducer as a pure function, without a store or a platform. Most tests build a
 * state by running actions through the after helper, apply a further action and look at the slice
 * concerned. They pin down what callers rely on: untouched slices keep their identity, and
 * counters and toggles move even when the payload brings nothing new.
 */
import { expect, test } from 'vitest'
import {
  initialWiremapDisplaySettings,
  resetWiremapDisplaySettings,
  setWiremapDisplaySettings,
} from './mpoWiremapDisplay'
import { type AppAction, type RootState, rootReducer } from './rootReducer'
import { clearNextLabelPreview, setNextLabelPreview } from './testing'

/**
 * Folds the actions from an undefined state, so the first one also creates the initial slices.
 * Without actions the fold yields undefined, and a reset supplies the initial state instead.
 */
const after = (...actions: AppAction[]): RootState =>
  actions.reduce<RootState | undefined>(rootReducer, undefined) ??
  rootReducer(undefined, { type: 'RESET_APP_STATE' })

test('an action leaves every slice that it does not concern the same record', () => {
  const before = after()
  const next = rootReducer(before, { type: 'SET_FIRST_TIME', payload: false })
  const changed = Object.entries(next).filter(
    ([key, slice]) => slice !== before[key as keyof RootState],
  )
  // Two slices handle SET_FIRST_TIME. The comparison is by identity, so a slice that was merely
  // copied would show up here too.
  expect(changed.map(([key]) => key).sort()).toEqual(['firstTimeInfo', 'profileInfo'])
  // Such as redux sends itself.
  expect(rootReducer(before, { type: '@@unknown' } as unknown as AppAction)).toBe(before)
})

test('a lost link is counted until it has been handled', () => {
  // The first event brings the number 4, the second has no payload and counts on from there to 5.
  const lost = after(
    { type: 'SET_DEVICE_DISCONNECT_EVENT', payload: { disconnectEventId: 4 } },
    { type: 'SET_DEVICE_DISCONNECT_EVENT', payload: undefined },
  )
  expect(lost.bleConnectInfo).toMatchObject({
    isDeviceDisconnect: true,
    disconnectEventId: 5,
    disconnectedDeviceName: '',
  })
  // Only false clears the count; setting the flag to true leaves it at 5.
  const handled = rootReducer(lost, { type: 'SET_DEVICE_DISCONNECT', payload: false })
  expect(handled.bleConnectInfo).toMatchObject({ isDeviceDisconnect: false, disconnectEventId: 0 })
  const flagged = rootReducer(lost, { type: 'SET_DEVICE_DISCONNECT', payload: true })
  expect(flagged.bleConnectInfo.disconnectEventId).toBe(5)
})

test('the list of testers is updated by address', () => {
  const tester = { DeviceName: 'A', LastConnectON: 1, ForceDisconnect: false }
  const known = after(
    { type: 'SET_ADD_CONNECTED_DEVICE_INFO', payload: { MacAddress: '1', ...tester } },
    { type: 'SET_ADD_CONNECTED_DEVICE_INFO', payload: { MacAddress: '2', ...tester } },
  )
  const update = (MacAddress: string) =>
    rootReducer(known, {
      type: 'SET_UPDATE_CONNECTED_DEVICE_INFO',
      payload: { MacAddress, DeviceName: 'B', LastConnectON: 2, ForceDisconnect: true },
    }).devicesInfo.connectedDeviceInfo
  // An address that is not in the list changes nothing and adds no entry.
  expect(update('3')).toEqual(known.devicesInfo.connectedDeviceInfo)
  expect(update('2').map(({ DeviceName }) => DeviceName)).toEqual(['A', 'B'])
})

test('each wiremap report is noticed, also one that brings the same status', () => {
  const report: AppAction = { type: 'UPDATE_MPO_WIREMAP_STATUS', payload: { wiremapStatus: [] } }
  // The toggle flips with every report, so one report gives true and two give false although the
  // status is the same empty list.
  const toggles = [after(report), after(report, report)].map(
    state => state.fiberDeviceWireMap.wiremapNotificationToggle,
  )
  expect(toggles).toEqual([true, false])
})

test('a toast without a duration stays for 5 seconds', () => {
  // A duration of 0 is treated like a missing one.
  const shown = after({ type: 'SHOW_TOAST', payload: { msg: 'No', type: 'error', duration: 0 } })
  expect(shown.toastInfo).toEqual({
    visible: true,
    msg: 'No',
    toastType: 'error',
    duration: 5,
    icon: null,
  })
  expect(rootReducer(shown, { type: 'HIDE_TOAST' }).toastInfo).toMatchObject({
    visible: false,
    msg: 'No',
  })
})

test('label preview and wiremap display are set and cleared', () => {
  const settings = { ...initialWiremapDisplaySettings, showLoss: false }
  const set = after(setNextLabelPreview('A-0002'), setWiremapDisplaySettings(settings))
  expect(set.onGoingTestData.nextLabelPreview).toBe('A-0002')
  expect(set.wiremapDisplaySettings).toEqual(settings)
  // The reduce starts from the state that was set, so the actions really have something to clear.
  const cleared = [clearNextLabelPreview(), resetWiremapDisplaySettings()].reduce(rootReducer, set)
  expect(cleared.onGoingTestData.nextLabelPreview).toBeNull()
  expect(cleared.wiremapDisplaySettings).toEqual(initialWiremapDisplaySettings)
})
