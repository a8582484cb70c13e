// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { Status, UnitOptions } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import type { CopperTestResult } from '../core/records'
import { setUpPhone, show, textOf } from '../ui/testFrame'
import { CopperSummary } from './CopperSummary'
import { CopperTestDetails } from './CopperTestDetails'
import { copperResult } from './copperFixture'

setUpPhone()
beforeEach(() => setCurrentSettingsInfo({ unitValue: UnitOptions.METER }))

/**
 * Undefined when there is no picture. The query throws if it finds several, so a view under test
 * may show one at most.
 */
const picture = () => screen.queryByRole('img')?.getAttribute('aria-label')
const values = () => [...document.querySelectorAll('dd')].map(({ textContent }) => textContent)

const port = { isPoE: true, type: 2, class: 4, dcHigh: 0, dcLow: 0, dc: 0, voltage: 48.5 }
/**
 * The undefined members have to be spelled out, because spreading them over the fixture is what
 * removes its good values.
 */
const nothing = {
  Main_Data: undefined,
  Remote_Data: undefined,
  Length: undefined,
  Resistance: undefined,
}

// The stored TestStatus is PASS in each of these cases, so the failing headings have to come from
// the wiremap or the voltage flag. An undefined heading means that no picture may appear. T568A
// stays even without measurements, since it is taken from the job.
test.each<[string, Partial<CopperTestResult>, string[], RegExp | undefined]>([
  ['a good cable', {}, ['84', '8.1', 'T568A'], /^PASS/],
  ['a live line', { isHighVoltage: true }, ['-', '-', 'T568A'], /^Fail: High Voltage/],
  ['a stored result without a wiremap', nothing, ['-', '-', 'T568A'], /^FAIL/],
  [
    'a live port',
    { PoEData: { ...port, pair: '12-36' } },
    ['4', '2', '48.5', '25.5 W', '12-36'],
    undefined,
  ],
])('%s at a glance', (_, changes, expected, heading) => {
  show(<CopperSummary result={copperResult(changes)} />)
  expect(values()).toEqual(expected)
  if (heading) expect(picture()).toMatch(heading)
  else expect(picture()).toBeUndefined()
})

// The expected text is the cells run together: "Pair 3-6", 84, the limit 90, "Pass". Pair 1-2 is
// not in the job and pair 4-5 has swapped wires, so both show "-" for value and verdict. Pair 7-8
// takes the third stored length, 99.
test('each pair of the job is judged in its own row, unless its wires go astray', () => {
  const result = copperResult(
    {
      Length: [84.4, 85.2, 99],
      Length_TestStatus: [Status.PASS, Status.PASS, Status.FAIL],
      Resistance: ['8.1', '8.2', '8.3'],
      Main_Data: [0, 1, 3, 2, 4, 5],
    },
    { PairCombinations: '36  45  78' },
  )
  show(<CopperTestDetails result={result} />)
  expect(textOf('CopperTestDetails')).toContain(
    'Pair 1-2-90-Pair 3-68490PassPair 4-5-90-Pair 7-89990Fail',
  )
  expect(screen.getAllByText('Fail')).toHaveLength(1)
})
