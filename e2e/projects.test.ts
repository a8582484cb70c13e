import { expect, test } from 'vitest'
import { Home, openHome } from './screens'
import { findShared, multimode, openRoutes, openTestHub, readResults } from './testScreens'

const PROJECTS = 'Marvex/Projects'

test('a project is copied with its results, worked with and renamed', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  // The project that every user has cannot be copied.
  await app.ask(({ files }, root) => files.copy(`${root}/Local Default`, `${root}/Tower`), PROJECTS)
  await openRoutes(app, { name: 'NewHomeScreen' })

  const home = new Home(app)
  const projects = await home.openProjects()
  // A look at the project that is in use is no choice of another job.
  const jobs = await projects.open('Local Default')
  await jobs.current.getByText(multimode.job).waitFor()
  await jobs.goBack()
  await projects.give('Copy', 'Tower', 'Tower 2')
  await projects.search('tow')
  await projects.rows.getByText('Tower 2').waitFor()
  expect(await projects.rows.allInnerTexts()).toEqual(['Tower', 'Tower 2'])
  await projects.open('Tower 2')
  await jobs.current.waitFor()
  await jobs.goHome()
  await home.project.getByText('Tower 2').waitFor()

  await home.openProjects()
  await projects.give('Rename', 'Tower 2', 'Tower')
  await projects.alert.getByText('Please enter a Unique Project name.').waitFor()
  await projects.answer('Harbour')
  await projects.rows.getByText('Harbour').waitFor()
  await projects.goHome()
  await home.project.getByText('Harbour').waitFor()

  const folders = await app.ask(({ files }, root) => files.list(root), PROJECTS)
  expect(folders.map(({ name }) => name)).toEqual(['Harbour', 'Local Default', 'Tower'])
  const [original] = await hub.readResults()
  const copies = await readResults(app, `${PROJECTS}/Harbour/${multimode.job}`)
  const { ProjectProfileDetail } = copies[0]!
  expect(copies).toEqual([{ ...original, ProjectProfileDetail }])
  // A result tells of the test, and that was not in the renamed project.
  expect(ProjectProfileDetail.Project.Name).toBe('Tower 2')
})

test('a series goes on while its project is renamed, and its results stay together', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  await hub.setReference('Loopback')
  const job = (project: string) => `${PROJECTS}/${project}/${multimode.job}`
  await app.ask(({ files }, [from, to]) => files.copy(from, to), [
    job('Local Default'),
    job('Tower'),
  ] as const)
  await openRoutes(app, { name: 'NewHomeScreen' })
  const home = new Home(app)
  const projects = await home.openProjects()
  const jobs = await projects.open('Tower')
  await jobs.open(multimode.job)
  await jobs.goHome()
  await home.project.getByText('Tower').waitFor()
  const live = await hub.startSeries({ seconds: 20 })
  await live.saved.getByText('A-0002').waitFor()
  await projects.goHome()
  await (await home.openSettings()).close()

  await home.openProjects()
  // The second result waits for the phone's position.
  await app.ask(async ({ permissions }) => {
    permissions.check = () => new Promise(() => {})
  })
  await app.page.clock.runFor(20_000)
  await projects.give('Rename', 'Tower', 'Harbour')
  await projects.rows.getByText('Harbour').waitFor()
  await live.goBack()
  await home.project.getByText('Harbour').waitFor()
  const labels = async () => (await readResults(app, job('Harbour'))).map(({ Id }) => Id)
  await expect.poll(labels).toEqual(['A-0001', 'A-0002'])
  await app.page.clock.runFor(25_000)
  await expect.poll(labels).toEqual(['A-0001', 'A-0002', 'A-0003'])
  const folders = await app.ask(({ files }, root) => files.list(root), PROJECTS)
  expect(folders.map(({ name }) => name)).toEqual(['Harbour', 'Local Default'])
})

test('of 5,000 projects only those in sight are drawn, and none is missing while they scroll', async () => {
  const home = await openHome()
  const { app } = home
  const shared = await findShared(app)
  await shared.evaluate(all => {
    const payload = Array.from({ length: 5000 }, (_, index) => ({ Name: `Project ${index}` }))
    const store = all.find(record => 'replaceReducer' in record) as {
      dispatch(action: object): void
    }
    store.dispatch({ type: 'SET_ALL_PROJECT_PROFILE_DATA', payload })
  })
  // What the app knows from before is shown when the projects cannot be read.
  await app.ask(async ({ files }) => {
    files.list = () => Promise.reject(new Error('EIO'))
  })
  const projects = await home.openProjects()
  await projects.rows.getByText('Project 7', { exact: true }).waitFor()
  const { gaps, mostDrawn } = await app.byTestId('projList').evaluate(async list => {
    const found = { gaps: [] as number[], mostDrawn: 0 }
    for (let place = 0; place < list.scrollHeight - 3000; place += 3000) {
      list.scrollTop = place
      await new Promise(requestAnimationFrame)
      const rows = [...list.querySelectorAll('li')].map(row => row.getBoundingClientRect())
      const { top, bottom } = list.getBoundingClientRect()
      if (rows[0]!.top > top + 1 || rows.at(-1)!.bottom < bottom) found.gaps.push(place)
      found.mostDrawn = Math.max(found.mostDrawn, rows.length)
    }
    return found
  })
  expect(gaps).toEqual([])
  expect(mostDrawn).toBeLessThan(50)
  await projects.search('4999')
  await expect.poll(() => projects.rows.allInnerTexts()).toEqual(['Project 4999'])
})

test('a job that has lost its file makes way for another one, says so, and can be restored', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  const folder = `${PROJECTS}/Tower/Riser`
  await app.ask(
    async ({ files }, [from, to]) => {
      await files.copy(from!, to!)
    },
    [`${PROJECTS}/Local Default/${multimode.job}`, folder],
  )
  await openRoutes(app, { name: 'NewHomeScreen' })
  const home = new Home(app)
  const jobs = await (await home.openProjects()).open('Tower')
  await jobs.current.getByText('Riser').waitFor()
  await jobs.goHome()
  await home.job.getByText('Riser').waitFor()

  await app.ask(({ files }, file) => files.remove(file!), `${folder}/jobsettings.json`)
  await app.restart()
  const notice = app.byTestId('PopupModal')
  await notice.getByText(`Tests now go to ${multimode.job} in Local Default.`).waitFor()
  await app.screenshot('lost job')
  await notice.getByText('Restore', { exact: true }).click()
  await home.job.getByText('Riser').waitFor()
  await notice.waitFor({ state: 'detached' })
  await app.restart()
  await home.job.getByText('Riser').waitFor()
})
