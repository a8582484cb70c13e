/*
 * Feeds the tester context with lost links and tester events, and checks what it leaves in the
 * store and in the current records. Before each test the watch starts and a tester is connected; a
 * test that needs another kind calls `connect` again, which replaces the device record. Losses
 * arrive over the app's event bus, reports through raiseTesterEvent. Store and records are shared
 * by the tests and outlive each of them, so some tests set a starting state, compare with an
 * earlier value or put back what they changed.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { BleCentralEvent } from '../ble/transport'
import {
  AutomatedAutoTestInfo,
  CurrentDeviceInfo,
  CurrentWireMapInfo,
  getCopperWiremap,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setWiremapInfo,
} from '../core/current'
import { appEvents } from '../core/eventBus'
import { DeviceInfoModel, type MPOWiremap } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { receiveMpoReading, setMpoCalculation } from '../drivers/mpoWiremap'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { hasMPOFiberMismatch } from '../measurement/mpoFibers'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { SoundManager } from '../ui/soundManager'
import { lowBattery } from './batteryWatch'
import { forgetTester } from './forgetTester'
import { getTesterContext, watchTester } from './testerContext'

const TESTER = 'AA:BB'
const link = { id: TESTER, name: 'Noxel', rssi: -50, advertising: { serviceUUIDs: ['5500'] } }

let end: () => void

beforeEach(() => {
  vi.useFakeTimers()
  end = watchTester()
  connect()
})
afterEach(() => {
  end()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * Starts from a fresh model each time, so nothing of an earlier tester's record remains; the
 * fields in `device` win over the defaults given here.
 */
function connect(device: Partial<DeviceInfoModel> = {}): void {
  const printer = { IsConnected: true, IpAdress: '10.0.0.2' }
  setCurrentDeviceInfo(
    Object.assign(
      new DeviceInfoModel(),
      { IsConnected: true, Name: 'Noxel 1', PrinterInfo: printer },
      device,
    ),
  )
  store.dispatch({ type: 'SET_BLECONNECT', payload: link })
}
/**
 * Emits the disconnect event straight on the bus, so no radio is needed to lose a tester.
 */
const loseLink = (peripheral: string) => appEvents.emit(BleCentralEvent.DISCONNECT, { peripheral })

describe('a lost tester', () => {
  test('ends a continuous test, is reported, and leaves only the printer known', () => {
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true, StartTime: 5 })
    // Started first, so that the zeros expected at the end show a reset and not a count that had
    // never begun.
    getTesterContext().startContinuousTotalTestCount()
    // The id is in lower case on purpose: it must still be taken for the connected AA:BB.
    loseLink('aa:bb')
    expect(store.getState().bleConnectInfo).toMatchObject({
      isDeviceDisconnect: true,
      disconnectedDeviceName: 'Noxel 1',
    })
    expect(CurrentDeviceInfo).toMatchObject({
      IsConnected: false,
      PrinterInfo: { IpAdress: '10.0.0.2' },
    })
    expect(AutomatedAutoTestInfo).toMatchObject({
      AutomatedAutoTestIsInProgress: false,
      StartTime: 0,
    })
    expect(getTesterContext().continuousTest).toEqual({ completed: 0, started: 0 })
  })

  test('is not another one', () => {
    loseLink('CC:DD')
    expect(CurrentDeviceInfo.IsConnected).toBe(true)
  })

  test('takes the notice of its low battery along', () => {
    raiseTesterEvent('BATTERY_REMAINING_STATUS_CHANGED', 10)
    expect(lowBattery.read().isShown).toBe(true)
    loseLink(TESTER)
    expect(lowBattery.read().isShown).toBe(false)
  })

  test.each([
    ['has new firmware', true],
    ['did not get it', false],
  ])('is told of once when its radio %s', (_, isInstalled) => {
    const countLosses = () => store.getState().bleConnectInfo.disconnectEventId
    // The store keeps its count from earlier tests, so the difference is checked and not the
    // number itself.
    const before = countLosses()
    const context = getTesterContext()
    context.setFirmwareDfuExpectedDisconnect(true)
    loseLink(TESTER)
    // While the disconnect is expected, the loss changes nothing yet: the tester still counts as
    // connected during the change of its radio.
    expect(CurrentDeviceInfo.IsConnected).toBe(true)
    if (isInstalled) context.markFirmwareDfuDisconnected()
    // With the expectation withdrawn the tester is gone in both cases. The count has risen by
    // exactly one, whether or not markFirmwareDfuDisconnected was called before: a held-back loss
    // is neither dropped nor told twice.
    context.setFirmwareDfuExpectedDisconnect(false)
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
    expect(Number(countLosses()) - Number(before)).toBe(1)
  })
})

