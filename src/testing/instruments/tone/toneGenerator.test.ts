import { beforeEach, expect, test, vi } from 'vitest'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../../core/current'
import { DeviceInfoModel } from '../../../core/records'
import { store } from '../../../core/store'
import { CopperTesterManager } from '../../../drivers/copperTester'
import type { ToneGeneratorState } from '../../../packets/instruments'
import { forgetTester } from '../../../tester/forgetTester'
import { getTesterContext } from '../../../tester/testerContext'
import { isTonePlaying, learnTone, ToneGenerator } from './toneGenerator'

type Bytes = [status: number, frequency: number, wireOn: number]
const toState = ([status, frequency, wireOn]: Bytes): ToneGeneratorState => ({
  status,
  frequency,
  wireOn,
})

const read = vi.spyOn(CopperTesterManager.prototype, 'getToneGeneratorStatus')
const write = vi.spyOn(CopperTesterManager.prototype, 'startOrStopToneGenerator')
const written = () => write.mock.calls.map(([tone]) => Object.values(tone))
const stored = () => Object.values(store.getState().toneGenerator.toneGenerator)
const settled = () => new Promise(done => setTimeout(done))

let tone: ToneGenerator
const shown = () => {
  const { frequency, wireOn } = tone.state.read()
  return [isTonePlaying(), frequency, wireOn]
}

const connect = (MacAddress: string) =>
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { IsConnected: true, CopperTesterON: true, MacAddress }),
  )

/** The tester answers each command when it is told to. */
function answerLate(): (() => void)[] {
  const answers: (() => void)[] = []
  write.mockImplementation(() => new Promise<void>(accept => answers.push(accept)))
  return answers
}

beforeEach(() => {
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ demoMode: false })
  connect('A')
  read.mockReset().mockResolvedValue(toState([0, 0, 0]))
  write.mockReset().mockResolvedValue(undefined)
  tone = new ToneGenerator()
})

async function open(): Promise<() => void> {
  const leave = tone.enter()
  await settled()
  return leave
}

test.each<[string, Bytes, [boolean, number, number], Bytes[]]>([
  ['plays on a pair', [1, 3, 10], [true, 3, 10], [[1, 3, 10]]],
  ['plays on no wire', [1, 4, 0], [true, 1, 1], [[1, 1, 1]]],
  ['has never played', [0, 0, 0], [false, 1, 1], []],
  ['has played on all wires', [0, 5, 13], [false, 5, 13], []],
])('a tester that %s is found so', async (_, answer, screen, commands) => {
  read.mockResolvedValue(toState(answer))
  await open()
  expect(shown()).toEqual(screen)
  expect(written()).toEqual(commands)
})

test('the tone is shown as on once the tester has accepted it, and as off likewise', async () => {
  await open()
  const answers = answerLate()
  tone.choose({ frequency: 2 })
  tone.choose({ wireOn: 4 })
  tone.press()
  await settled()
  expect([shown(), stored()]).toEqual([
    [false, 2, 4],
    [0, 0, 0],
  ])
  answers.pop()!()
  await settled()
  expect([shown(), stored()]).toEqual([
    [true, 2, 4],
    [1, 2, 4],
  ])
  tone.press()
  await settled()
  expect(shown()[0]).toBe(true)
  answers.pop()!()
  await settled()
  expect([shown()[0], stored()]).toEqual([false, [0, 2, 4]])
})

test('other wires are sent at once, and the last choice is what is kept', async () => {
  await open()
  tone.press()
  await settled()
  tone.choose({ wireOn: 9 })
  tone.choose({ wireOn: 12 })
  await settled()
  expect(written()).toEqual([
    [1, 1, 1],
    [1, 1, 9],
    [1, 1, 12],
  ])
  expect(stored()).toEqual([1, 1, 12])
})

test.each<[string, Bytes, [boolean, number, number]]>([
  ['has not taken it', [0, 5, 13], [false, 2, 1]],
  ['has taken it all the same', [1, 2, 1], [true, 2, 1]],
])('a start without an answer is asked about: the tester %s', async (_, answer, screen) => {
  await open()
  tone.choose({ frequency: 2 })
  write.mockRejectedValueOnce(new Error('timed out'))
  read.mockResolvedValue(toState(answer))
  tone.press()
  await settled()
  expect(shown()).toEqual(screen)
})

