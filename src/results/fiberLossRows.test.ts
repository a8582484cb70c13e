/*
 * Checks which rows a configuration and test option produce, how the smallest margin of a
 * wavelength is picked from them, and how a cell treats values that are no numbers. The first two
 * share one result in which three slots are filled.
 */
import { expect, test } from 'vitest'
import { DeviceConfigurationType, Status, TestOptionType } from '../core/constants'
import { TestResultModel } from '../core/records'
import { buildFiberLossRows, createLossCell, smallestMargin } from './fiberLossRows'

const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType
const { SINGLEFIBER, DUPLEXFIBER_SAMEID, DUPLEXFIBER_SEPARATEID } = TestOptionType

const detail = (Margin: number) => ({ TestResult: Status.PASS, LossData: 1, Limit: 2, Margin })
const result = Object.assign(new TestResultModel(), {
  F1Short_MR_TestDetail: detail(0.3),
  F1Long_MR_TestDetail: detail(0.5),
  F22Short_RM_TestDetail: detail(-0.1),
})

test.each([
  [LL, SINGLEFIBER, ['F1']],
  [LL, DUPLEXFIBER_SEPARATEID, ['F1', 'F2']],
  [DEUD, DUPLEXFIBER_SAMEID, ['F1', 'F2']],
  [DEBD, DUPLEXFIBER_SAMEID, ['F1*', 'F2*', 'F1**', 'F2**']],
  [SIMPLEX, SINGLEFIBER, []],
])('a job of "%s" with "%s" measures %j', (configuration, option, labels) => {
  const rows = buildFiberLossRows(result, configuration, option)
  expect(rows.map(({ label }) => label)).toEqual(labels)
})

test('the smallest margin of each wavelength stands for the link', () => {
  const rows = buildFiberLossRows(result, DEBD, DUPLEXFIBER_SAMEID)
  // The -0.1 comes from the F2** row, so the last of the four rows must be searched as well: 0.3
  // from F1* would be wrong.
  expect(smallestMargin(rows, 'short')).toBe(-0.1)
  expect(smallestMargin(rows, 'long')).toBe(0.5)
  expect(smallestMargin([], 'long')).toBe('-')
})

test('what is no number shows as none', () => {
  const empty = { result: '', loss: '-', limit: '-', margin: '-' }
  expect(createLossCell()).toEqual(empty)
  expect(createLossCell({ LossData: '1.5', Limit: '-', Margin: 'x' })).toEqual({
    ...empty,
    loss: 1.5,
  })
  // Zero is a measured loss and must not be taken for a missing value.
  expect(createLossCell({ LossData: 0 }).loss).toBe(0)
})
