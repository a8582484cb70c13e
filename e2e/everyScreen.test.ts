/*
 * Walks through the app in one long session, lets the inspector look at one state after the other,
 * and compares the collected faults with an empty list only at the end. The steps build on each
 * other: stored results come first, then a fiber, a copper and an MPO tester, and a moved step
 * changes what the later ones find. After takeClock, hasten moves the page's time forward for
 * whatever takes the testers a while. The second test plants faulty elements in a page and
 * compares the exact sentences of findFaults.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './app'
import { findFaults } from './faults'
import { Inspector, untilStill } from './inspector'
import { Home, openHome, simulateTesters } from './screens'
import { addStoredResults, type ResultKind } from './storedResults'
import { openRoutes, TestHub } from './testScreens'
import { withMpo } from './withMpo'

// It takes longer with each new screen.
test('every screen can be read, hit and heard', { timeout: 300_000 }, async () => {
  const app = await openApp(withMpo)
  // This calms only what heeds the media query; other animations run on.
  await app.page.emulateMedia({ reducedMotion: 'reduce' })
  const inspector = new Inspector(app)
  await app.byTestId('GuidedTour').waitFor()
  await inspector.look('NewHomeScreen with its guided tour')
  await app.byTestId('TourEnd').click()
  const home = new Home(app)
  await app.byTestId('AutotestBtn').click()
  await inspector.look('NewHomeScreen with a notice')
  await app.byTestId('errCancelBtn').click()
  // The screen that asks for them then stays.
  await app.ask(async ({ permissions }) => {
    // The promise never settles, so whatever awaits a permission stays pending from here on.
    permissions.request = () => new Promise(() => {})
  })
  await inspector.lookAround('without a tester')

  const kinds: ResultKind[] = ['bothDirections', 'copper', 'mpo']
  await addStoredResults(app, { kinds, count: kinds.length, inspected: ['A-0001', 'B-0001'] })
  for (const label of ['A-0001', 'A-0002', 'A-0003', 'B-0001']) {
    // Each round opens the list anew, because the click on a row leaves it.
    await openRoutes(app, { name: 'TestResult' })
    await app.byTestId('ResultRow').getByText(label).click()
    await app.byTestId('TestVerdict').waitFor()
    await inspector.lookAtResult(`TestResultShow with ${label}`)
    // The steps below work the selector of fibers and the table of losses, which are looked at for
    // A-0003 alone.
    if (label !== 'A-0003') continue
    await app.byTestId('ResultTab-loss').click()
    await app.byTestId('MPOFiberNumberSelector').click()
    await inspector.look('TestResultShow with a list of fibers')
    // The list of fibers has to close before the button on the screen beneath it can be clicked.
    await app.page.keyboard.press('Escape')
    await app.byTestId('MPOLossDetails').getByTestId('ExpandCollapseButton').click()
    await inspector.look('TestResultShow with losses on the whole screen')
    await app.page.keyboard.press('Escape')
  }
  await openRoutes(app, { name: 'NewHomeScreen' })

  await inspector.takeClock()
  const hasten = async (awaited: Locator) => {
    // Moves the page's clock by 250 ms at a time and looks again after each step. The loop has no
    // limit of its own: if the element never shows, the test fails only at its timeout of 300 s.
    while (!(await awaited.isVisible())) await app.page.clock.runFor(250)
  }
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('MM-demo-tester')
  await hasten(home.tester.getByText('MM-demo-tester'))
  await inspector.lookAround('with a fiber tester')

  await app.byTestId('AutotestBtn').click()
  const hub = new TestHub(app, 'MM Fiber Certification')
  const inspection = await hub.inspect()
  await app.byTestId('FindProbe').click()
  await app.byTestId('KnownProbe').first().click()
  await inspector.look('FiberInspection with its probes')
  await app.byTestId('ConnectProbe').click()
  await hasten(inspection.picture)
  await inspector.look('FiberInspection with a picture')
  await inspection.find('PASS')
  await inspector.look('FiberInspection with a verdict')
  await app.byTestId('InspectionSave').click()
  await inspector.look('FiberInspection with its question')
  await app.byTestId('errCancelBtn').click()
  await inspection.goHome()

  await hub.setReference('Loopback')
  const fiber = await hub.startAutoTest()
  await hasten(fiber.verdict)
  await inspector.lookAtResult('TestScreen with a fiber result')
  await app.byTestId('TestSaveAs').click()
  await inspector.look('TestScreen with the sheet for another label')

  // Starts again from the home screen, whatever the sheet of the last look has left open.
  await openRoutes(app, { name: 'NewHomeScreen' })
  await home.openTesters()
  await app.byTestId('DisconnectTester').click()
  await inspector.look('BleScan with a question')
  await app.byTestId('errCancelBtn').click()
  await testers.connect('CU-demo-tester')
  // acceptJob answers this popup, so time is moved on until it is there.
  await hasten(app.byTestId('PopupModal'))
  await testers.acceptJob('Copper Test')
  await home.tester.getByText('CU-demo-tester').waitFor()
  await inspector.lookAround('with a copper tester')

  await home.openTesters()
  await testers.disconnect()
  await testers.connect('MPO-demo-tester')
  await hasten(app.byTestId('PopupModal'))
  await testers.acceptJob('MPO Fiber Certification')
  await home.tester.getByText('MPO-demo-tester').waitFor()
  await inspector.lookAround('with an MPO tester')

  await openRoutes(app, { name: 'Home_AutoTest' }, { name: 'SetReference' })
  await app.byTestId('btnSetRef').click()
  await hasten(app.byTestId('LastSetReference'))
  await inspector.look('SetReference with the levels of an MPO tester')
  await openRoutes(app, { name: 'Home_AutoTest' })
  await app.byTestId('btnWiremapMode').click()
  await app.byTestId('WiremapValues').waitFor()
  await inspector.look('Home_AutoTest with the values of an MPO cable')
  // The small size and the whole screen are chosen while the values show. Both have to last when
  // the next click on btnWiremapMode swaps the values for the map, which the last look takes in.
  await app.byTestId('segment-S').click()
  await app.byTestId('ExpandCollapseButton').click()
  await inspector.look('Home_AutoTest with small values on the whole screen')
  await app.byTestId('btnWiremapMode').click()
  await app.byTestId('WiremapMap').waitFor()
  await inspector.look('Home_AutoTest with a small map on the whole screen')

  // Comparing the whole list shows all faults of the walk at once, not just the first.
  expect(inspector.faults).toEqual([])
})

test('each kind of fault is found', async () => {
  const { app } = await openHome({ viewport: { width: 360, height: 740 } })
  // The app should be at rest before its screen is replaced, so that it doesn't draw over the
  // planted elements.
  await untilStill(app)
  await app.page.evaluate(() => {
    const faulty = document.createElement('div')
    // A faultless button: 60 by 48 px, black on white. In a style attribute the later declaration
    // wins, so a height of 40px written after it spoils just that one measure.
    const button = 'position: absolute; width: 60px; height: 48px; background: #fff; color: #000;'
    const text = 'font-size: var(--text-body);'
    // Text on a gradient is judged against each of its colours, and the weakest contrast counts:
    // #888 reaches only 1.25 on #ff6a4d, though it does better on white.
    faulty.setAttribute(
      'style',
      'position: absolute; inset: 0; z-index: 9; background: linear-gradient(#fff, #ff6a4d)',
    )
    // The elements are placed so that each shows one fault. One spans 200 to 260 px and Other
    // begins at 250, so they overlap by 10 px, yet One keeps 50 px to be hit, more than the 40 it
    // needs. The inner box of 130 px in one of 100 px gives the 30 px of scrolling.
    faulty.innerHTML = `
      <button style="${button} ${text} height: 40px">Low</button>
      <button style="${button} ${text} left: 80px; width: 30px">I</button>
      <button style="${button} ${text} left: 120px"></button>
      <button style="${button} ${text} left: 200px">One</button>
      <button style="${button} ${text} left: 250px; width: 90px">Other</button>
      <button style="${button} ${text} top: 60px">Under</button>
      <p style="position: absolute; top: 60px; width: 70px; height: 50px; background: #fff"></p>
      <button style="${button} ${text} top: 60px; left: 90px; opacity: 0.9">Pale</button>
      <p style="position: absolute; top: 120px; font-size: 11px">Tiny</p>
      <p style="position: absolute; top: 140px; font-size: 16px">Odd</p>
      <p style="position: absolute; top: 170px; ${text} color: #888">Grey</p>
      <p style="position: absolute; top: 600px; ${text} color: #c33">Red on its gradient</p>
      <p style="position: absolute; top: 200px; ${text} width: 60px; overflow: hidden; white-space: nowrap">Too long for it</p>
      <p style="position: absolute; top: 230px; ${text} width: 60px; background: #fff; white-space: nowrap">Longer than its box</p>
      <p style="position: absolute; top: 300px; ${text} width: 60px; overflow-wrap: anywhere">Unbreakable</p>
      <div style="position: absolute; top: 260px; width: 100px; overflow: auto"><div style="width: 130px; height: 9px"></div></div>
      <div aria-modal="true"></div>`
    // The app's own elements leave the page's screen here, or their faults could mix with the
    // planted ones.
    document.querySelector('[data-testid=HomeScreen]')!.closest('div')!.replaceChildren(faulty)
  })
  // Faults come in the order of the elements in the document. That of the focus is last, as it is
  // measured after all elements.
  expect(await findFaults(app)).toMatchInlineSnapshot(`
    [
      "button "Low" can be hit on 40 px of height",
      "button "I" can be hit on 30 px of width",
      "button has no name",
      "button "One" overlaps button "Other"",
      "button "Under" lies beneath p",
      "button "Pale" lets the background through",
      "p "Tiny" has a text of 11 px",
      "p "Odd" has a text size of its own, 16 px or 1.68 rem",
      "p "Grey" has a contrast of 1.25, not 4.5",
      "p "Red on its gradient" has a contrast of 1.81, not 4.5",
      "p "Too long for it" is cut off",
      "p "Longer than its box" runs out of p "Longer than its box"",
      "p "Unbreakable" breaks within "Unbreakable"",
      "div scrolls 30 px sideways",
      "div has not got the focus",
    ]
  `)
})
