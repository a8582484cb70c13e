/*
 * Drives a FaultLocator against a scripted Bluetooth link and checks the frames it writes, what it
 * shows as running and which channel it marks. Each test gets a newly connected MPO tester whose
 * laser is off, opens a locator, chooses channels and presses, with a wait after each step that
 * needs an answer. Several tests then replace the scripted answer by an error or by silence, to
 * see what the locator shows when it cannot be sure.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { type MpoVflState, mpoVflFrame, mpoVflOff as off } from '../../../packets/mpo'
import type { ScriptedCentral } from '../../../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../../../platform/standIns/memory'
import { connectMpoTester, wait } from '../mpoTesterFixture'
import { FaultLocator, findDurationFault } from './faultLocator'

/**
 * The laser is both read and written under this key; the lit channel comes separately, as a
 * notification of 770C.
 */
const LOCATOR = '180A/770B'
const lights = (...channels: number[]): MpoVflState => ({
  ...{ vflON: 1, onTime: 3, numChannels: channels.length, channels },
})
/**
 * Pads to the 67 bytes of a whole frame. The bytes in front are on, seconds, number of channels
 * and the channels; with none given, it is the frame expected for a stop.
 */
const frame = (...bytes: number[]) => [...bytes, ...new Array(67 - bytes.length).fill(0)]

let central: ScriptedCentral
beforeEach(async () => {
  central = useMemoryPlatform().ble
  await connectMpoTester()
  central.respond(`read ${LOCATOR}`, mpoVflFrame.encode(off))
})

/**
 * Without a known state the tester is asked first, and a choice made during that is ignored; the
 * wait lets the answer come in.
 */
async function open(known?: MpoVflState) {
  const locator = new FaultLocator(known)
  const close = locator.open()
  onTestFinished(close)
  await wait(100)
  return { locator, close }
}

async function press(locator: FaultLocator): Promise<void> {
  locator.press()
  await wait(100)
}

const running = ({ instrument }: FaultLocator) => instrument.state.read().running
const light = (channel: number) => central.notify('180A', '770C', [channel], 'A')

test.each([
  ['several channels take turns, in rising order', [7, 2, 12], '5', [1, 5, 3, 2, 7, 12]],
  ['no time at all is a second', [1, 2], '0', [1, 1, 2, 1, 2]],
  ['a single channel needs no duration', [9], '', [1, 1, 1, 9]],
])('%s', async (_, channels, duration, bytes) => {
  const { locator } = await open()
  // Channel 4 is toggled first and last, so it must be gone again: 7, 2 and 12 pass through 2, 4,
  // 7, 12 and end as 2, 7, 12.
  for (const channel of [4, ...channels, 4]) locator.toggle(channel)
  locator.typeDuration(duration)
  await press(locator)
  expect(central.written(LOCATOR)).toEqual([frame(...bytes)])
})

test('several channels wait for a duration that can be used, and no letter is taken for one', async () => {
  const { locator } = await open()
  // Nothing is chosen yet, so this press must not write either.
  await press(locator)
  locator.choose([1, 2])
  for (const [typed, fault] of [
    ['75', 'DURATIONRANGEERROR'],
    ['', 'DURATIONREQUIRED'],
  ] as const) {
    locator.typeDuration(typed)
    // The added letter makes the whole text unusable, and the duration stays as typed before:
    // "75s" leaves "75".
    locator.typeDuration(`${typed}s`)
    expect(findDurationFault(locator.duration.read())).toBe(fault)
    await press(locator)
  }
  expect(central.written(LOCATOR)).toEqual([])
})

test('a laser that is known to be on is not asked, and stops whatever the duration field holds', async () => {
  // The known state fills the duration as well, with the 3 seconds that lights() gives.
  const { locator } = await open(lights(1, 2, 3))
  expect([running(locator), locator.duration.read()]).toEqual([[1, 2, 3], '3'])
  expect(central.calls.filter(({ operation }) => operation === 'read')).toEqual([])
  locator.typeDuration('')
  // Ignored while the laser runs, which is why the choice is still 1, 2, 3 at the end.
  locator.toggle(1)
  await press(locator)
  expect([central.written(LOCATOR), running(locator)]).toEqual([[frame()], null])
  expect(locator.instrument.state.read().choice).toEqual([1, 2, 3])
})

