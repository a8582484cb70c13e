/*
 * Checks the fiber, copper and MPO tester managers against a scripted Bluetooth central: a test
 * sets what the radio answers, calls a manager or sends a notification, then compares the decoded
 * value, the raised event or the recorded call. Targets are written as service/characteristic.
 * Several tests rest on state that outlives one manager: the battery gate, the current device info
 * and the current profile, so setup puts these in place before any bytes arrive. A manager has to
 * be connected first, because that gives it the peripheral it talks to and routes notifications to
 * it.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel } from '../core/records'
import type { ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { getAdvertisedBatteryPercentage } from './copperBattery'
import { CopperTesterManager } from './copperTester'
import { FiberTesterManager } from './fiberTester'
import { MPOTestDeviceManager } from './mpoTester'
import { onTesterEvent } from './testerEvents'

const id = 'AA:10:0B:FC:7A:9E'
const ascii = (text: string) => [...text].map(character => character.charCodeAt(0))
let central: ScriptedCentral

beforeEach(() => {
  central = useMemoryPlatform().ble
  setCurrentDeviceInfo(new DeviceInfoModel())
})

/**
 * Connects and then empties the call record, so that a test counts just the calls of its own
 * operation.
 */
async function connected<T extends FiberTesterManager>(tester: T): Promise<T> {
  await tester.deviceConnect(id)
  central.calls.length = 0
  return tester
}

describe('one read answers', () => {
  const fiber = new FiberTesterManager()
  const copper = new CopperTesterManager()
  const mpo = new MPOTestDeviceManager()
  // Columns are the title, the place read, the bytes it gives, the operation and the decoded
  // value. The operation is a function so that it runs after the answer is scripted. Numbers come
  // low byte first: d8 04 is 4 * 256 + 216 = 1240, and 34 12 is 0x1234 = 4660. The same battery
  // byte differs by tester: 80 stays 80 percent on a fiber tester, while 3 on a copper tester is a
  // step that means 75.
  test.each([
    ['getTIA_Gain_Rf', '180A/7703', [0xd8, 4, 0, 0], () => fiber.getTIA_Gain_Rf(), 1240],
    ['getREF_Voltage', '180A/7704', [0, 0, 0x80, 0x3f], () => fiber.getREF_Voltage(), 1],
    ['getDARK_VOLT', '180A/7706', [0x34, 0x12], () => fiber.getDARK_VOLT(), 4660],
    ['an empty value', '180A/7706', [], () => fiber.getDARK_VOLT(), undefined],
    ['getDeviceType', '8800/8820', [...Array(31).fill(0), 3], () => fiber.getDeviceType(), 3],
    ['a short type', '8800/8820', Array(31).fill(1), () => fiber.getDeviceType(), undefined],
    ['getDeviceSTMVer', '180A/2A27', ascii('4146'), () => fiber.getDeviceSTMVer(), '4.1.46'],
    [
      'a name with its padding',
      '180A/7711',
      ascii('NX\0\0'),
      () => fiber.getDeviceName(),
      'NX\0\0',
    ],
    ['getPowerMeter', '6600/6605', [9, 1], () => fiber.getPowerMeter(), { powerMeter_Status: 1 }],
    ['getVFL', '180A/770B', [1], () => fiber.getVFL(), 1],
    ['getBatteryPercentage', '180F/9906', [80, 0], () => fiber.getBatteryPercentage(), 80],
    ['a copper battery', '180F/9906', [3, 0], () => copper.getBatteryPercentage(), 75],
    ['a copper name', '180A/7711', ascii('CU\0X'), () => copper.getDeviceName(), 'CU'],
    ['a copper id', '180A/7732', [0x0a, 0xff], () => copper.getUniqueDeviceMAC(), '0AFF'],
    ['a copper calibration', '8800/8820', [1, 171], () => copper.getCalibration(), '01AB'],
    [
      'an MPO power meter',
      '6600/6605',
      [9, 1],
      () => mpo.getPowerMeter(),
      { powerMeter_Channel: 9, powerMeter_Status: 1 },
    ],
  ])('%s', async (_, target, bytes, operation, value) => {
    // A case may use any of the three managers, so all get connected; the last connection leaves
    // the record empty.
    for (const tester of [fiber, copper, mpo]) await connected(tester)
    central.respond(`read ${target}`, bytes)
    vi.useFakeTimers()
    // Not awaited yet: under fake timers a wait inside the operation would end only once the clock
    // is moved, which the next line does by 20 ms.
    const answer = operation()
    await vi.advanceTimersByTimeAsync(20)
    expect(await answer).toEqual(value)
    // Matching an array also compares its length, so a second read would fail the case.
    expect(central.calls).toMatchObject([{ operation: 'read', target }])
    vi.useRealTimers()
  })

  test('a broken number is refused, not awaited for ever', async () => {
    await connected(fiber)
    // Six bytes where the four of a float belong. The decoder's error has to reach the caller as a
    // rejection.
    central.respond('read 180A/7704', [0, 0, 0x80, 0x3f, 0, 0])
    await expect(fiber.getREF_Voltage()).rejects.toThrow('6 bytes')
  })

  test('the calibration of a channel comes from its own place', async () => {
    await connected(fiber)
    // Without a target this answers reads of every characteristic, as the three channels below
    // read different ones.
    central.respond('read', Array(28).fill(0))
    await fiber.getMPOPowerMeterCalibration(1)
    await fiber.getMPOPowerMeterCalibration(11)
    await fiber.getMPOPowerMeterCalibration(32)
    // The place is 0x7760 plus the channel less one: channel 11 gives 0x776A and channel 32 gives
    // 0x777F.
    expect(central.calls.map(call => call.target)).toEqual(['180A/7760', '180A/776A', '180A/777F'])
    // Just below and just above the range 1 to 32, a fraction, and a value that is no number.
    for (const channel of [0, 33, 1.5, Number.NaN]) {
      await expect(fiber.getMPOPowerMeterCalibration(channel)).rejects.toThrow(
        `Invalid MPO calibration channel: ${channel}`,
      )
    }
    // Still the three valid reads, so a bad channel is refused before the radio is used.
    expect(central.calls).toHaveLength(3)
  })
})

