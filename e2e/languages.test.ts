/*
 * Changes the language of the app and checks what follows from it: the texts on the screens, the
 * start without a network or with a broken language file, the stored results, and the room that
 * longer words need. Expected texts come from the app's own language files, so a new translation
 * needs no change here. Several tests wait for the lang attribute of the document before they go
 * on, as the sign that a language has taken effect.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import german from '../src/i18n/languages/german.json'
import japanese from '../src/i18n/languages/japanese.json'
import { Inspector } from './inspector'
import { openHome, Results, Settings, simulateTesters } from './screens'
import { serve } from './server'
import { addStoredResults, type ResultKind } from './storedResults'
import { multimode, openRoutes, openTestHub } from './testScreens'

/** Phones have these letters; the browser of the tests has not. */
const letters: Record<string, [family: string, file: string]> = {
  Japanese: ['Noto Sans JP', 'noto-sans-jp/files/noto-sans-jp-japanese'],
  Chinese: ['Noto Sans SC', 'noto-sans-sc/files/noto-sans-sc-chinese-simplified'],
}

async function addLetters(page: Page, language: string): Promise<void> {
  // A language without an entry, such as German, leaves the family undefined, and nothing is
  // added.
  const [family, file] = letters[language] ?? []
  if (!family) return
  // The font travels inside the style sheet, so the page needs no address to load it from.
  const font = await readFile(`node_modules/@fontsource/${file}-400-normal.woff`, 'base64')
  const source = `url("data:font/woff;base64,${font}")`
  await page.addStyleTag({ content: `@font-face { font-family: "${family}"; src: ${source} }` })
}

const phone = { width: 360, height: 720 }

/** What the home screen says when it is first drawn after a start. */
async function recordFirstTexts(page: Page): Promise<() => Promise<string | undefined>> {
  // The script runs at the next load of the page, not in the one that is open, so it has to be
  // added before the restart it is meant to watch.
  await page.addInitScript(() => {
    const observer = new MutationObserver(() => {
      const home = document.querySelector<HTMLElement>('[data-testid=HomeScreen]')
      if (!home) return
      // Watching ends with the first home screen, so later drawings cannot replace the text that
      // was recorded.
      observer.disconnect()
      Object.assign(globalThis, { firstTexts: home.textContent })
    })
    observer.observe(document, { subtree: true, childList: true })
  })
  return () => page.evaluate(() => (globalThis as { firstTexts?: string }).firstTexts)
}

const languageOf = (page: Page) => page.evaluate(() => document.documentElement.lang)

test('a language takes effect at once on all screens, and stays without a network', async () => {
  const { address, stop } = await serve()
  const home = await openHome({ address })
  const { app } = home
  const { page } = app
  // After the server has stopped, the restart depends on the service worker and its cache, so the
  // worker has to be active first.
  await page.evaluate(() => navigator.serviceWorker.ready)
  const settings = await home.openSettings()
  await settings.chooseLanguage('German')
  await app.byTestId('Language').getByText(german.MobileAppComponent.LANGUAGE).waitFor()
  await page.getByRole('button', { name: german.ModalComponent.BACK, exact: true }).click()
  await home.tester.getByText(german.bleText.NOTESTERCONNECTED).waitFor()
  expect(await languageOf(page)).toBe('de')

  const isKept = () =>
    page.evaluate(async () => {
      const copies = await (await caches.open('app')).keys()
      return copies.some(({ url }) => url.includes('german'))
    })
  // The language file reaches the cache in its own time. Stopping the server earlier could leave
  // the restart without German.
  await expect.poll(isKept).toBe(true)
  await stop()
  const firstTexts = await recordFirstTexts(page)
  await app.restart()
  await home.tester.getByText(german.bleText.NOTESTERCONNECTED).waitFor()
  // The wait above would also pass if another language had shown for a moment; the recorded text
  // proves that German was there from the first drawing.
  expect(await firstTexts()).toContain(german.bleText.NOTESTERCONNECTED)
})

