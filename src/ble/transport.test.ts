/*
 * Runs the shared `bleManagerLib` against a scripted radio and checks the bytes that reach it, the
 * turns that commands take, the failures and the events passed on to the app. Time is faked, so
 * pauses and limits pass only when a test advances the clock, mostly through `outcome`. Log texts
 * are collected in `rows` instead of being stored. The transport is one instance for these tests,
 * so its receiver and queue carry over from one to the next.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { appEvents } from '../core/eventBus'
import { LogRepo } from '../core/logger'
import type { ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { BleCentralEvent, bleManagerLib } from './transport'

const tester = 'AA:10:0B:FC:7A:9E'
let central: ScriptedCentral
let rows: string[]

beforeEach(async () => {
  // The clock starts at 1000, which the time stamps in the log rows build on.
  vi.useFakeTimers({ now: 1000 })
  central = useMemoryPlatform().ble
  rows = []
  vi.spyOn(LogRepo, 'create').mockImplementation((_id, _type, text) => void rows.push(text))
  // No receiver is given, so this connect leaves the transport's current one in place.
  await bleManagerLib.connect(tester)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Lets the queue's pauses and time limits pass. */
async function outcome<T>(operation: Promise<T>): Promise<T | string> {
  // The handler is attached before the clock moves; otherwise a rejection during the advance would
  // count as unhandled. Failures become text, so one `expect` serves both results.
  const settled = operation.catch((error: Error) => `fails: ${error.message}`)
  await vi.advanceTimersByTimeAsync(4000)
  return settled
}

const calibration = {
  Reference_Power: -10.5,
  Offset_Error: 0.25,
  Calibration_Timestamp: 1_773_641_600,
  ADC_Count: 1234,
  Calibration_WaveLength: 2,
}
/**
 * Little-endian, 15 bytes: two floats of four bytes, the time in four, the count in two (1234 is
 * 0x04d2, hence 0xd2, 4) and the wavelength in one.
 */
const calibrationBytes = [0, 0, 0x28, 0xc1, 0, 0, 0x80, 0x3e, 0x80, 0x9f, 0xb7, 0x69, 0xd2, 4, 2]
const chunk = (length: number) => ({
  number: 5,
  length,
  sum: 0,
  bytes: Array<number>(length).fill(1),
})

// The list covers the conversions: `write` sends JSON text, so 1 becomes 0x31, while `writeByte`
// keeps the low eight bits, so 258 becomes 2. The firmware frame has 6 bytes before its 208 of
// data, and its 214 stay under that writer's limit of 230.
describe('what a tester receives', () => {
  const to = [tester, '6600', '6601'] as const
  test.each([
    ['a number as text', () => bleManagerLib.write(...to, 1), [0x31]],
    ['one byte', () => bleManagerLib.writeByte(...to, 258), [2]],
    ['one byte of a list', () => bleManagerLib.writeByte(...to, [2]), [2]],
    ['a list', () => bleManagerLib.write6601(...to, [2, 1]), [2, 1]],
    ['a list of one', () => bleManagerLib.write6601(...to, 9), [9]],
    ['a dark voltage', () => bleManagerLib.writeDarkVol(...to, 1000), [0xe8, 3]],
    ['a calibration', () => bleManagerLib.writeCal(...to, calibration), calibrationBytes],
    [
      'a channel’s calibration',
      () => bleManagerLib.writeMPOCal(...to, { ...calibration, channel: 7 }),
      [...calibrationBytes, 7],
    ],
    [
      'a firmware chunk',
      () => bleManagerLib.writeFWChunk(...to, chunk(208)),
      [5, 0, 208, 0, 0, 0, ...chunk(208).bytes],
    ],
    ['a name', () => bleManagerLib.writeDeviceName(...to, 'NX-1'), [78, 88, 45, 49]],
  ])('%s', async (_, send, bytes) => {
    expect(await outcome(send())).toEqual(bytes)
    expect(central.written('6600/6601')).toEqual([bytes])
  })

  // The values lie just above the 16-bit range, below zero, between integers and outside the
  // numbers. The check runs while the bytes are made, before the first write, so the radio gets
  // nothing.
  test.each([65_536, -1, 1.5, Number.NaN])('no dark voltage of %d', async count => {
    expect(await outcome(bleManagerLib.writeDarkVol(...to, count))).toBe(
      `fails: Invalid dark voltage ADC count: ${count}`,
    )
    expect(central.written('6600/6601')).toEqual([])
  })

  test('no frame in pieces, but long data in packets with a pause between them', async () => {
    // 225 bytes of data and the 6 before them make 231, one more than the limit of 230.
    expect(await outcome(bleManagerLib.writeFWChunk(...to, chunk(225)))).toBe(
      'fails: Data size exceeds maxByteSize limit',
    )
    const data = Array.from({ length: 45 }, (_, index) => index)
    const times: number[] = []
    central.respond('write', () => void times.push(Date.now()))
    await outcome(bleManagerLib.writeWithoutResponse(...to, data))
    expect(central.written('6600/6601')).toEqual([
      data.slice(0, 20),
      data.slice(20, 40),
      data.slice(40),
    ])
    // The pause comes before each packet but the first, so three packets leave at 0, 10 and 20 ms.
    expect(times.map(time => time - times[0]!)).toEqual([0, 10, 20])
  })
})

