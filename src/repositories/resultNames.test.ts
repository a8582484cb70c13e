import { expect, test } from 'vitest'
import { Status } from '../core/constants'
import type { PoEData } from '../core/records'
import { fiberResult } from '../reports/resultFixtures'
import { copperResult } from '../results/copperFixture'
import {
  assignResultNames,
  parseFileName,
  parseInspectionOnlyResultFile,
  rebuildResultName,
} from './resultNames'

test.each([
  'F1$&A-01$&Pass*$&12.5$&1700000000000$&1000',
  'F1$&A-01$&Fail$&12.5$&1700000000000$&1000$&TRC Test',
  'I1$&A.json/1$&Info$&1700000000000',
  // As written before names had six fields.
  'C1$&A-01$&Pass$&12.5$&1700000000000',
])('the listed result %s is found again by its fields', name => {
  expect(parseFileName([`${name}.json`, 'notes.txt']).map(rebuildResultName)).toEqual([name])
})

test.each([
  ['I1$&A-01$&Pass', null],
  ['F1$&A-01$&Pass$&12.5$&1700000000000$&1000.json', null],
  [
    'i2$&A-01$&Info$&1700000000000$&more.JSON',
    {
      DeviceType: 'I',
      Version: '2',
      LabelName: 'A-01',
      TestStatus: 'Info',
      TimeStamp: '1700000000000',
      InspectionOnly: true,
      FileName: 'i2$&A-01$&Info$&1700000000000$&more',
    },
  ],
])('as that of an inspection alone, %s reads %o', (name, found) => {
  const result = parseInspectionOnlyResultFile(name)
  if (found) expect(result).toMatchObject(found)
  else expect(result).toBeNull()
})

test.each([
  ['a cable that failed', copperResult({ TestStatus: Status.FAIL }), 'Fail'],
  [
    'a live port, which has no verdict',
    copperResult({ TestStatus: Status.INFO, PoEData: { isPoE: true } as PoEData }),
    'Info',
  ],
  ['a fiber without a verdict', fiberResult({ TestStatus: Status.INFO }), 'Fail'],
  ['a fiber that has just passed', fiberResult({ TestStatus: Status.PASS_BORDER }), 'Pass*'],
])('the name of %s says so', (_, result, status) => {
  assignResultNames([result])
  expect(parseFileName([`${result.ID}.json`])[0]?.TestStatus).toBe(status)
})
