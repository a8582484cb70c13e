import { expect, test } from 'vitest'
import { openHome, Results } from './screens'
import { addStoredResults } from './storedResults'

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