test('an app whose language cannot be loaded starts in English, and says so', async () => {
  // A service worker could answer from its cache, and the route set up below would never see the
  // request.
  const home = await openHome({ serviceWorkers: 'block' })
  const { app } = home
  const settings = await home.openSettings()
  await settings.chooseLanguage('German')
  await app.byTestId('Language').getByText(german.MobileAppComponent.LANGUAGE).waitFor()

  // The answer has status 200 but holds a page instead of JSON, as a network that wants a login
  // first would give. The app has to notice this by the content.
  await app.page.route(/german.*json/, route =>
    route.fulfill({ contentType: 'text/html', body: 'Log in' }),
  )
  await app.restart()
  await app.page.getByText('The language you chose cannot be loaded').waitFor()
  await home.tester.getByText('No Tester Connected').waitFor()
  expect(await languageOf(app.page)).toBe('en')

  // The failed load must not stick: once the file can be had again, choosing German works without
  // another restart.
  await app.page.unroute(/german.*json/)
  await home.openSettings()
  await settings.chooseLanguage('German')
  await app.byTestId('Language').getByText(german.MobileAppComponent.LANGUAGE).waitFor()
})

test('a test made in Japanese is stored as in English, and found in English again', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  const speak = async (language: string, tag: string) => {
    await openRoutes(app, { name: 'SettingScreen' })
    await new Settings(app).chooseLanguage(language)
    // The list is chosen from by name, the document marked by tag: "Japanese" has to lead to "ja"
    // before the test may go on.
    await app.page.waitForFunction(lang => document.documentElement.lang === lang, tag)
  }
  await hub.setReference('Loopback')
  await speak('Japanese', 'ja')
  await openRoutes(app, { name: 'Home_AutoTest' })
  const live = await hub.startAutoTest()
  await live.verdict.getByText(japanese.SummaryAutoTestScreen.PASS).waitFor()
  await live.save()
  await live.saved.waitFor()
  const stored = await hub.readResults()
  expect(stored).toMatchObject([{ Id: 'A-0001', TestStatus: 'Pass' }])
  // Any character outside the range from space to tilde fails here, so a single Japanese letter
  // anywhere in the stored results is found.
  expect(JSON.stringify(stored)).not.toMatch(/[^ -~]/)

  await speak('English', 'en')
  await openRoutes(app, { name: 'TestResult' })
  const results = new Results(app)
  await results.filter('Pass')
  await results.open('A-0001')
  await app.byTestId('TestVerdict').getByText('Pass').waitFor()
})

/**
 * German words are long. For pictures of all screens, also in another language:
 * APP_LANGUAGE=Russian npx vitest run --config vitest.e2e.config.ts e2e/languages.test.ts -t room
 */
test('each screen has room for longer texts', { timeout: 120_000 }, async () => {
  // One variable is read twice: `language` falls back to German, while APP_LANGUAGE stays
  // undefined unless it was set, and the inspector gets it that way.
  const { APP_LANGUAGE, APP_LANGUAGE: language = 'German' } = process.env
  const home = await openHome({ viewport: phone })
  const { app } = home
  await app.page.emulateMedia({ reducedMotion: 'reduce' })
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('MM-demo-tester')
  await home.tester.getByText('MM-demo-tester').waitFor()
  const kinds: ResultKind[] = ['bothDirections', 'copper', 'mpo']
  // One result of each kind, labelled A-0001 to A-0003, which the loop at the end opens in turn.
  await addStoredResults(app, { kinds, count: kinds.length })
  const settings = await home.openSettings()
  await settings.chooseLanguage(language)
  await addLetters(app.page, language)
  // The language has to be one other than English, or this wait runs into its timeout.
  await app.page.waitForFunction(() => document.documentElement.lang !== 'en')

  const inspector = new Inspector(app, [phone], APP_LANGUAGE)
  await inspector.lookAround('with a fiber tester')
  for (const label of ['A-0001', 'A-0002', 'A-0003']) {
    await openRoutes(app, { name: 'TestResult' })
    await app.byTestId('ResultRow').getByText(label).click()
    await app.byTestId('TestVerdict').waitFor()
    await inspector.lookAtResult(`TestResultShow with ${label}`)
  }
  // Faults are gathered over all screens and compared once at the end, so one run reports them
  // together.
  expect(inspector.faults).toEqual([])
})

test('the choices of a graph have room for their longest names, which are Russian', async () => {
  const { app } = await openHome({ viewport: phone })
  // With a single stored result, the row below can be clicked without naming its label.
  await addStoredResults(app, { kinds: ['mpo'], count: 1 })
  await openRoutes(app, { name: 'SettingScreen' })
  await new Settings(app).chooseLanguage('Russian')
  await app.page.waitForFunction(() => document.documentElement.lang === 'ru')
  await openRoutes(app, { name: 'TestResult' })
  await app.byTestId('ResultRow').click()
  await app.byTestId('TestVerdict').waitFor()
  const inspector = new Inspector(app, [phone])
  await inspector.lookAtResult('TestResultShow')
  expect(inspector.faults).toEqual([])
})
