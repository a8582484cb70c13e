// Ends the browser while the app saves the result of a test, and looks for what is missing.
import { expect, test } from 'vitest'
import { MortalBrowser, withProfile } from './kills'
import { openHomeIn, simulateTesters } from './screens'
import { connectToTest, multimode, type TestHub } from './testScreens'

const kills = Number(process.env.KILLS_WHILE_TESTING ?? 1)
/** After the verdict, when the app begins to save. */
const LONGEST_MS = 150

async function openHub(browser: MortalBrowser): Promise<TestHub> {
  const home = await openHomeIn(browser)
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
