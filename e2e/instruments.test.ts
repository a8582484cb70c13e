import { expect, test } from 'vitest'
import { copperTester, fiberTester, openBeside, tone } from './realTesters'
import { pressOk } from './screens'
import { TestHub } from './testScreens'

/** From the home screen to the one with the test button, with a tester that has just been found. */
async function openHub(tester: ReturnType<typeof copperTester>, job: string, isJobNew: boolean) {
  const { home, around } = await openBeside(tester)
  const testers = await home.openTesters()
  await around.choose(tester.name)
  await testers.scan()
  await testers.connect(tester.name)
  if (isJobNew) await testers.acceptJob(job)
  await home.tester.getByText(tester.name).waitFor()
  const hub = new TestHub(home.app, job)
  await hub.open()
  await hub.readNextLabel()
  const loseTester = async () => {
    await around.loseLink(tester.name)
    await home.app.byTestId('PopupModal').getByText('is disconnected').waitFor()
    await pressOk(home.app)
    await home.app.byTestId('ConnectTester').filter({ visible: true }).waitFor()
  }
  return { home, app: home.app, hub, loseTester }
}

test('a cord that would pass as a link fails as a cord, and none is tested without a tester', async () => {
  const { app, hub, loseTester } = await openHub(
    fiberTester('LAB 3'),
    'MM Fiber Certification',
    false,
  )
  await hub.setReference('Loopback')
  const link = await hub.startAutoTest()
  await link.verdict.getByText('Pass').waitFor()
  await link.save()
  await link.saved.waitFor()
  await link.goBack()

  const cord = await hub.startCordTest()
  await cord.verdict.getByText('Fail').waitFor()
  await cord.save()
  await cord.saved.waitFor()
  await cord.goBack()
  expect(await hub.readResults()).toMatchObject([
    { Id: 'A-0001', TestStatus: 'Pass', F1Short_MR_TestDetail: { LossData: 0.68 } },
    {
      Id: 'TRC_REF_CORD-01',
      TestStatus: 'Fail',
      F1Short_MR_TestDetail: { LossData: 0.68, Limit: 0.1 },
    },
  ])

  await app.byTestId('SaveButton').click()
  await app.byTestId('PopupModal').getByText('already used before').waitFor()
  await app.byTestId('errCancelBtn').click()
  await loseTester()
  expect(await app.byTestId('SaveButton').isDisabled()).toBe(true)
})

test('the next copper test measures with what a cable of known length has taught', async () => {
  const { home, app, hub, loseTester } = await openHub(copperTester('COMMS 2'), 'Copper Test', true)
  await hub.goHome()
  const jobs = await home.openJobs()
  const details = await jobs.open('Copper Test')
  const length = await details.openLengthConstants()
  await length.getByText('50.0 m').waitFor()
  await app.byTestId('KnownLength').fill('25')
  await app.byTestId('Measure').click()
  await length.getByText('25.0 m').waitFor()
  await app.byTestId('SaveConstants').click()
  await app.byTestId('JobDetails').waitFor()
  await details.openLengthConstants()
  await length.getByText('25.0 m').waitFor()
  await hub.goHome()

  await hub.open()
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.waitFor()
  const [result] = await hub.readResults()
  expect(result).toMatchObject({ Length: [25, 25, 25, 25], RawLength: [2500, 2420, 2480, 2450] })

  await live.goBack()
  await hub.goHome()
  await (await home.openJobs()).open('Copper Test')
  await details.openLengthConstants()
  await loseTester()
  await length.getByText('-', { exact: true }).waitFor()
  await app.byTestId('KnownLength').fill('25')
  await app.byTestId('Measure').click()
  await app.byTestId('PopupModal').getByText('No wiremap data received').waitFor()
})

test('a tone sounds on one pair until it is stopped, whatever the user does meanwhile', async () => {
  const tester = copperTester('COMMS 2')
  const tones: number[][] = []
  const { home, app, hub, loseTester } = await openHub(
    {
      ...tester,
      answer(target, bytes) {
        if (target === tone && bytes) tones.push(bytes)
        return tester.answer(target, bytes)
      },
    },
    'Copper Test',
    true,
  )
  const tool = app.byTestId('btnToneGenerator')
  const isMarked = (isOn: boolean) =>
    app.page.locator(`[data-testid=btnToneGenerator][aria-pressed=${isOn}]`).waitFor()
  const start = app.byTestId('ToneSwitch').getByText('Start')
  const stop = app.byTestId('ToneSwitch').getByText('Stop')
  await tool.click()
  await app.page.getByRole('radio', { name: '3-6' }).click()
  await start.click()
  await stop.waitFor()
  await hub.goBack()
  await isMarked(true)
  // The loop test would disturb the tone.
  await app.byTestId('CableVeil').waitFor()
  expect(await app.byTestId('btnLoopTest').isDisabled()).toBe(true)
  await hub.goHome()
  await hub.open()
  await isMarked(true)
  expect(tones).toEqual([[1, 1, 10]])

  await tool.click()
  await stop.click()
  await start.waitFor()
  expect(tones.at(-1)).toEqual([0, 1, 10])
  await hub.goBack()
  await isMarked(false)
  await app.byTestId('CableVeil').waitFor({ state: 'detached' })

  await tool.click()
  await start.click()
  await stop.waitFor()
  await loseTester()
  expect(await app.byTestId('ToneSwitch').count()).toBe(0)
  await hub.goBack()
  await isMarked(false)

  // It has never stopped.
  await hub.goHome()
  const testers = await home.openTesters()
  await testers.scan()
  await testers.connect(tester.name)
  await home.tester.getByText(tester.name).waitFor()
  await hub.open()
  await isMarked(true)
})