test('reads, writes and MTU requests take turns; notifications do not wait', async () => {
  central.calls.length = 0
  central.respond('read 180A/2A27', 'silence')
  const dead = outcome(bleManagerLib.read(tester, '180A', '2A27'))
  const mtu = outcome(bleManagerLib.requestMTU(tester, 256))
  await bleManagerLib.startNotification(tester, '8800', '8822')
  // The MTU request was made before the notification but is absent here, because it waits behind
  // the silent read. It gets its turn once the queue gives up on that read.
  expect(central.calls.map(call => call.operation)).toEqual(['read', 'startNotification'])
  expect(await dead).toBe('fails: Timeout Error in Queue')
  expect(await mtu).toBe(256)
})

// The id is checked inside the queued or async action, so a missing one gives a rejected promise
// and not a synchronous throw.
test('a missing id is refused without a word to the radio', async () => {
  central.calls.length = 0
  expect(await outcome(bleManagerLib.read(null, '180A', '2A27'))).toBe(
    'fails: PeripheralId is null',
  )
  // This call bypasses the queue, so it needs no advance of the clock.
  await expect(bleManagerLib.startNotification(null, '8800', '8822')).rejects.toThrow(
    'PeripheralId is null',
  )
  expect(central.calls).toEqual([])
})

test('an MTU request to a silent tester fails with the queue and is logged at six seconds', async () => {
  central.respond('requestMtu', 'silence')
  expect(await outcome(bleManagerLib.requestMTU(tester, 256))).toBe('fails: Timeout Error in Queue')
  // The queue's failure does not stop the transport's own limit of 6000 ms. `outcome` has used
  // 4000, so this leads to 5999, and one more millisecond fires it at clock time 7000.
  await vi.advanceTimersByTimeAsync(1999)
  expect(rows.join()).not.toContain('BLE request MTU timeout')
  await vi.advanceTimersByTimeAsync(1)
  expect(rows.at(-1)).toMatch(
    /^"7000 \| Error In Ble Request MTU .*timeout for AA:10:0B:FC:7A:9E"$/,
  )
})

test('a disconnect fails the commands that wait, unless it fails itself', async () => {
  central.respond('read 180A/2A27', [1])
  const running = outcome(bleManagerLib.read(tester, '180A', '2A27'))
  const waiting = outcome(bleManagerLib.read(tester, '180A', '2A27'))
  central.respond('disconnect', new Error('busy'))
  // A failed disconnect throws before the queue is cleared, so the second read keeps waiting. Only
  // the successful one below drops it, while the first read, which already had its turn, keeps its
  // answer.
  await expect(bleManagerLib.disconnect(tester)).rejects.toThrow('busy')
  central.respond('disconnect', undefined)
  await bleManagerLib.disconnect(tester)
  expect(await running).toEqual([1])
  expect(await waiting).toBe('fails: The tester was disconnected')
})

test('only the tester that was connected last is heard, under short ids', async () => {
  const [first, last] = [vi.fn(), vi.fn()]
  // The radio does not let go of it.
  await bleManagerLib.connect('BB:20', first)
  // This replaces the receiver of `BB:20`, although no disconnect came between.
  await bleManagerLib.connect(tester, last)
  // A long id is cut to its characters 5 to 8 and a short one is kept; both end in upper case, so
  // `0000180a-…` arrives as `180A`.
  central.notify('0000180a-0000-1000-8000-00805f9b34fb', '7706', [1], tester)
  central.notify('fe20', '0000fe23-8e22-4541-9d4c-21edae82ed19', [2, 3], tester)
  central.notify('180A', '7706', [9], 'BB:20')
  expect(first).not.toHaveBeenCalled()
  expect(last.mock.calls).toEqual([
    [[1], '180A', '7706'],
    [[2, 3], 'FE20', 'FE23'],
  ])
  // The last row is still that of the second notification, so the dropped one from `BB:20` was not
  // logged either.
  expect(rows.at(-1)).toContain('value is : 2,3')
})

test('what the radio sees becomes events of the app', async () => {
  const heard: unknown[] = []
  const subscriptions = Object.values(BleCentralEvent).map(event =>
    appEvents.addListener(event, detail => heard.push([event, detail])),
  )
  const peripheral = { id: tester, rssi: -50, advertising: { serviceUUIDs: ['5500'] } }
  await bleManagerLib.scan()
  central.advertise(peripheral)
  await bleManagerLib.stopScan()
  central.drop(tester)
  // The event bus is shared, so listeners left on it would go on hearing events after this test.
  for (const subscription of subscriptions) subscription.remove()
  expect(heard).toEqual([
    [BleCentralEvent.DISCOVER, peripheral],
    [BleCentralEvent.SCAN_STOP, { status: 0 }],
    [BleCentralEvent.DISCONNECT, { peripheral: tester }],
  ])
  expect(await bleManagerLib.isPeripheralConnected(tester)).toBe(false)
})
