/*
 * Checks rules that the transition table must keep for all states in use, so that a state added
 * later is covered too.
 */
import { expect, test } from 'vitest'
import { type InstrumentState, instrumentFlow, isStarting } from './instrumentFlow'

const states = Object.keys(instrumentFlow) as InstrumentState[]
const inUse = states.filter(state => state !== 'away')

test('a user who leaves is let go, and a failure leads back to what the tester says', () => {
  for (const state of inUse) {
    expect([state, instrumentFlow[state].leave]).toEqual([state, { to: 'away' }])
    // A failed question must not lead straight to the next one, or it would repeat without a
    // pause.
    const next = state === 'asking' ? 'ready' : 'asking'
    expect([state, instrumentFlow[state].failure?.to]).toEqual([state, next])
  }
})

test('no start ends without the pause that the tester needs', () => {
  // Resting is itself the pause.
  const starts = inUse.filter(state => isStarting(state) && state !== 'resting')
  expect(starts).toEqual(['starting', 'switching'])
  for (const state of starts) expect(instrumentFlow[state].answer?.to).toBe('resting')
})
