import { expect, test } from 'vitest'
import { type AnyTestResult, isPortResult } from '../src/core/records'
import { openHome, pressOk, Results } from './screens'
import { addStoredResults, readStoredResults, resultKinds } from './storedResults'

test('the failed results of a job are found among all others, opened, counted and reported', async () => {
  const home = await openHome({ viewport: { width: 360, height: 720 } })
  const { app } = home
  const stored = await addStoredResults(app, { count: 60, inspected: ['B-1'] })
  const failed = stored.filter(({ ID }) => /\$&Fail\*?\$&/.test(ID!))

  let results = await home.openResults()
  await results.rows.first().waitFor()
  expect(await results.count()).toBe(61)
  await results.filter('Fail')
  await expect.poll(() => results.count()).toBe(failed.length + 1)
  await results.goBack()

  await home.job.click()
  await app.byTestId('JobRow').getByText('MM Fiber Certification').click()
  await app.byTestId('JobTestData').click()
  results = new Results(app)
  await results.filter('Fail')
  await results.sortBy('Label')
  const label = failed[0]!.Id!
  await results.open(label)
  await app.byTestId('StoredResult').waitFor()
  expect(await app.byTestId('TestLabel').innerText()).toBe(label)
  await results.goBack()
  await results.choose('Statistics')
  await app.byTestId('ResultTab-passFail').click()
  const cables = failed.filter(({ ID }) => !ID!.endsWith('TRC Test'))
  const figures = app.byTestId('StatisticsView')
  await figures.getByText(String(cables.length), { exact: true }).waitFor()
  await app.byTestId('CloseStatistics').click()
  await results.start('Report', label)
  await app.byTestId('ExportModal').waitFor()
})

const isCord = ({ ID }: AnyTestResult) => ID!.endsWith('TRC Test')
const hasPassed = ({ TestStatus }: AnyTestResult) => /^Pass/.test(TestStatus!)
const hasFailed = (result: AnyTestResult) => !hasPassed(result) && !isPortResult(result)
const labelOf = ({ Id }: AnyTestResult) => Id!

/** Of the shortest pair; infinite for a port, which has none. */
const lengthOf = ({ Length = [] }: AnyTestResult) =>
  Math.min(...[Length].flat().flatMap(length => (length === '-' ? [] : Number(length))))

/** Counts the records themselves; tests of cords are none of the job's cables. */
function checkStatistics([verdicts, bars]: string[], results: readonly AnyTestResult[]): void {
  const cables = results.filter(result => !isCord(result))
  const passed = cables.filter(hasPassed).length
  expect(verdicts).toBe(`Pass: ${passed}, Fail: ${cables.filter(hasFailed).length}`)
  const lengths = cables.map(lengthOf).filter(Number.isFinite)
  const found = [...bars!.matchAll(/(\d+)-(\d+): (\d+)/g)].map(bar => bar.slice(1).map(Number))
  const counted = found.map(([from, to], bar) => {
    const isLast = bar === found.length - 1
    const isWithin = (length: number) => length < to! || (isLast && length === to)
    const inBar = lengths.filter(length => length >= from! && isWithin(length))
    return [from, to, inBar.length]
  })
  expect(found).toEqual(counted)
  expect(found.reduce((sum, [, , count]) => sum + count!, 0)).toBe(lengths.length)
}

test('a day of 300 results: the failed ones are seen through, and what was a slip is put right', async () => {
  const home = await openHome()
  const { app } = home
  const stored = await addStoredResults(app, { count: 300 })
  const failed = stored.filter(hasFailed)
  const results = await home.openResults()
  await results.rows.first().waitFor()
  expect(await results.count()).toBe(300)
  checkStatistics(await results.readStatistics('passFail', 'length'), stored)

  await results.sortBy('Label')
  await results.filter('Fail')
  await expect.poll(() => results.count()).toBe(failed.length)
  for (const [turn, kind] of resultKinds.entries()) {
    if (kind === 'poe') continue
    const result = failed.find(one => stored.indexOf(one) % resultKinds.length === turn)!
    await results.open(labelOf(result))
    await app.byTestId('StoredResult').waitFor()
    const shown = [app.byTestId('TestLabel'), app.byTestId('TestVerdict')]
    expect(await Promise.all(shown.map(part => part.textContent()))).toEqual([
      labelOf(result),
      result.TestStatus,
    ])
    await results.goBack()
  }

  const [slip, ...others] = failed.map(labelOf)
  const [byBob, thrownAway] = [others.slice(0, 10), others.slice(10, 13)]
  await results.give('Rename', slip!, 'A-0000/ü')
  await results.rows.getByText('A-0000/ü', { exact: true }).waitFor()
  await results.start('Change Operator', ...byBob)
  await results.answer('Bob')
  await app.byTestId('MenuBtn').waitFor()
  await results.start('Delete', ...thrownAway)
  await pressOk(app)
  await expect.poll(() => results.count()).toBe(297)
  const kept = stored.filter(result => !thrownAway.includes(labelOf(result)))
  checkStatistics(await results.readStatistics('passFail', 'length'), kept)

  await app.restart()
  const found = await readStoredResults(app)
  const facts = found.map(({ Id, TestStatus, ProjectProfileDetail: job }) =>
    [Id, TestStatus, job.Cable?.CableId, job.Operator].join(' | '),
  )
  const expected = kept.map(({ Id, TestStatus }) => {
    const label = Id === slip ? 'A-0000/ü' : Id
    return [label, TestStatus, label, byBob.includes(Id!) ? 'Bob' : 'Default'].join(' | ')
  })
  expect(facts.toSorted()).toEqual(expected.toSorted())
}, 120_000)
