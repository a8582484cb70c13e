import { gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { type App, openApp } from './app'
import { openHome, simulateTesters } from './screens'

/** How long the logo may be seen: its pause, and 2 s to get ready. */
const WARM_START_MS = 1500 + 2000

/** From opening the app to its home screen, by the page's own clock. */
async function measureStart(app: App): Promise<number> {
  await app.restart()
  await app.byTestId('HomeScreen').waitFor()
  return app.page.evaluate(() => performance.now())
}

test('a first start leads through the guided tour, later ones soon to the home screen', async () => {
  const app = await openApp()
  const tour = app.byTestId('GuidedTour')
  await tour.waitFor()
  const steps: string[] = []
  while (await tour.isVisible()) {
    steps.push(await tour.locator('p').innerText())
    await app.byTestId('TourNext').click()
  }
  expect(steps.slice(0, 4)).toEqual([
    'Click here to connect test device.',
    'Click here to perform test.',
    'Click here to create or manage Project.',
    'Click here to create or manage Job for the current Project.',
  ])
  // On a busy machine a start can be slow by chance, but not each time.
  const times: number[] = []
  do times.push(await measureStart(app))
  while (Math.min(...times) > WARM_START_MS && times.length < 3)
  expect(Math.min(...times)).toBeLessThan(WARM_START_MS)
  expect(await tour.count()).toBe(0)
})

/** Bytes as servers send them. Most phones on a building site have a slow network. */
const MOST_CODE = 390_000

test('the home screen comes with little code; what it does not show is loaded later', async () => {
  const scripts = new Set<string>()
  const { app } = await openHome({
    serviceWorkers: 'block',
    async prepare(page) {
      page.on('request', request => {
        if (request.url().endsWith('.js')) scripts.add(request.url())
      })
    },
  })
  const sizes = [...scripts].map(async address => {
    const script = await (await fetch(address)).arrayBuffer()
    return gzipSync(new Uint8Array(script)).length
  })
  const size = (await Promise.all(sizes)).reduce((sum, one) => sum + one, 0)
  expect(size).toBeGreaterThan(100_000)
  expect(size).toBeLessThan(MOST_CODE)

  await app.byTestId('StatisticsBtn').click()
  await app.byTestId('StatisticsView').getByText('Untested').waitFor()
})

/** All that the app has written, by path. */
const readFiles = (app: App) =>
  app.ask(async ({ files }) => {
    const contents: Record<string, string> = {}
    const readFolder = async (folder: string): Promise<void> => {
      for (const { path, isFolder } of await files.list(folder)) {
        if (isFolder) await readFolder(path)
        else contents[path] = await files.readText(path)
      }
    }
    await readFolder('')
    return contents
  })

test('a restart keeps settings and job, and makes the first data no second time', async () => {
  const home = await openHome()
  const { app } = home
  const settings = await home.openSettings()
  await settings.sound.click()
  await settings.close()
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('CU-demo-tester')
  await testers.acceptJob('Copper Test')
  await home.job.getByText('Copper Test').waitFor()

  const { 'Marvex/.settings.json': _, ...before } = await readFiles(app)
  expect(Object.keys(before)).toContain('Marvex/Projects/Local Default/Copper Test/Label.json')
  await app.restart()
  await home.job.getByText('Copper Test').waitFor()
  await home.tester.getByText('No Tester Connected').waitFor()
  expect(await readFiles(app)).toMatchObject(before)

  await home.openSettings()
  expect(await settings.sound.isChecked()).toBe(false)
  expect(await settings.demoMode.isChecked()).toBe(false)
})
