import { expect, test } from 'vitest'
import type { App } from './app'
import { MortalBrowser, withProfile } from './kills'
import { Home, openHomeIn } from './screens'
import { addStoredResults } from './storedResults'
import { multimode, openRoutes, openTestHub } from './testScreens'

test('an app that is reset during a series of tests starts as a new one', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  await addStoredResults(app, { count: 5, project: 'Tower' })
  await hub.setReference('Loopback')
  const live = await hub.startSeries({ seconds: 20 })
  await live.saved.getByText('A-0002').waitFor()
  await openRoutes(app, { name: 'NewHomeScreen' })
  const home = new Home(app)
  await (await home.openSettings()).resetApp()
  await app.page.getByText('App has been reset successfully').waitFor()
  await app.byTestId('SplashScreen').waitFor()

  await home.tester.getByText('No Tester Connected').waitFor()
  await home.job.getByText(multimode.job).waitFor()
  expect(await listProjects(app)).toEqual(['Local Default'])
  expect(await hub.readResults()).toEqual([])
})

const kills = Number(process.env.KILLS_WHILE_RESETTING ?? 3)
/** After the user opened the question; the reset is over by then. */
const LONGEST_MS = 800

const listProjects = (app: App): Promise<string[]> =>
  app.ask(async ({ files }) => (await files.list('Marvex/Projects')).map(({ name }) => name))

/** Works in a project that a new app does not have. */
async function openTower(home: Home): Promise<void> {
  await home.app.ask(({ files }) =>
    files.copy('Marvex/Projects/Local Default', 'Marvex/Projects/Tower'),
  )
  const jobs = await (await home.openProjects()).open('Tower')
  await jobs.open(multimode.job)
  await jobs.goHome()
  await home.job.getByText(multimode.job).waitFor()
}

/** Answers whether the app has all its data; otherwise it has to be a new one. */
async function start(browser: MortalBrowser): Promise<{ home: Home; isOld: boolean }> {
  const home = await openHomeIn(browser)
  const { app } = home
  const projects = await listProjects(app)
  const isOld = projects.includes('Tower')
  expect(projects).toEqual(isOld ? ['Local Default', 'Tower'] : ['Local Default'])
  await home.project.getByText(isOld ? 'Tower' : 'Local Default').waitFor()
  await home.job.getByText(multimode.job).waitFor()
  // It would tell of a job that is lost.
  expect(await app.byTestId('PopupModal').count()).toBe(0)
  return { home, isOld }
}

test(
  'an app that is killed while it is reset has all its data or starts as a new one',
  async () => {
    await withProfile(async profile => {
      for (let killed = 0; ; killed++) {
        const browser = await MortalBrowser.start(profile)
        const { home, isOld } = await start(browser)
        if (killed === kills) return browser.close()
        if (!isOld) await openTower(home)
        const settings = await home.openSettings()
        // The browser may be gone before it answers.
        settings.resetApp().catch(() => {})
        await new Promise(resolve => setTimeout(resolve, Math.random() * LONGEST_MS))
        await browser.kill()
      }
    })
  },
  (kills + 1) * 60_000,
)