// Columns are the title, the write, its target and the exact bytes. Numbers go out low byte first:
// 2979 is 11 * 256 + 163, hence 163, 11. The MPO role is translated on the way, 0 being sent as 2.
test.each<[string, (tester: MPOTestDeviceManager) => Promise<unknown>, string, number[]]>([
  ['writeAutoTestDual', tester => tester.writeAutoTestDual(), '6600/6601', [2, 2]],
  ['writeTRCLoopBack', tester => tester.writeTRCLoopBack(), '6600/6601', [3, 1]],
  ['writeTestState', tester => tester.writeTestState([9]), '6600/6609', [9]],
  ['writeStopLightSource', tester => tester.writeStopLightSource(), '6600/6604', [0, 0]],
  ['writeStopPowerMeter', tester => tester.writeStopPowerMeter(), '6600/6605', [0, 0]],
  ['writeBatteryCommand', tester => tester.writeBatteryCommand(), '180F/9901', [49]],
  ['writePowerState', tester => tester.writePowerState(2), '8800/8810', [2]],
  ['setMPODeviceRole', tester => tester.setMPODeviceRole(0), '180A/7710', [2]],
  ['writeDARK_VOLT', tester => tester.writeDARK_VOLT(2979), '180A/7706', [163, 11]],
  ['the stop of an MPO stream', tester => tester.writeWireMapCommand(0), '8800/8821', [0]],
])('%s writes once', async (_, write, target, bytes) => {
  const tester = await connected(new MPOTestDeviceManager())
  await write(tester)
  expect(central.calls).toMatchObject([{ operation: 'write', target, value: bytes }])
})

test('MPO frames go out in one piece', async () => {
  const tester = await connected(new MPOTestDeviceManager())
  await tester.writeWireMapCommand(tester.generateWiremapStatusPacketData({ status: 1 }))
  await tester.writeVFL_MPO({ vflON: 1, onTime: 1, numChannels: 1, channels: [4] })
  // One write for each frame, with its full length. Both fit the packet size of 256 that the app
  // asks for; a split frame would show up here as more and shorter entries.
  expect(central.calls.map(call => call.value?.length)).toEqual([196, 67])
})

test('a copper tester answers for what it lacks without a word to the radio', async () => {
  const tester = await connected(new CopperTesterManager())
  expect(await tester.getPowerMeterCalibration_850()).toBeNull()
  expect(await tester.getError_Code()).toBeNull()
  expect(await tester.writeTestState(9)).toBeNull()
  // Mode 0 rather than null: `stopInstruments` takes 0 for off and sends no stop, whereas null
  // would make it write one.
  expect(await tester.getSimplexPowerMeter()).toEqual({ simplex_PowerMeter_Mode: 0 })
  expect(central.calls).toEqual([])
})

