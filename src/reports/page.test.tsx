import { expect, test } from 'vitest'
import { isMpoFail, isMpoPass } from '../measurement/mpoGrading'
import { Page, ResultPage, StatusBadge, toDocument } from './page'
import { chunkArray, formatMpoDb, toFiniteMpoNumber } from './values'

/**
 * Month 2 is March, as months count from zero. The one-digit day, hour, minute and second show the
 * padding in the footer.
 */
const report = { logo: 'data:,', printedAt: new Date(2025, 2, 7, 9, 5, 9).getTime() }

test('texts from testers and files never become markup', () => {
  const document = toDocument(
    <ResultPage report={report} cableId={'<img src=x> & "A"'} status="Pass*" appVersion="1">
      {"'<b>'"}
    </ResultPage>,
    'th > td { font-family: "Open Sans" }',
  )
  expect(document).toContain('Cable ID: &lt;img src=x&gt; &amp; &quot;A&quot;')
  expect(document).toContain('&#x27;&lt;b&gt;&#x27;')
  // The style sheet goes into the document as it is: an escaped `>` or quote would break its
  // selectors and font names.
  expect(document).toContain('th > td { font-family: "Open Sans" }')
  expect(document).toContain('Report Printed : 07/03/2025, 09:05:09')
})

// A result page judges unless told otherwise, so "Info" and a missing status both get the cross.
test.each([
  ['Pass', 'pass-icon'],
  ['Pass*', 'pass-icon'],
  ['Fail*', 'fail-icon'],
  ['Info', 'fail-icon'],
  [undefined, 'fail-icon'],
])('a result with the status %s has a %s', (status, icon) => {
  const page = (
    <ResultPage report={report} cableId="A" status={status} appVersion="1">
      {null}
    </ResultPage>
  )
  expect(toDocument(page, '')).toContain(`class="${icon}"`)
})

test('what is described rather than tested has not failed', () => {
  // The first class in the markup is that of the span around the icon; the class of the svg comes
  // after it.
  const icon = (status: string) =>
    /class="(.+?)"/.exec(toDocument(<StatusBadge status={status} isJudged={false} />, ''))?.[1]
  expect(['Info', 'Fail', 'Pass'].map(icon)).toEqual(['info-icon', 'fail-icon', 'pass-icon'])
})

test('a page without a version still has its footer', () => {
  const page = (
    <Page report={report} title="" right="" appVersion={undefined}>
      {null}
    </Page>
  )
  expect(toDocument(page, '')).toContain('Version : </div>')
})

test('a list is cut into pieces, the last one shorter', () => {
  const pieces = chunkArray(
    Array.from({ length: 250 }, (_, index) => index),
    100,
  )
  expect(pieces.map(piece => piece.length)).toEqual([100, 100, 50])
  expect(pieces.flat()).toHaveLength(250)
  expect(chunkArray(undefined, 100)).toEqual([])
})

test.each([
  ['-', null],
  ['', null],
  [undefined, null],
  ['abc', null],
  ['1.5', 1.5],
  [0, 0],
])('an MPO value %j reads %j', (value, number) => expect(toFiniteMpoNumber(value)).toBe(number))

test.each([
  [2, '2 dB'],
  ['1.50', '1.5 dB'],
  [1.234, '1.23 dB'],
  [-0.8, '-0.8 dB'],
  ['-', '- dB'],
  [undefined, '- dB'],
])('%j decibels are written %s', (value, text) => expect(formatMpoDb(value)).toBe(text))

test('verdicts with a star count as what they say', () => {
  expect([isMpoPass('Pass*'), isMpoPass(undefined), isMpoFail('FAIL'), isMpoFail('Fail*')]).toEqual(
    [true, false, true, true],
  )
})
