// Ends the browser while the app saves the result of a test, and looks for what is missing.
import { expect, inject, test } from 'vitest'
import { App } from './app'
import { MortalBrowser, withProfile } from './kills'
import { Home, simulateTesters } from './screens'
import { connectToTest, multimode, type TestHub } from './testScreens'

const kills = Number(process.env.KILLS_WHILE_TESTING ?? 1)
/** After the verdict, when the app begins to save. */
const LONGEST_MS = 150

async function openHub({ page, context }: MortalBrowser): Promise<TestHub> {
  const app = new App(page, context)
  await page.goto(inject('address'))
  const home = new Home(app)
  const tour = app.byTestId('TourEnd')
  await tour.or(home.tester).first().waitFor()
  if (await tour.isVisible()) await tour.click()
  await simulateTesters(home)
  return connectToTest(home, multimode)
}

/** Answers the label whose result the app has told as saved. The next test is cut off. */
async function testUntilKilled(hub: TestHub, browser: MortalBrowser): Promise<string> {
  const label = await hub.readNextLabel()
  await hub.saveEachResult()
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.saved.waitFor()
  await live.startAgain()
  await live.progress.waitFor()
  await live.verdict.waitFor()
  await new Promise(resolve => setTimeout(resolve, Math.random() * LONGEST_MS))
  await browser.kill()
  return label
}

test(
  'what was told as saved outlives a kill, and no used label is offered',
  async () => {
    await withProfile(async profile => {
      const told: string[] = []
      while (true) {
        const browser = await MortalBrowser.start(profile)
        const hub = await openHub(browser)
        const used = (await hub.readResults()).map(({ Id }) => Id)
        expect(used).toEqual(expect.arrayContaining(told))
        expect(used).not.toContain(await hub.readNextLabel())
        if (told.length === kills) return browser.close()
        told.push(await testUntilKilled(hub, browser))
      }
    })
  },
  (kills + 1) * 60_000,
)
