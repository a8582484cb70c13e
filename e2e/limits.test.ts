import { expect, test } from 'vitest'
import { openHome } from './screens'
import { multimode, readJob } from './testScreens'

test('a limit that cannot be saved is not taken for the one of the job', async () => {
  const home = await openHome()
  const { app } = home
  const details = await (await home.openJobs()).open(multimode.job)
  const before = await readJob(app, multimode.job)
  await app.refuseSaves()
  const limits = await details.openLimits()
  await limits.field('Splice Loss').fill('0.')
  await limits.leave()
  await app.byTestId('errOkBtn').click()
  // It can be mended at once.
  await app.page.locator('input:focus').fill('0.1')
  await limits.leave()
  await limits.alert.getByText('The job still has the old one').waitFor()
  await app.byTestId('errOkBtn').click()
  expect(await limits.field('Splice Loss').inputValue()).toBe('0.1')

  await limits.leave()
  await limits.alert.getByText('Exit').click()
  await app.byTestId('JobDetails').waitFor()
  expect(await readJob(app, multimode.job)).toEqual(before)
  await details.openLimits()
  expect(await limits.field('Splice Loss').inputValue()).toBe('0.3')
})
