import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome, pressOk } from './screens'
import { readFiles } from './storedFiles'
import { connectToTest, copper, multimode, readResults, simulateTests } from './testScreens'

const PROJECTS = 'Marvex/Projects'

/** Only managers lock projects. */
async function becomeManager(app: App): Promise<void> {
  await app.ask(async ({ keyValue }) => {
    const user_cloud_info = { isLocal: false, role: 'MANAGER', Email: 'ann@example.com' }
    const saved = { version: 1, state: { user_cloud_info, isUserLogin: true } }
    await keyValue.set('root:userInfo', JSON.stringify(saved))
  })
  await app.restart()
}

/** Of the project and its jobs. */
const readLocks = (app: App): Promise<Record<string, boolean>> =>
  app.ask(async ({ files }, project) => {
    const folders = (await files.list(project!)).filter(({ isFolder }) => isFolder)
    const records = [
      ['Port', `${project}/projectsettings.json`],
      ...folders.map(({ name, path }) => [name, `${path}/jobsettings.json`]),
    ]
    const read = async ([name, path]: string[]) =>
      [name, JSON.parse(await files.readText(path!)).Data.IsLock] as const
    return Object.fromEntries(await Promise.all(records.map(read)))
  }, `${PROJECTS}/Port`)

test('a building, from its first job to the archive and back, with what was thrown away', async () => {
  const home = await openHome()
  const { app } = home
  const read = (project: string) => readFiles(app, `${PROJECTS}/${project}`)
  const readTests = async (job: string) =>
    (await readResults(app, `${PROJECTS}/${job}`)).map(({ Id, TestStatus, Length }) => [
      Id,
      TestStatus,
      Length,
    ])

  const projects = await home.openProjects()
  const jobs = await projects.add('Harbour')
  await jobs.name('Cellar', 'Copper Test')
  await jobs.goBack()
  await jobs.choose('Add Job')
  await jobs.name('Riser', 'MM Fiber Certification')
  await jobs.goHome()

  // Each tester finds the job of its kind.
  const fiber = await simulateTests(home, { ...multimode, job: 'Riser' })
  await fiber.setReference('Loopback')
  const live = await fiber.startAutoTest()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  await live.goBack()
  await fiber.goHome()
  const testers = await home.openTesters()
  await testers.disconnect()
  await testers.goBack()
  const cables = await connectToTest(home, { ...copper, job: 'Cellar' })
  await cables.findCable('PASS')
  await cables.startAutoTest()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  await live.goBack()
  await cables.goHome()
  expect(await readTests('Harbour/Riser')).toEqual([['A-0001', 'Pass', 170.02]])
  expect(await readTests('Harbour/Cellar')).toEqual([['A-0001', 'Pass', expect.any(Array)]])

  // The app ends while it copies.
  const tested = await read('Harbour')
  await app.ask(async ({ files }) => {
    const { apply } = files
    files.apply = changes =>
      changes.some(change => 'move' in change) ? new Promise(() => {}) : apply(changes)
  })
  await home.job.click()
  await jobs.give('Copy', 'Riser', 'Shaft')
  await expect.poll(() => readTests('.copy/Shaft')).toHaveLength(1)
  await app.restart()
  await home.job.getByText('Cellar').waitFor()
  expect(await read('Harbour')).toEqual(tested)
  await expect.poll(() => read('.copy')).toEqual({})

  await home.job.click()
  await jobs.give('Copy', 'Riser', 'Shaft')
  await jobs.rows.getByText('Shaft').waitFor()
  expect(await readTests('Harbour/Shaft')).toEqual(await readTests('Harbour/Riser'))
  await jobs.give('Rename', 'Shaft', 'Roof')
  await jobs.rows.getByText('Roof').waitFor()
  await jobs.goBack()
  await projects.give('Rename', 'Harbour', 'Port')
  await projects.rows.getByText('Port').waitFor()
  expect(await read('Harbour')).toEqual({})
  for (const job of ['Roof', 'Riser', 'Cellar'])
    expect(await readTests(`Port/${job}`)).toHaveLength(1)

  await projects.goHome()

  await becomeManager(app)
  await home.openProjects()
  await projects.start('Lock / Unlock', 'Port')
  const areLocked = { Port: true, Cellar: true, Riser: true, Roof: true }
  await expect.poll(() => readLocks(app)).toEqual(areLocked)
  const locked = await read('Port')

  // The project in use cannot be archived.
  await projects.open('Local Default')
  await jobs.open('Copper Test')
  await jobs.goHome()
  await home.openProjects()
  await projects.archive('Port')
  await projects.rows.getByText('Port').waitFor({ state: 'detached' })
  expect(await read('Port')).toEqual({})
  await projects.unarchive('Port')
  expect(await read('Port')).toEqual(locked)

  await projects.open('Port')
  await jobs.start('Delete', 'Riser')
  await pressOk(app)
  await jobs.rows.getByText('Riser').waitFor({ state: 'detached' })
  expect(await read('Port/Riser')).toEqual({})
  await jobs.goHome()
  const bin = await (await home.openSettings()).openRecycleBin()
  await bin.open('Port')
  await bin.restore('Riser')
  expect(await read('Port')).toEqual(locked)
}, 120_000)