test('a stop that the tester refuses leaves the tone shown as on', async () => {
  await open()
  tone.press()
  await settled()
  write.mockRejectedValueOnce(new Error('busy'))
  read.mockRejectedValueOnce(new Error('busy'))
  tone.press()
  await settled()
  expect([shown()[0], stored()[0]]).toEqual([true, 1])
})

test('a tone that the app does not know can be stopped, and is changed only to one that it knows', async () => {
  read.mockResolvedValue(toState([1, 9, 10]))
  await open()
  tone.choose({ wireOn: 12 })
  await settled()
  expect([shown(), written()]).toEqual([[true, 9, 12], []])
  tone.press()
  await settled()
  tone.press()
  await settled()
  expect([shown()[0], written()]).toEqual([false, [[0, 9, 12]]])
})

test('a tone whose screen was left before the tester had answered is on, and can be stopped', async () => {
  const leave = await open()
  const answers = answerLate()
  tone.choose({ frequency: 2, wireOn: 10 })
  tone.press()
  leave()
  const leaveAgain = await open()
  answers.pop()!()
  await settled()
  expect([shown(), written()]).toEqual([[true, 2, 10], [[1, 2, 10]]])

  leaveAgain()
  read.mockRejectedValue(new Error('busy'))
  await open()
  tone.press()
  answers.pop()!()
  await settled()
  expect([shown()[0], written().at(-1)]).toEqual([false, [0, 2, 10]])
})

test('a late answer of a tester that has gone says nothing of the next one', async () => {
  const leave = await open()
  const answers = answerLate()
  tone.press()
  leave()
  forgetTester({ keepFamily: true })
  connect('B')
  answers.pop()!()
  await settled()
  expect(stored()).toEqual([0, 0, 0])
})

test.each([
  ['start', 1],
  ['stop', 2],
])(
  'a tester that is lost before it has answered a %s leaves the next one ready',
  async (_, presses) => {
    const leave = await open()
    for (let press = 1; press < presses; press++) {
      tone.press()
      await settled()
    }
    const answers = answerLate()
    tone.press()
    forgetTester({ keepFamily: true })
    leave()
    connect('B')
    await open()
    answers.pop()!()
    await settled()
    expect([tone.state.read().run, shown()[0]]).toEqual(['off', false])
    tone.press()
    answers.pop()!()
    await settled()
    expect([tone.state.read().run, shown()[0]]).toEqual(['on', true])
  },
)

test('a lost tester shows no tone, and shows it again when it comes back playing', async () => {
  await open()
  tone.press()
  await settled()
  forgetTester({ keepFamily: true })
  expect(stored()).toEqual([0, 1, 1])
  connect('A')
  read.mockResolvedValue(toState([1, 1, 1]))
  await learnTone()
  expect(stored()).toEqual([1, 1, 1])
})

test('the loop test rests while the screen is open, and for as long as the tone plays', async () => {
  const stop = vi
    .spyOn(CopperTesterManager.prototype, 'stopWireMapStatusNotification')
    .mockResolvedValue(undefined)
  const start = vi
    .spyOn(CopperTesterManager.prototype, 'startWireMapStatusNotification')
    .mockResolvedValue(undefined)
  getTesterContext().startNotificationWireMapStatus()
  await settled()
  start.mockClear()
  store.dispatch({ type: 'SET_LOOP_TEST_RUNNING', payload: true })
  const leave = await open()
  tone.press()
  await settled()
  leave()
  await settled()
  expect([stop.mock.calls.length, start.mock.calls.length]).toEqual([1, 0])

  read.mockResolvedValue(toState([1, 1, 1]))
  const leaveAgain = await open()
  tone.press()
  leaveAgain()
  await settled()
  await settled()
  expect([shown()[0], start.mock.calls.length]).toEqual([false, 1])
})
