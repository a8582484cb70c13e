import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome } from './screens'

/** The jobs whose settings wait for the cloud, the oldest first. */
const readQueued = (app: App): Promise<string[]> =>
  app.ask(async ({ files }) => {
    const entries = (await files.list('Marvex/QueueLogs')).filter(({ isFolder }) => !isFolder)
    const names = entries.map(({ path }) => path).sort()
    const texts = await Promise.all(names.map(path => files.readText(path)))
    return texts.map(text => JSON.parse(text).Data.Path.split('/').at(-2))
  })

test('a job goes to the cloud as soon as it is changed, and no other one in its place', async () => {
  const home = await openHome()
  const { app } = home
  const before = await readQueued(app)
  const jobs = await (await home.openProjects()).open('Local Default')
  await jobs.open('MM Fiber Certification')
  await app.byTestId('JobOperator').click()
  await app.byTestId('OperatorName').fill('Ann')
  await app.byTestId('errOkBtn').click()
  await app.byTestId('JobOperator').getByText('Ann').waitFor()
  // The app is closed before the user has left the screen.
  await app.restart()
  expect(await readQueued(app)).toEqual([...before, 'MM Fiber Certification'])

  await (await home.openProjects()).open('Local Default')
  await jobs.open('SM Fiber Certification')
  await jobs.goHome()
  await home.job.getByText('SM Fiber Certification').waitFor()
  expect(await readQueued(app)).toEqual([...before, 'MM Fiber Certification'])
})
