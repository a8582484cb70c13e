/*
 * Runs the app on a simulated phone, with its storage and its Bluetooth, and takes away what an
 * app likes to rely on: the power, the radio or the link to a tester. The tests prepare the page
 * with the simulation before the app opens, and then work through the same screens as a user. What
 * counts is what the app shows afterwards: the saved result, a new connection, or a notice in
 * place of a verdict.
 */
import { expect, test } from 'vitest'
import { Phone } from './phone'
import { PhoneRadio } from './phoneRadio'
import { copperTester, fiberTester } from './realTesters'
import { Home, openHome, pressOk } from './screens'
import { multimode, openTestHub, TestHub } from './testScreens'

test('in the Android shell a result that is told as saved outlasts a cut of the power', async () => {
  const phone = new Phone()
  const hub = await openTestHub(multimode, { prepare: phone.prepare })
  await hub.setReference('Loopback')
  const live = await hub.startAutoTest()
  await live.verdict.waitFor()
  await live.save()
  // The next name appears only when A-0001 has been saved. The power is cut right after, with no
  // time for anything that is still to be written.
  await live.saved.getByText('A-0002').waitFor()
  phone.disk.cutPower({ areNamesKept: false })

  await hub.app.restart()
  // The app has started anew, so the result can come only from what the disk has kept.
  const results = await new Home(hub.app).openResults()
  await results.rows.getByText('A-0001').waitFor()
  expect(phone.missing).toEqual([])
})

test('a phone finds a tester again that was lost unheard, with its Bluetooth or without', async () => {
  const [fiber, copper] = [fiberTester('MM-7'), copperTester('CU-2')]
  const around = new PhoneRadio([fiber, copper])
  // Wrapped in a function, so that the method keeps its object when it is called.
  const home = await openHome({ prepare: page => around.prepare(page) })
  const testers = await home.openTesters()
  await testers.connect(fiber.name)
  await home.tester.getByText('MM-7 (M)').waitFor()
  await around.switch(false)
  await home.tester.getByText('No Tester Connected').waitFor()

  // The app asks the user to switch Bluetooth on.
  await home.openTesters()
  await testers.connect(fiber.name)
  await home.tester.getByText('MM-7 (M)').waitFor()
  await around.loseLink(fiber.name)
  await home.openTesters()
  // The app has not heard of the loss and still takes the tester for connected, so the user
  // disconnects it before he connects again.
  await testers.disconnect()
  await testers.connect(fiber.name)
  await home.tester.getByText('MM-7 (M)').waitFor()

  await home.openTesters()
  await testers.connect(copper.name)
  await testers.acceptJob('Copper Test')
  await home.tester.getByText(copper.name).waitFor()
  expect(around.phone.missing).toEqual([])
})

test('no cable passes on the word of a tester that was lost unheard, and its user is told', async () => {
  const copper = copperTester('CU-2')
  const around = new PhoneRadio([copper])
  const home = await openHome({ prepare: page => around.prepare(page) })
  const { app } = home
  const testers = await home.openTesters()
  await testers.connect(copper.name)
  await testers.acceptJob('Copper Test')
  const hub = new TestHub(app, 'Copper Test')
  await hub.open()
  // The cable passes while the link is there. That earlier PASS is what must not be taken for a
  // new one later.
  await app.byTestId('CableCard').getByText('PASS').waitFor()
  await around.loseLink(copper.name)
  const live = await hub.startAutoTest()
  await app.page.getByText('Wiremap response timed out').waitFor()
  // The clock is taken over only now, after the first timeout has run in real time. From here on
  // the test moves the time itself.
  await app.page.clock.install()
  await live.startAgain()
  const notice = app.byTestId('PopupModal').getByText('is disconnected')
  // Goes on by one second at a time, so that the page can react in between, until the loss is
  // told.
  while (!(await notice.isVisible())) await app.page.clock.runFor(1000)
  // The notice has come in place of a verdict, not along with one.
  expect(await live.verdict.isVisible()).toBe(false)
  await pressOk(app)
  await app.byTestId('ConnectTester').click()
  await testers.connect(copper.name)
  await home.tester.getByText(copper.name).waitFor()
})
