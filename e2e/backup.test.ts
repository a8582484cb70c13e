import { copyFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { MortalBrowser, withProfile } from './kills'
import { openHome, openHomeIn, Projects } from './screens'
import { readFiles } from './storedFiles'
import { addStoredResults, readStoredResults } from './storedResults'
import { multimode, simulateTests, TestHub } from './testScreens'

test('a backup brings all results and settings to another phone', async () => {
  const home = await openHome()
  await addStoredResults(home.app, { count: 60, inspected: ['B-1'] })
  const settings = await home.openSettings()
  await settings.sound.click()
  const backup = await (await settings.openStorage()).saveBackup()
  expect(backup.name).toMatch(/^Marvex \d+-\d+-\d{4} [\w ]+ \d{13}\.zip$/)
  const saved = await readFiles(home.app, 'Marvex')

  const other = await openHome()
  await other.app.ask(({ files }) => files.write('Marvex/Projects/Mill/job.json', 'of this phone'))
  const others = await other.openSettings()
  const storage = await others.openStorage()
  const restarting = other.app.page.waitForEvent('load')
  await storage.restore(backup.path)
  await restarting
  // None of the projects that have come was opened here.
  const projects = new Projects(other.app)
  await projects.rows.getByText('Local Default').waitFor()
  await projects.goBack()
  await other.tester.waitFor()
  expect(await readFiles(other.app, 'Marvex')).toEqual(saved)
  expect(await readStoredResults(other.app)).toHaveLength(60)
  await other.openSettings()
  expect(await others.sound.getAttribute('aria-checked')).toBe('false')
})

const kills = Number(process.env.KILLS_WHILE_RESTORING ?? 3)
/** From the user's word until the data are replaced. */
const LONGEST_MS = 800

async function start(profile: string) {
  const browser = await MortalBrowser.start(profile)
  const home = await openHomeIn(browser)
  return { browser, app: home.app, home }
}

test('an app that is ended while it restores has all of the old data or all of the new', {
  timeout: (kills + 2) * 60_000,
}, async () => {
  await withProfile(async profile => {
    let { browser, app, home } = await start(profile)
    await addStoredResults(app, { count: 200 })
    const storage = async () => (await home.openSettings()).openStorage()
    const { path } = await (await storage()).saveBackup()
    const backup = `${profile}/backup.zip`
    await copyFile(path, backup)
    const restored = await readFiles(app, 'Marvex')
    await browser.close()

    const outcomes: string[] = []
    for (let kill = 0; kill < kills; kill++) {
      ;({ browser, app, home } = await start(profile))
      await app.ask(async ({ files }, text) => {
        for (let i = 0; i < 9; i++) await files.write(`Marvex/Projects/Late/${i}`, `${text}`)
      }, kill)
      const present = await readFiles(app, 'Marvex')
      await (await storage()).restore(backup)
      await new Promise(resolve => setTimeout(resolve, (LONGEST_MS * kill) / kills))
      await browser.kill()

      ;({ browser, app, home } = await start(profile))
      const found = await readFiles(app, 'Marvex')
      const isNew = !Object.keys(found).some(file => file.startsWith('Projects/Late/'))
      expect(found).toEqual(isNew ? restored : present)
      await expect.poll(() => app.ask(({ files }) => files.exists('Restore'))).toBe(false)
      outcomes.push(isNew ? 'new' : 'old')
      await browser.close()
    }
    if (process.env.KILLS_WHILE_RESTORING) console.log(outcomes.join())
  })
})

test('a test is saved while a backup is made, and outlives a kill', async () => {
  await withProfile(async profile => {
    const { browser, app, home } = await start(profile)
    const hub = await simulateTests(home, multimode)
    await hub.setReference('Loopback')
    const live = await hub.startSeries({ seconds: 20 })
    await live.saved.getByText('A-0002').waitFor()
    await hub.goHome()
    await (await home.openSettings()).openStorage()
    const beginning = app.ask(
      ({ files }) =>
        new Promise<void>(resolve => {
          files.readBytes = () => {
            resolve()
            // It takes for ever.
            return new Promise(() => {})
          }
        }),
    )
    await app.byTestId('StorageBackup').click()
    await beginning
    await app.page.clock.runFor(25_000)
    const labelsIn = async (tests: TestHub) => (await tests.readResults()).map(({ Id }) => Id)
    await expect.poll(() => labelsIn(hub)).toEqual(['A-0001', 'A-0002'])
    await browser.kill()

    const next = await start(profile)
    expect(await labelsIn(new TestHub(next.app, multimode.job))).toEqual(['A-0001', 'A-0002'])
    await next.browser.close()
  })
})
