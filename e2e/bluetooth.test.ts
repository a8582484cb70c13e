import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { SERVICES_VALUES } from '../src/packets/services'
import { command, copperTester, fiberTester, openBeside } from './realTesters'
import { type Home, Testers } from './screens'
import type { Surroundings } from './surroundings'
import { TestHub } from './testScreens'

const { SET_REFERNCE_LOOPBACK, AUTO_TEST_LOOPBACK } = SERVICES_VALUES

// The names say nothing of the kind, or the wrong thing: a browser hides what testers advertise.
const fiber = fiberTester('LAB 3')
const copper = copperTester('COMMS 2')

/** From the list of testers. */
async function takeFiber(home: Home, around: Surroundings): Promise<TestHub> {
  const testers = new Testers(home.app)
  await around.choose(fiber.name)
  await testers.scan()
  await testers.connect(fiber.name)
  await home.tester.getByText('LAB 3 (M)').waitFor()
  await home.app.byTestId('AutotestBtn').click()
  const hub = new TestHub(home.app, 'MM Fiber Certification')
  await hub.setReference('Loopback')
  return hub
}

test('a fiber tester is chosen, lost and found again; its reference still counts and its result is saved', async () => {
  const { home, around } = await openBeside(fiber)
  const { app } = home
  const testers = await home.openTesters()
  await around.choose()
  await testers.scan()
  await testers.screen.getByText('then scan').waitFor()
  const hub = await takeFiber(home, around)

  await around.loseLink(fiber.name)
  await app.byTestId('PopupModal').getByText('is disconnected').waitFor()
  await app.byTestId('errOkBtn').click()
  await app.byTestId('ConnectTester').click()
  await testers.scan()
  await testers.connect(fiber.name)
  await home.tester.getByText('LAB 3 (M)').waitFor()
  await app.byTestId('AutotestBtn').click()
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  // 11,000 counts after a reference of 12,000, both with 5,120 counts of dark voltage in them.
  const F1Short_MR_TestDetail = { LossData: 0.68 }
  expect(await hub.readResults()).toMatchObject([
    { Id: 'A-0001', TestStatus: 'Pass', Length: 110.47, F1Short_MR_TestDetail },
  ])
})

test('a result that nobody has saved outlasts a reference and a test that are begun at the tester', async () => {
  const { home, around } = await openBeside(fiber)
  const { app } = home
  await home.openTesters()
  const hub = await takeFiber(home, around)
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  /** A tester tells that it begins, and later what it has measured. */
  const begin = async (operation: readonly number[], shown: Locator) => {
    const answer = () => fiber.answer(command, [...operation])
    await around.report(fiber.name, ...answer()[0]!)
    await shown.waitFor()
    await around.report(fiber.name, ...answer()[1]!)
  }

  await begin(SET_REFERNCE_LOOPBACK, app.byTestId('SetReferenceScreen'))
  await app.byTestId('setRefPopupRightClick').click()
  await live.verdict.getByText('Pass').waitFor()
  await hub.goHome()
  const question = app.byTestId('PopupModal').getByText('Test result data will be lost')
  await question.waitFor()
  await begin(AUTO_TEST_LOOPBACK, live.progress)
  await app.byTestId('TestLabel').getByText('A-0002').waitFor()
  await question.waitFor({ state: 'detached' })
  await live.save()
  await live.saved.getByText('A-0003').waitFor()
  expect(await hub.readResults()).toMatchObject([{ Id: 'A-0001' }, { Id: 'A-0002' }])
})

test('a copper tester takes the place of a fiber tester, and the cable that it finds is saved', async () => {
  const { home, around } = await openBeside(fiber, copper)
  const { app } = home
  const testers = await home.openTesters()
  await around.choose(fiber.name)
  await testers.scan()
  await testers.connect(fiber.name)
  await home.tester.getByText('LAB 3 (M)').waitFor()

  await home.openTesters()
  await around.choose(copper.name)
  await testers.scan()
  await testers.connect(copper.name)
  await testers.acceptJob('Copper Test')
  await home.tester.getByText(copper.name).waitFor()
  await app.byTestId('AutotestBtn').click()
  const hub = new TestHub(app, 'Copper Test')
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  expect(await hub.readResults()).toMatchObject([
    { Id: 'A-0001', TestStatus: 'Pass', Length: [50, 48.4, 49.6, 49] },
  ])
})
