// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { Status, UnitOptions } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import { setUpPhone, show, textOf } from '../ui/testFrame'
import { CopperSummary, type CopperSummaryInfo } from './CopperSummary'
import { CopperTestDetails } from './CopperTestDetails'

setUpPhone()
// The unit is a setting shared by the whole module, so it is set again before each test.
beforeEach(() => setCurrentSettingsInfo({ unitValue: UnitOptions.METER }))

/**
 * Gives undefined when there is no picture. The label is made of the model's texts, so it begins
 * with the verdict.
 */
const picture = () => screen.queryByRole('img')?.getAttribute('aria-label')
const values = () => [...document.querySelectorAll('dd')].map(({ textContent }) => textContent)

const good: CopperSummaryInfo = {
  isPatched: true,
  length: [87.4, 88],
  minimumLength: 87.4,
  resistance: ['12.5', '11.9'],
  main: [0, 1, 2, 3],
  remote: [0, 1, 2, 3],
  short: [8, 8, 8, 8],
  expectedMain: [0, 1, 2, 5],
  type: 'T568A',
}

test.each<[string, CopperSummaryInfo, string[], RegExp]>([
  ['a good cable', good, ['87', '11.9', 'T568A'], /^PASS/],
  ['a live line', { ...good, isHighVoltage: true }, ['-', '-', 'T568A'], /^Fail: High Voltage/],
  [
    'a stored result without a wiremap',
    { minimumLength: 0, type: 'T568A' },
    ['-', '-', 'T568A'],
    /^FAIL/,
  ],
])('%s at a glance', (_, summaryInfo, expected, heading) => {
  show(<CopperSummary summaryInfo={summaryInfo} />)
  expect(values()).toEqual(expected)
  expect(picture()).toMatch(heading)
})

// Three results stand for pairs 1 to 3 of four rows. The third and fourth wires are swapped, which
// takes the second of those pairs out of the judgement.
test('each pair of the job is judged in its own row, unless its wires go astray', () => {
  show(
    <CopperTestDetails
      lengthLimit={90}
      resistanceLimit="-"
      pairs={['Pair 1-2', 'Pair 3-6', 'Pair 4-5', 'Pair 7-8']}
      pairIndexes={[1, 2, 3]}
      lengthResults={[84.4, 85.2, 99]}
      lengthResultStatus={[Status.PASS, Status.PASS, Status.FAIL]}
      resistanceResults={['8.1', '8.2', '8.3']}
      resistanceResultStatus={[Status.PASS, Status.PASS, Status.PASS]}
      mainData={[0, 1, 3, 2, 4, 5]}
    />,
  )
  // The cells run together, and verdict pictures add no text: "Pair 3-6", 84 and 90 make "Pair
  // 3-68490". Pair 1-2 is not in the job and Pair 4-5 is crossed, so both show dashes around their
  // limit.
  expect(textOf('CopperTestDetails')).toContain('Pair 1-2-90-Pair 3-68490Pair 4-5-90-Pair 7-89990')
  // The one failure is the length of 99. Rows with dashes have no picture, and the resistances
  // pass.
  expect(screen.getAllByAltText('Fail')).toHaveLength(1)
})