test('the lit channel is marked while the laser runs, if it is one of the chosen', async () => {
  const { locator } = await open()
  const marks: (number | null)[] = []
  const show = (channel: number) => {
    light(channel)
    marks.push(locator.activeChannel.read())
  }
  locator.choose([1, 2, 4])
  show(1)
  // The tester is faster with it than with its answer.
  central.respond(`write ${LOCATOR}`, () => void light(1))
  await press(locator)
  marks.push(locator.activeChannel.read())
  // Channels 3 and 0 are not chosen, so the mark stays where it was: 1 after 3, then 2, 4, and
  // still 4 after 0.
  for (const channel of [3, 2, 4, 0]) show(channel)
  central.respond(`write ${LOCATOR}`, undefined)
  await press(locator)
  marks.push(locator.activeChannel.read())
  expect(marks).toEqual([null, 1, 1, 2, 4, 4, null])
})

test.each([
  ['a start, and the laser is on', off, lights(5), [5]],
  ['a start, and the laser is off', off, off, null],
  ['a stop, and the laser is on', lights(5), lights(5), [5]],
  ['a stop, and the laser is off', lights(5), off, null],
])('the tester does not answer %s', async (_, before, after, shown) => {
  const { locator } = await open(before)
  locator.choose([5])
  // An unanswered write counts as a failure, after which the tester is asked what runs. The read
  // set up next decides what is shown, not the command that was pressed.
  central.respond(`write ${LOCATOR}`, 'silence')
  central.respond(`read ${LOCATOR}`, mpoVflFrame.encode(after))
  await press(locator)
  await wait(3500)
  expect(running(locator)).toEqual(shown)
})

test('where the tester does not say that its laser is off, it can be stopped, also while it is asked', async () => {
  central.respond(`read ${LOCATOR}`, new Error('busy'))
  const { locator } = await open()
  // The failed question leaves the laser shown as on with the choice of that moment, which is
  // still empty. It is asked again after 3 seconds, this time in silence, and the press comes
  // during that question.
  expect(running(locator)).toEqual([])
  central.respond(`read ${LOCATOR}`, 'silence')
  await wait(3000)
  expect(locator.instrument.state.read().run).toBe('asking')
  await press(locator)
  await wait(3000)
  expect([central.written(LOCATOR), running(locator)]).toEqual([[frame()], null])
})

test('a laser that was stopped stays off where the tester cannot be asked', async () => {
  central.respond(`read ${LOCATOR}`, new Error('busy'))
  const { locator } = await open()
  await press(locator)
  // Long enough for two retries of 3 seconds. The stop has ended the one that was waiting;
  // otherwise its failure would show the laser as on again.
  await wait(7000)
  expect(running(locator)).toBeNull()
  locator.choose([5])
  await press(locator)
  expect([central.written(LOCATOR), running(locator)]).toEqual([[frame(), frame(1, 1, 1, 5)], [5]])
})

test('what a lost tester answers late is not shown, and the next one is asked', async () => {
  const { locator, close } = await open()
  locator.choose([5])
  let answer = () => {}
  // Keeps the start unanswered until the test calls answer(), which it does only after the locator
  // is closed.
  central.write = () => new Promise<void>(done => (answer = done))
  await press(locator)
  close()
  answer()
  await wait(100)
  expect(running(locator)).toBeNull()
  central.respond(`read ${LOCATOR}`, mpoVflFrame.encode(lights(6)))
  // The same locator opens again with nothing known, so it asks and finds channel 6, although 5 is
  // still its choice.
  onTestFinished(locator.open())
  await wait(100)
  expect(running(locator)).toEqual([6])
})
