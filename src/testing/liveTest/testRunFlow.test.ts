import { describe, expect, test } from 'vitest'
import { isRunning, type RunEvent, type RunState, testRunFlow } from './testRunFlow'

/** Where the events lead, and everything that is done on the way. */
function walk(from: RunState, ...events: RunEvent[]) {
  let state = from
  const done: string[] = []
  for (const event of events) {
    const step = testRunFlow[state][event]
    if (!step) continue
    state = step.to
    done.push(...(step.effects ?? []))
  }
  return { state, done }
}

const states = Object.keys(testRunFlow) as RunState[]

test('a test goes from the press to its result', () => {
  expect(walk('idle', 'start', 'allowed', 'answer', 'result')).toEqual({
    state: 'idle',
    done: [
      ...['check', 'begin', 'armWatchdog', 'sendCommand'],
      ...['stopWatchdog', 'grade', 'end', 'settleResult'],
    ],
  })
})

test.each<[RunEvent, RunState]>([
  ['mismatch', 'refused'],
  ['noReference', 'confirmingNoReference'],
  ['noRoom', 'confirmingNoRoom'],
  ['labelUsed', 'confirmingLabel'],
])('a start refused by "%s" sends nothing to the tester', (found, state) => {
  const refused = walk('idle', 'start', found)
  expect(refused.state).toBe(state)
  expect(refused.done).not.toContain('sendCommand')
  expect(walk(state, 'dismiss').state).toBe('idle')
})

test('a confirmed question is checked anew, not taken for a start', () => {
  expect(walk('confirmingNoReference', 'confirm')).toEqual({ state: 'checking', done: ['check'] })
})

test.each<[RunState, RunState]>([
  ['idle', 'idle'],
  ['checking', 'idle'],
  ['confirmingLabel', 'idle'],
  ['confirmingNoReference', 'idle'],
  ['confirmingNoRoom', 'idle'],
  ['refused', 'refused'],
  ['measuring', 'idle'],
  ['awaitingSwap', 'idle'],
  // What was measured is still judged and saved.
  ['grading', 'grading'],
  ['timedOut', 'idle'],
  ['firmwareDiffers', 'firmwareDiffers'],
])('a tester that goes while %s leaves it %s', (from, to) => {
  expect(walk(from, 'cutOff').state).toBe(to)
})

describe('an answer', () => {
  const awaiting: readonly RunState[] = ['measuring', 'awaitingSwap', 'timedOut', 'notStarted']
  test.each(awaiting)('is judged while %s', state => {
    expect(walk(state, 'answer').done).toContain('grade')
  })
  test.each(states.filter(state => !awaiting.includes(state)))('changes nothing while %s', state =>
    expect(walk(state, 'answer')).toEqual({ state, done: [] }),
  )
})

test.each(states.filter(state => !isRunning(state)))(
  'a test that the far end starts is followed while %s',
  state => expect(walk(state, 'farStart').done).toContain('armWatchdog'),
)

test('both directions are measured before there is a result', () => {
  const swapped = walk('measuring', 'answer', 'firstDirection', 'confirm')
  expect(swapped.state).toBe('measuring')
  expect(swapped.done.slice(-2)).toEqual(['armWatchdog', 'sendCommand'])
})

test('nobody is locked in: the user, the tester or the clock leads out of every state', () => {
  const wayOut: RunEvent[] = ['dismiss', 'cutOff', 'silence', 'failure']
  const free = new Set<RunState>(['idle'])
  for (let round = 0; round < states.length; round++) {
    for (const state of states) {
      if (wayOut.some(event => free.has(testRunFlow[state][event]?.to ?? state))) free.add(state)
    }
  }
  expect(states.filter(state => !free.has(state))).toEqual([])
  // No state waits for the tester without a limit.
  for (const steps of Object.values(testRunFlow)) {
    for (const { to, effects = [] } of Object.values(steps)) {
      if (to === 'measuring') expect(effects).toContain('armWatchdog')
    }
  }
})

test('a series goes on after a test that failed', () => {
  for (const event of ['silence', 'failure'] as const) {
    expect(walk('measuring', event).done).toContain('scheduleNext')
  }
})
