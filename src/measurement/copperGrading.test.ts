import { describe, expect, test } from 'vitest'
import type { PairValue } from '../core/records'
import {
  type CopperLimits,
  copperMajorityStatusFn,
  copperResultStatus,
  getTestStatus_Copper,
  gradePairs,
} from './copperGrading'

const ninetyMetres: CopperLimits = { isLengthEnabled: true, Length: '90' }
const tenOhms: CopperLimits = { isResistanceEnabled: true, Resistance: '10' }
const ohms = ['8.1', '8.2', '8.1', '8.3']

describe('the pairs', () => {
  test.each([
    [ninetyMetres, [85, 90, 99, 99.1], ['Pass', 'Pass', 'Pass*', 'Fail']],
    [{ ...ninetyMetres, Length: 'x' }, [85], ['Fail']],
    [{ Length: '90' }, [500], ['Pass']],
  ])('by length under %o', (limits, lengths, statuses) => {
    expect(gradePairs(lengths, [], limits).lengths).toEqual(statuses)
  })

  test('by resistance, which has no marked pass', () => {
    expect(gradePairs([], ['10', '10.1', '-'], tenOhms).resistances).toEqual([
      'Pass',
      'Fail',
      'Fail',
    ])
  })
})

describe('the cable', () => {
  test.each<[string, boolean, PairValue[], string[], CopperLimits, string]>([
    ['its shortest pair decides', true, [85, 88, 96, 120], ohms, ninetyMetres, 'Pass'],
    ['every pair a little long', true, [95, 96, 97, 98], ohms, ninetyMetres, 'Pass*'],
    ['every pair too long', true, [99.5, 100, 101, 102], ohms, ninetyMetres, 'Fail'],
    ['no length beside too long pairs', true, [0, 100, 101, 102], ohms, ninetyMetres, 'Fail'],
    ['a cord of no length', true, [0, 0, 0, 0], ohms, ninetyMetres, 'Pass'],
    ['a length not measured', true, ['-', 85, 86, 87], ohms, ninetyMetres, 'Fail'],
    ['a resistance not measured', true, [9], ['0.0', '-', '8', '8'], tenOhms, 'Fail'],
    ['no resistance to speak of', true, [9], ['0.0', '0.0'], tenOhms, 'Pass'],
    ['no length measured', true, [], ohms, ninetyMetres, 'Fail'],
    ['one resistance too large', true, [9, 9, 9, 9], ['8', '10.5', '8', '8'], tenOhms, 'Fail'],
    ['both limits, one missed', true, [95], ['11'], { ...ninetyMetres, ...tenOhms }, 'Fail'],
    ['no limits', true, [5000], ['900'], {}, 'Pass'],
    ['wired wrong', false, [9, 9, 9, 9], ohms, {}, 'Fail'],
  ])('%s', (_, isWiredRight, lengths, resistances, limits, verdict) => {
    expect(copperMajorityStatusFn(isWiredRight, lengths, resistances, limits)).toBe(verdict)
  })
})

test('a missing reading is no zero, and passes no limit', () => {
  expect(getTestStatus_Copper('120', [120, 132, 132.5, '-', ''], 10)).toEqual([
    'Pass',
    'Pass*',
    'Fail',
    'Fail',
    'Fail',
  ])
  expect([
    copperResultStatus(ninetyMetres, true, [95, 120]),
    copperResultStatus(ninetyMetres, true),
    copperResultStatus({}, true),
    copperResultStatus({}),
  ]).toEqual(['Pass*', 'Fail', 'Pass', 'Fail'])
})
