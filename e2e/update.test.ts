/*
 * Plays the release of new versions by changing a served copy of the build while the app is open.
 * The service worker fetches a changed version and lets it wait; a later start runs it. The tests
 * look at this from two sides: what the page shows, and which files the cache named app holds. Two
 * tests block the service worker instead, so that requests reach the routes which spoil them.
 */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { openApp } from './app'
import { openHome, simulateTesters } from './screens'
import { serve } from './server'

/** The copies that the app keeps of a file; versions of it differ in the end of their names. */
const listCopies = (page: Page, name: string) =>
  page.evaluate(async name => {
    // This runs in the page, where nothing of the test's scope exists; hence the name is handed
    // over as an argument. Only paths are returned, as the address differs from one server to the
    // next.
    const keys = await (await caches.open('app')).keys()
    return keys.flatMap(({ url }) => (url.includes(name) ? new URL(url).pathname : []))
  }, name)

/** Serves a copy of the build that a test may change. */
async function serveCopy() {
  // Each caller gets a folder of its own, so edits leave dist and other tests untouched. The
  // server stops before its folder is deleted.
  const folder = mkdtempSync(join(tmpdir(), 'app-'))
  cpSync('dist', folder, { recursive: true })
  const { address, stop } = await serve(folder)
  onTestFinished(async () => {
    await stop()
    rmSync(folder, { recursive: true })
  })
  const edit = (file: string, pattern: RegExp, text: string) => {
    const path = join(folder, file)
    // Without the g flag a pattern changes its first match only. If nothing matches, the file is
    // written back as it was, and no error tells of it.
    writeFileSync(path, readFileSync(path, 'utf8').replace(pattern, text))
  }
  const remove = (name: string) => rmSync(join(folder, name), { recursive: true })
  /** As if a new version had other texts in a language. */
  const changeTexts = (language: string) => {
    // The ending has eight characters, like those it replaces, so the pattern below also finds a
    // name that was changed before.
    const name = `${language}-12345678.json`
    writeFileSync(join(folder, 'build', name), '{}')
    // The list of the service worker must name the new file. This also changes the worker's own
    // bytes, by which a browser recognises a new version.
    edit('serviceWorker.js', new RegExp(`${language}-[^/]{8}\\.json`, 'g'), name)
    return `/build/${name}`
  }
  return { address, edit, remove, changeTexts }
}

/**
 * A waiting worker is installed but not yet in charge. Until the first one is active, ready stays
 * pending, and so does this.
 */
const isFetched = (page: Page) =>
  page.evaluate(async () => !!(await navigator.serviceWorker.ready).waiting)

test('a new version is fetched in the background and runs from the next start on', async () => {
  const { address, edit } = await serveCopy()
  const app = await openApp({ address })
  const { page } = app
  // The first version has to be active before the files change; otherwise the changed files could
  // be installed as the first version.
  await page.evaluate(() => navigator.serviceWorker.ready)

  edit('index.html', /<title>.*<\/title>/, '<title>New version</title>')
  // A new title alone would go unnoticed, since the browser compares the worker's script and not
  // the page.
  edit('serviceWorker.js', /"index.html":"\w+"/, '"index.html":"changed"')
  await app.restart()
  // This start still comes from the old version, while the new one is being fetched.
  expect(await page.title()).toBe('Marvex')
  await expect.poll(() => isFetched(page)).toBe(true)

  await app.restart()
  await page.waitForFunction(() => document.title === 'New version')
  // Chromium at times lets files fail while the new version takes over; the page then tries again.
  app.problems.splice(0)
  const copies = await page.evaluate(async () => {
    const cache = await caches.open('app')
    return (await cache.keys()).filter(({ url }) => new URL(url).pathname === '/').length
  })
  // The start page of the old version must be gone, not kept beside the new one.
  expect(copies).toBe(1)
})

test('an app whose first file fails to load tries again by itself', async () => {
  const app = await openApp({ serviceWorkers: 'block' })
  // Only the first request fails, so the second try can succeed without help from the test.
  await app.page.route(/build\/index-/, route => route.abort(), { times: 1 })
  await app.restart()
  // Exactly one failure is expected. Taking it out of the list also leaves the list empty.
  expect(app.problems.splice(0)).toEqual(['Failed to load resource: net::ERR_FAILED'])
})

test('a new version brings the texts of the chosen language along, and no others', async () => {
  const { address, changeTexts } = await serveCopy()
  const home = await openHome({ address })
  const { page } = home.app
  const settings = await home.openSettings()
  await settings.chooseLanguage('German')
  await expect.poll(() => listCopies(page, '/german-')).toHaveLength(1)

  const changed = changeTexts('german')
  // Japanese changes as well but was never chosen: it shows that a changed text is not reason
  // enough to fetch it.
  changeTexts('japanese')
  await home.app.restart()
  // The old copy may still be there while the new version waits, so the list is not compared as a
  // whole.
  await expect.poll(() => listCopies(page, '/german-')).toContain(changed)
  expect(await listCopies(page, '/japanese-')).toEqual([])
})

test('a new version that waits for its start gets the texts of a language chosen meanwhile', async () => {
  const { address, changeTexts } = await serveCopy()
  const home = await openHome({ address })
  const { page } = home.app
  await page.evaluate(() => navigator.serviceWorker.ready)
  const changed = changeTexts('german')
  await home.app.restart()
  // The order matters: the new version has finished its installation before German is chosen, so
  // it cannot have taken these texts along then.
  await expect.poll(() => isFetched(page)).toBe(true)

  const settings = await home.openSettings()
  await settings.chooseLanguage('German')
  await expect.poll(() => listCopies(page, '/german-')).toContain(changed)
})

test('a running app keeps all its screens when its files are gone from the server', async () => {
  const { address, remove } = await serveCopy()
  const home = await openHome({ address })
  // An active worker does not yet have to serve this page. Once it controls the page, requests go
  // through it, and the files can be removed.
  await home.app.page.waitForFunction(() => navigator.serviceWorker.controller)
  remove('build')
  const settings = await home.openSettings()
  await settings.demoMode.waitFor()
})

test('a screen that could not be loaded can be tried again, with the tester still connected', async () => {
  const home = await openHome({ serviceWorkers: 'block' })
  const { app } = home
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('MM-demo-tester')
  await home.tester.getByText('MM-demo-tester').waitFor()

  // The route reads this at each request, so changing it later lets the next try through. Until
  // then the answer has status 200: the request succeeds, and only its content is wrong.
  let isLoggedIn = false
  // A network that asks for a log-in answers everything with its own page.
  await app.page.route(/ProjectListScreen/, route =>
    isLoggedIn ? route.continue() : route.fulfill({ contentType: 'text/html', body: 'Log in' }),
  )
  const projects = await home.openProjects()
  const retry = app.byTestId('LoadAgain')
  await retry.waitFor()
  isLoggedIn = true
  await retry.click()
  await projects.rows.first().waitFor()
  await projects.goHome()
  await home.tester.getByText('MM-demo-tester').waitFor()
})