// In these cases the third byte holds the level and the first tells how to read it: after 4 it is
// a step, 3 meaning 75, after 0 or 5 it is the percentage itself. Without a third byte there is no
// level.
test.each([
  [[0, 174, 80], 80],
  [[4, 3, 3], 75],
  [[5, 3, 7], 7],
  [[4, 3], undefined],
])('advertised bytes %o mean a battery of %s', (bytes, percentage) => {
  expect(getAdvertisedBatteryPercentage(bytes)).toBe(percentage)
})

describe('the battery gate', () => {
  let tester: FiberTesterManager
  let heard: number[]

  beforeEach(async () => {
    tester = await connected(new FiberTesterManager())
    // The gate is shared by all managers, so an earlier test may have left it open.
    tester.resetBatteryStatus()
    heard = []
    const subscription = onTesterEvent('BATTERY_POWER_STATUS', state => heard.push(state))
    // Vitest runs a function returned from `beforeEach` as cleanup after the test; otherwise old
    // listeners would go on filling their lists.
    return () => subscription.remove()
  })

  test('is shut until someone asks for the battery', async () => {
    central.notify('180F', '2A1A', [1])
    expect(heard).toEqual([])
    central.respond('read 180F/2A1A', [2])
    await tester.startBatteryStatusNotification()
    central.notify('180F', '2A1A', [3])
    expect(heard).toEqual([2, 3])
    // The gate is shut before the radio is told to stop. So even when that call fails, the
    // notification after it goes unheard.
    central.respond('stopNotification', new Error('gone'))
    await expect(tester.stopBatteryStatusNotification()).rejects.toThrow('gone')
    central.notify('180F', '2A1A', [1])
    expect(heard).toEqual([2, 3])
  })

  test('lets the tester that connected last say what its battery level means', async () => {
    const levels: number[] = []
    const subscription = onTesterEvent('BATTERY_REMAINING_STATUS_CHANGED', level =>
      levels.push(level),
    )
    central.respond('read 180F/2A1A', [2])
    await tester.startBatteryStatusNotification()
    central.notify('180F', '9906', [3, 0])
    // The gate opened by the fiber tester stays open for the copper one. Connecting hands the
    // notifications to the new manager, so the same byte 3, first passed on as 3, now becomes 75.
    await connected(new CopperTesterManager())
    central.notify('180F', '9906', [3, 0])
    subscription.remove()
    expect(levels).toEqual([3, 75])
  })

  test('prefers the notification to an older reading', async () => {
    // The notification arrives while the read is still under way. It moves the revision on, so the
    // older answer 0 no longer matches the revision noted at the start and is dropped.
    central.respond('read 180F/2A1A', () => {
      central.notify('180F', '2A1A', [3])
      return [0]
    })
    await tester.startBatteryStatusNotification()
    expect(heard).toEqual([3])
  })

  test('stays open when the first reading fails', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    // The failure is logged and swallowed, not thrown, and the gate was opened before the read, so
    // later notifications still get through.
    central.respond('read 180F/2A1A', new Error('busy'))
    await tester.startBatteryStatusNotification()
    expect(warn).toHaveBeenCalledOnce()
    central.notify('180F', '2A1A', [1])
    expect(heard).toEqual([1])
  })
})

test('a refused MTU request is no failure', async () => {
  const tester = await connected(new FiberTesterManager())
  expect(await tester.requestMTU()).toBe(256)
  central.respond('requestMtu', new Error('refused'))
  expect(await tester.requestMTU()).toBeUndefined()
})

