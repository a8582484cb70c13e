/*
 * Fills the log with five days of rows, sends an issue report through the app's own screens and
 * reads the downloaded archive back. The minute number in each row's text is what ties the rows
 * put into the database to the lines that come out of the file.
 */
import { readFile } from 'node:fs/promises'
import { strFromU8, unzipSync } from 'fflate'
import Papa from 'papaparse'
import { expect, test } from 'vitest'
import { openApp } from './app'
import { openRoutes } from './testScreens'

test('an issue report holds the log of three days, however long it is', async () => {
  const app = await openApp()
  await app.byTestId('TourEnd').click()
  // A row each minute for five days.
  await app.ask(async ({ database }) => {
    // Counts down from 7199 to 1, so the oldest row goes in first. Five days are 7200 minutes; row
    // 7199 is stamped 7199 * 60000 ms before now.
    const sql = `WITH RECURSIVE Minute(i) AS (SELECT 7199 UNION ALL SELECT i - 1 FROM Minute WHERE i > 1)
      INSERT INTO LogTable (LogType, LogText, Category)
      SELECT 'Info', '"' || (? - i * 60000) || ' | minute ' || i || '"', 'Action' FROM Minute`
    await database.run({ sql, parameters: [Date.now()] })
  })
  await openRoutes(app, { name: 'ReportIssueScreen' })
  await app.byTestId('IssueName').fill('Ann')
  await app.byTestId('IssueEmail').fill('ann@site.example')
  await app.byTestId('IssueDescription').fill('The tester stops')
  await app.byTestId('IssueLog').click()
  await app.byTestId('IssueSubmit').click()
  // The wait starts before the click, since a download that began earlier would go unnoticed.
  const downloading = app.page.waitForEvent('download')
  await app.byTestId('errOkBtn').click()
  const download = await downloading
  const archive = unzipSync(await readFile(await download.path()))
  const [content] = Object.values(archive)
  const { data } = Papa.parse<string[]>(strFromU8(content!))
  const minutes = data.flatMap(row => /minute (\d+)/.exec(row[3]!)?.[1] ?? []).map(Number)
  // Some time has passed since they were made.
  expect(minutes.slice(0, 2)).toEqual([1, 2])
  // Counting up from 1 without a gap, the last number equals the number of rows; a lost or doubled
  // row would break this.
  expect(minutes.length).toBe(minutes.at(-1))
  // Three days are 4320 minutes. The rows age while the test runs, so minute 4320 is already too
  // old, and a few more may drop out on a slow run.
  expect(minutes.length).toBeGreaterThan(4310)
  expect(minutes.length).toBeLessThan(4320)

  // This browser has no mail app: the user reads where to send the file, and loses nothing.
  await app.byTestId('PopupModal').getByText(download.suggestedFilename()).waitFor()
  await app.byTestId('errOkBtn').click()
  expect(await app.byTestId('IssueDescription').inputValue()).toBe('The tester stops')
})
