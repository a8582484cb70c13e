/*
 * Runs tests on a page clock that the test moves by hand, so that limits and intervals of many
 * seconds pass at once.
 */
import { expect, test } from 'vitest'
import { multimode, openTestHub } from './testScreens'

test('a silent tester is given up after 15 s, with an explanation', async () => {
  const hub = await openTestHub(multimode)
  await hub.setReference('Loopback')
  // This must come before the test starts, because it replaces the timer function that the test
  // will use. The function it returns waits until the 15 s timer is set; moving the clock sooner
  // would not count towards it.
  const untilLimited = await hub.silenceTester()
  const live = await hub.startAutoTest()
  await live.progress.getByText('A-0001').waitFor()
  await untilLimited()
  await hub.app.page.clock.runFor(14_999)
  expect(await live.progress.isVisible()).toBe(true)
  await hub.app.page.clock.runFor(1)
  await live.acceptNotice('taking a long time')
  await hub.nextLabel.getByText('A-0001').waitFor()
  expect(await hub.readResults()).toEqual([])
})

test('a series tests and saves one cable after the other until it is stopped', async () => {
  const hub = await openTestHub(multimode)
  await hub.setReference('Loopback')
  const live = await hub.startSeries({ seconds: 20 })
  await live.saved.getByText('A-0002').waitFor()
  await hub.app.page.clock.runFor(20_000)
  await live.saved.getByText('A-0003').waitFor()
  const report = hub.app.page.waitForEvent('download')
  await Promise.all([report, live.stopSeries()])
  expect((await report).suggestedFilename()).toMatch(/\.csv$/)
  await hub.nextLabel.getByText('A-0003').waitFor()
  // Three intervals of 20 s: a series still running would save more than the two results expected
  // below.
  await hub.app.page.clock.runFor(60_000)
  expect(await hub.readResults()).toMatchObject([
    { Id: 'A-0001', TestStatus: 'Pass' },
    { Id: 'A-0002', TestStatus: 'Pass' },
  ])
})
