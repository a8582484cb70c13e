import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Flow, FlowRunner, type Task } from './flow'
import { LiveValue } from './liveValue'

type State = 'idle' | 'asking' | 'measuring' | 'done' | 'failed'
type Event = 'press' | 'ready' | 'answer' | 'again' | 'silence' | 'cutOff'
type Effect = 'ask' | 'limitTime' | 'measure'

const flow: Flow<State, Event, Effect> = {
  idle: { press: { to: 'asking', effects: ['ask'] } },
  asking: {
    ready: { to: 'measuring', effects: ['limitTime', 'measure'] },
    failure: { to: 'failed' },
    cutOff: { to: 'idle' },
  },
  measuring: {
    answer: { to: 'done' },
    again: { to: 'asking', effects: ['ask'] },
    silence: { to: 'failed' },
    failure: { to: 'failed' },
    cutOff: { to: 'idle' },
  },
  done: { press: { to: 'asking', effects: ['ask'] } },
  failed: { press: { to: 'asking', effects: ['ask'] } },
}

/** Each waits here until the test answers it. */
let questions: (() => void)[]
const ended = vi.fn()
const question = () => new Promise<void>(resolve => questions.push(resolve))

type Work = (task: Task<Event>) => void | Promise<void>
const asking: Work = async task => {
  await question()
  task.send('ready')
}

function begin(effects: Partial<Record<Effect, Work>> = {}) {
  const state = new LiveValue({ run: 'idle' as State })
  const states: State[] = []
  state.subscribe(() => states.push(state.read().run))
  const runner = new FlowRunner(flow, {
    state,
    isBusy: run => run === 'asking' || run === 'measuring',
    effects: {
      ask: task => task.send('ready'),
      limitTime: task => task.after(1000, 'silence'),
      measure: async task => {
        task.onEnd(ended)
        await question()
        task.send('answer')
      },
      ...effects,
    },
  })
  return { runner, states, now: () => state.read().run }
}

const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(() => {
  vi.useFakeTimers()
  questions = []
  ended.mockClear()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('an answer that comes after its run is not taken for that of the next one', async () => {
  const { runner, now } = begin({ ask: asking })
  runner.send('press')
  runner.send('cutOff')
  runner.send('press')
  questions[0]!()
  await wait()
  expect(now()).toBe('asking')
  questions[1]!()
  await wait()
  expect(now()).toBe('measuring')
})

test('timers and subscriptions end with their run', async () => {
  const { runner, now } = begin()
  runner.send('press')
  await wait(600)
  expect(ended).not.toHaveBeenCalled()
  runner.send('cutOff')
  expect(ended).toHaveBeenCalledOnce()
  runner.send('press')
  await wait(999)
  expect(now()).toBe('measuring')
  await wait(1)
  expect(now()).toBe('failed')
})

test('an effect that is done again in the same run takes the place of its last time', async () => {
  const { runner, now } = begin()
  runner.send('press')
  await wait(600)
  runner.send('again')
  expect(ended).toHaveBeenCalledOnce()
  questions[0]!()
  await wait(999)
  expect(now()).toBe('measuring')
  await wait(1)
  expect(now()).toBe('failed')
})

test('what an effect sends at once is heard when its step is done', () => {
  const measure = vi.fn((task: Task<Event>) => task.send('answer'))
  const limitTime = () => runner.send('cutOff')
  const { runner, states } = begin({ limitTime, measure })
  runner.send('press')
  expect(measure).toHaveBeenCalledOnce()
  // The answer is that of a run which was cut off before it.
  expect(states).toEqual(['asking', 'measuring', 'idle'])
})

test.each<[string, Work]>([
  [
    'throws',
    () => {
      throw new Error('no tester')
    },
  ],
  ['rejects', () => Promise.reject(new Error('no tester'))],
])('an effect that %s fails the run; the others of its step are done', async (_, limitTime) => {
  const { runner, now } = begin({ limitTime })
  runner.send('press')
  await wait()
  expect([now(), questions.length]).toEqual(['failed', 1])
})

test('what follows a late answer inside an effect is never done', async () => {
  const store = vi.fn()
  const { runner } = begin({ ask: async task => store(await task.answer(question())) })
  runner.send('press')
  runner.send('cutOff')
  questions[0]!()
  await wait()
  expect(store).not.toHaveBeenCalled()
})

test('a table names only states, events and effects that exist', () => {
  const tables: Flow<'on' | 'off', 'press', 'ring'>[] = [
    // @ts-expect-error: an unknown state
    { on: { press: { to: 'of' } }, off: {} },
    // @ts-expect-error: an unknown event
    { on: { pres: { to: 'off' } }, off: {} },
    // @ts-expect-error: an unknown effect
    { on: { press: { to: 'off', effects: ['rin'] } }, off: {} },
    // @ts-expect-error: a state without a place
    { on: {} },
  ]
  const state = new LiveValue({ run: 'on' as 'on' | 'off' })
  const options = { state, isBusy: () => false }
  // @ts-expect-error: an effect that nobody does
  new FlowRunner(tables[0]!, { ...options, effects: {} })
  // @ts-expect-error: an effect that sends an unknown event
  new FlowRunner(tables[0]!, { ...options, effects: { ring: task => task.send('pres') } })
  expect(state.read().run).toBe('on')
})