describe('the wiremap of a copper tester', () => {
  // By rows: two head bytes; the wires of the main end, of the remote end and of the shorts, one
  // per half byte; then four resistances and four lengths, two bytes each, low byte first.
  // Resistances are tenths: 21 is 2.1 and 00 01 is 256, so 25.6. Length c4 09 is 2500, which this
  // cable's constants turn into 50 metres. A value of ff ff means none and shows as a dash.
  const frame = [
    ...[0x01, 0x30],
    ...[0x01, 0x23, 0x45, 0x67],
    ...[0x01, 0x23, 0x45, 0x67],
    ...[0x88, 0x88, 0x88, 0x88],
    ...[2, 0, 21, 0, 0xff, 0xff, 0, 1],
    ...[0xc4, 9, 0x74, 9, 0xff, 0xff, 0xff, 0],
  ]
  // Has to run before the bytes arrive, since the decoder takes pairs and constants from the
  // current profile.
  const cable = (PairCombinations: string, NoOfPairs: string) =>
    setCurrentProfile({
      ...CurrentProfile,
      Cable: { ...CurrentProfile.Cable, PairCombinations, NoOfPairs },
    })
  // Seven bytes long, which is what tells a PoE result from a cable.
  const poe = [43, 0, 0, 0, 0xf4, 1, 0xc0]

  beforeEach(() =>
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { CopperTesterON: true })),
  )

  // Gives the same bytes to both ways in, as a notification and as the answer to a read. Listeners
  // are called during `notify`, so the subscription can go right after it. A refused read becomes
  // its error text, which lets a test look at both outcomes.
  async function both(bytes: number[]) {
    const tester = await connected(new CopperTesterManager())
    const reports: unknown[] = []
    const subscription = onTesterEvent('WIREMAP_STATUS', report => reports.push(report))
    central.notify('8800', '8822', bytes)
    subscription.remove()
    central.respond('read 8800/8822', bytes)
    return { notified: reports, read: await tester.getWireMapStatus().catch(String) }
  }

  test('has the values of all pairs', async () => {
    cable('12 36 45 78', '4')
    const { notified, read } = await both(frame)
    expect(notified).toEqual([
      {
        remoteId: 4,
        shieldStatus: true,
        isHighVoltage: false,
        isMiswire: false,
        isSplit: false,
        isShort: false,
        isOpen: false,
        isCrossover: false,
        isPatched: true,
        mainData: [0, 1, 2, 3, 4, 5, 6, 7],
        remoteData: [0, 1, 2, 3, 4, 5, 6, 7],
        shortData: [8, 8, 8, 8, 8, 8, 8, 8],
        resistanceData: ['0.2', '2.1', '-', '25.6'],
        lengthData: [50, 48.4, '-', 5.1],
        rawLengthData: [2500, 2420, '-', 255],
      },
    ])
    expect(read).toEqual(notified[0])
  })

  test('keeps the pairs of the job when it is sent, and all when it is read', async () => {
    cable('12 36', '2')
    const { notified, read } = await both(frame)
    const wires = { remoteId: '-', isPatched: true, mainData: [0, 1, 2, 3] }
    // The raw lengths keep all four pairs even when the job has two, because `rereadWiremap`
    // compares them to recognise the cable it holds.
    const rawLengthData = [2500, 2420, '-', 255]
    expect(notified).toMatchObject([{ ...wires, lengthData: [50, 48.4], rawLengthData }])
    expect(read).toMatchObject({ ...wires, lengthData: [50, 48.4, '-', 5.1], rawLengthData })
  })

  test('a high voltage is told in volts, an open wire opens the cable', async () => {
    cable('12 36 45 78', '4')
    // `with` returns a changed copy, so the shared frame stays whole for the other tests. Byte 2
    // turns the first wire of the main end from 0 into 8.
    const { notified } = await both(frame.with(0, 0xc0).with(2, 0x81))
    expect(notified).toMatchObject([
      { isHighVoltage: true, isOpen: true, isPatched: false, shieldStatus: false, remoteId: '-' },
    ])
    // The resistance places now hold volts, in hundredths rounded to one decimal and as numbers: 2
    // gives 0, 21 gives 0.2 and 256 gives 2.6.
    expect(notified).toMatchObject([{ resistanceData: [0, 0.2, '-', 2.6] }])
  })

  test('one wire has its shield in the first positions', async () => {
    cable('1', '1')
    // The same head byte 0x80 means a shield for a job of one wire and none for a job of one pair.
    expect((await both(frame.with(0, 0x80))).notified).toMatchObject([{ shieldStatus: true }])
    cable('12', '1')
    expect((await both(frame.with(0, 0x80))).notified).toMatchObject([{ shieldStatus: false }])
  })

  test('a live port is a PoE result, and no answer to a read', async () => {
    const { notified, read } = await both(poe)
    expect(notified).toMatchObject([
      { isPoE: true, type: 3, class: 5, voltage: 50, wattage: 40, pair: '12-36,45-78' },
    ])
    // A read promises a cable, so the live port comes back as an error instead of a result of
    // another shape.
    expect(read).toContain('live port')
  })

  test('half a frame is dropped', async () => {
    // Ends within the resistances, 20 of 30 bytes. The notification raises no event, while the
    // read rejects so that its caller is not left with nothing.
    const { notified, read } = await both(frame.slice(0, 20))
    expect(notified).toEqual([])
    expect(read).toContain('incomplete')
  })

  test('a fiber tester reports the ends that are connected', async () => {
    // The current device info picks the decoder, not the class of the manager: the copper manager
    // used here yields a fiber report once the flag is off.
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, CopperTesterON: false })
    const { notified, read } = await both([3, 2, 1])
    expect(notified).toEqual([{ wiremapStatus: 3, connectionType: 2, deviceRole: 1 }])
    expect(read).toEqual(notified[0])
  })
})