describe('the wiremap', () => {
  const report = (wiremapStatus: number) =>
    raiseTesterEvent('WIREMAP_STATUS_GLOBAL', { wiremapStatus, connectionType: 1, deviceRole: 1 })

  test('is heard when a cable comes or goes, and only then', () => {
    connect({ CopperTesterON: false })
    // Gives the first report something to repeat: its 0 meets a known 0 and is no change.
    setWiremapInfo({ wiremapStatus: 0, connectionType: 0 })
    const heard: string[] = []
    vi.spyOn(SoundManager.prototype, 'cabelConnectedSound').mockImplementation(
      () => void heard.push('in'),
    )
    vi.spyOn(SoundManager.prototype, 'cabelDisonnectedSound').mockImplementation(
      () => void heard.push('out'),
    )
    // Seven reports make four sounds. The first 0 and the second 3 repeat what was known and stay
    // silent, and so does one of the five real changes.
    for (const status of [0, 1, 3, 3, 1, 4, 3]) report(status)
    expect(heard).toEqual(['in', 'in', 'out', 'in'])
  })

  test('redraws nothing when it repeats itself', () => {
    connect({ CopperTesterON: false })
    report(3)
    // Compared by identity: even an equal but newly made state would make the screens that read it
    // draw again. The first report may change the state, the second may not.
    const before = store.getState()
    report(3)
    expect(store.getState()).toBe(before)
  })

  test.each([
    ['was lost', () => loseLink(TESTER)],
    ['was left with demo mode', forgetTester],
  ])('of a copper tester is never that of one that %s', async (_, leave) => {
    useMemoryPlatform()
    const cable = { ...getCopperWiremap(), isPatched: true }
    // Runs twice with the same id, so a leftover wiremap could not be told from a new one by its
    // tester. Advancing by 0 ms lets the pending promises of the start settle before anything is
    // checked.
    const watch = async () => {
      connect({ CopperTesterON: true })
      await DeviceManagerProxy().deviceConnect(TESTER)
      getTesterContext().startNotificationWireMapStatus()
      await vi.advanceTimersByTimeAsync(0)
    }
    await watch()
    raiseTesterEvent('WIREMAP_STATUS_GLOBAL', cable)
    expect(CurrentWireMapInfo).toEqual(cable)
    expect(getTesterContext().checkWiremapNotificationStatus).toBe(true)
    leave()
    await watch()
    expect(CurrentWireMapInfo).not.toHaveProperty('mainData')
  })

  test('of a copper tester that will not report is asked for', async () => {
    // The refusal must reach the context as a false status, which tells that no reports will come
    // by themselves.
    useMemoryPlatform().ble.respond('startNotification 8800/8822', new Error('refused'))
    connect({ CopperTesterON: true })
    getTesterContext().startNotificationWireMapStatus()
    await vi.advanceTimersByTimeAsync(0)
    expect(getTesterContext().checkWiremapNotificationStatus).toBe(false)
  })

  test('of an MPO tester is valid again once a fiber that went dark is back', async () => {
    connect({ MPOTesterON: true, CopperTesterON: false })
    setWiremapInfo([])
    setMpoCalculation({ performCalculations: async rawData => ({ rawData }), hasMPOFiberMismatch })
    // Sends one reading of fiber 1, with the far end seeing fiber 1 or, as 0, none. The
    // calculation is asynchronous, so the flag is read after the pending promises have run.
    const isValid = async (remote: number) => {
      receiveMpoReading({ main: { fiber_count: 1 }, remote: { fiber_count: remote } })
      await vi.advanceTimersByTimeAsync(0)
      return (store.getState().fiberDeviceWireMap.wiremapStatus as MPOWiremap).flag
    }
    // The flag after the first good reading is not checked, neither here nor after the dark one;
    // the second good reading must be valid. A far end of 0 against 1 makes the wiremap invalid at
    // once.
    await isValid(1)
    expect([await isValid(1), await isValid(0)]).toEqual([true, false])
    await isValid(1)
    expect(await isValid(1)).toBe(true)
  })

  test('of a remote MPO tester loses fibers that are no longer reported', async () => {
    connect({ MPOTesterON: true, CopperTesterON: false })
    store.dispatch({ type: 'UPDATE_MPO_DEVICE_ROLE', payload: 2 })
    const fiber = (number: number, testDate: number) => ({
      rawData: { main: { fiber_count: number, testDate }, remote: { fiber_count: number } },
    })
    // Fiber 2 was read 7000 ms before fiber 1 and loses its far end, 2 becoming 0. Both dates lie
    // far behind the clock, yet fiber 1 keeps its own, so age counts against the newest reading
    // and not against the present time.
    const wiremap: MPOWiremap = [fiber(1, 10_000), fiber(2, 3000)]
    raiseTesterEvent('WIREMAP_STATUS_GLOBAL', wiremap)
    // Copied into a plain array, as an MPO wiremap also carries a flag beside its fibers.
    expect([...(CurrentWireMapInfo as MPOWiremap)]).toMatchObject([
      { rawData: { remote: { fiber_count: 1 } } },
      { rawData: { remote: { fiber_count: 0 } } },
    ])
    // After 1630 ms without another report no fiber is left, not even the newest.
    await vi.advanceTimersByTimeAsync(2 * 315 + 1000)
    expect(CurrentWireMapInfo).toEqual([])
    // The role is kept in the shared store and would otherwise make the next tester a remote one.
    store.dispatch({ type: 'UPDATE_DEVICE_ROLE_TO_MAIN' })
  })
})
