// Goes through the app as the manuals tell their readers to, and takes a picture of each step.
import { type App, openApp } from '../../e2e/app'
import { Home } from '../../e2e/screens'
import { addStoredResults } from '../../e2e/storedResults'
import {
  copper,
  drawTheSame,
  multimode,
  openRoutes,
  type Place,
  TestHub,
} from '../../e2e/testScreens'
import { Camera } from './camera'

/** An edition of the app, and where its build is served. */
interface Edition {
  /**
   * The documents look for an edition's pictures in a folder of this name.
   */
  name: string
  address?: string
}

/** Readers have real testers, whose app is not coloured. */
const uncoloured = '[class*=_demo_] { background: var(--screen) !important }'

/**
 * Starts a session of its own for each series of pictures, so no series depends on what another
 * left in the app. The view of 360 by 740 at a scale of 1.4 gives 504 by 1036 dots for a whole
 * screen.
 */
async function open({ name, address }: Edition) {
  const app = await openApp({
    viewport: { width: 360, height: 740 },
    // As many dots as the report engine puts on paper: others would blur, and need more room.
    deviceScaleFactor: 1.4,
    locale: 'en-GB',
    address,
    // With the clock set to one moment, the dates and times on the screens do not depend on the
    // day on which the manuals are made.
    prepare: page => page.clock.install({ time: new Date('2026-03-05T08:30:00') }),
  })
  // Screens that respect this setting skip their animations, so no picture catches one half way.
  await app.page.emulateMedia({ reducedMotion: 'reduce' })
  await app.page.addStyleTag({ content: uncoloured })
  await app.page.evaluate(drawTheSame)
  await app.byTestId('TourEnd').click()
  return { app, home: new Home(app), camera: new Camera(app, name) }
}

/**
 * Without "exact", Playwright accepts any button whose name contains the text, in upper or lower
 * case: "OK" would also find "Look".
 */
const button = ({ page }: App, name: string) => page.getByRole('button', { name, exact: true })

/** Finds the tester in the list of those that the demo mode simulates. */
async function connect(
  { app, home, camera }: Awaited<ReturnType<typeof open>>,
  place: Place,
  name: string,
) {
  // Fiber and copper both come through here, so an edition takes "home" twice under one name,
  // while the picture of the list gets its name from the caller.
  await camera.take('home', { press: home.tester, end: home.tester })
  // The demo mode has to be on before the list is opened, because the testers looked for there are
  // simulated ones.
  const settings = await home.openSettings()
  await settings.demoMode.click()
  await settings.close()
  const testers = await home.openTesters()
  const rows = app.byTestId('TesterRow')
  const row = rows.filter({ hasText: place.tester })
  await row.waitFor()
  const title = app.page.getByText('Available Testers')
  // The picture ends at the third row, so the list needs at least three testers.
  await camera.take(name, { press: row, start: title, end: rows.nth(2) })
  await testers.connect(place.tester)
  // The question about another job is expected only for places marked so; waiting for it elsewhere
  // would end in a timeout. Its picture is taken before the answer closes it.
  if (place.isJobNew) {
    const ok = app.byTestId('errOkBtn')
    await ok.waitFor()
    await camera.take('other-job', { press: ok, isDialog: true })
    await testers.acceptJob(place.job)
  }
  // The tester's name on the home screen shows that the connection stands; callers go on from
  // there.
  await home.tester.getByText(place.tester).waitFor()
}

/**
 * One unbroken walk from connecting to a finished test. Each picture shows the state that the
 * steps before it left, so a step can't be moved or dropped without a look at those after it.
 */
export async function pictureFiber(edition: Edition): Promise<void> {
  const session = await open(edition)
  const { app, home, camera } = session
  await connect(session, multimode, 'testers-fiber')
  await camera.take('home-job', { press: home.job, start: home.project, end: home.job })

  const jobs = await home.openJobs()
  await jobs.rows.first().waitFor()
  // Other screens may keep a hidden menu button in the page; the filter leaves the one that can be
  // pressed.
  await app.byTestId('MenuBtn').filter({ visible: true }).click()
  const adding = app.page.getByRole('menuitem', { name: 'Add Job' })
  // Taken while the menu is open, since the click on the next line leaves it.
  await camera.take('jobs', { press: adding, end: jobs.rows.nth(2) })
  await adding.click()
  await camera.take('add-job', { isDialog: true })
  // The hub below is opened by this same job name, so the two have to be changed together.
  await jobs.name('Riser 1', 'MM Fiber Certification')
  await camera.take('job-details', { end: button(app, 'Test Data') })
  await button(app, 'Home').click()

  const hub = new TestHub(app, 'Riser 1')
  await hub.open()
  // A locator searches anew at each use. The first click presses this button on the hub, the
  // second the one of the same name on the screen that follows.
  const reference = button(app, 'Set Reference')
  await camera.take('hub', { press: reference, start: reference, end: reference })
  await reference.click()
  await app.byTestId('Loopback').click()
  await camera.take('set-reference', { press: reference, end: reference })
  await reference.click()
  await app.byTestId('setRefPopupRightClick').click()
  const start = app.byTestId('btnAutoTest')
  await camera.take('auto-test', { press: start, start, end: start })
  const live = await hub.startAutoTest()
  // The verdict appears when the test has ended; a picture before that would show it still
  // running.
  await live.verdict.waitFor()
  const save = app.byTestId('TestSave')
  await camera.take('fiber-pass', { press: save, end: save })
}

/**
 * Unlike the fiber walk it creates no job but tests in the one that belongs to the simulated
 * copper tester.
 */
export async function pictureCopper(edition: Edition): Promise<void> {
  const session = await open(edition)
  const { app, camera } = session
  await connect(session, copper, 'testers-copper')
  const hub = new TestHub(app, copper.job)
  await hub.open()
  await app.byTestId('CableCard').getByText('PASS').waitFor()
  await camera.take('copper-hub', { end: app.byTestId('CableCard') })
  const live = await hub.startAutoTest()
  await live.verdict.waitFor()
  const save = app.byTestId('TestSave')
  await camera.take('copper-pass', { press: save, end: save })
}

export async function pictureResults(edition: Edition): Promise<void> {
  const { app, home, camera } = await open(edition)
  // No tester is connected here: the results are put straight into the app's storage. Those opened
  // below by their ids have to be among them, so the counts can't be lowered freely.
  await addStoredResults(app, { kinds: ['bothDirections'], count: 8 })
  await addStoredResults(app, { kinds: ['copper'], count: 5, job: copper.job })
  const results = await home.openResults()
  await results.open('A-0007')
  await app.page.getByRole('tab', { name: 'Loss' }).click()
  const margin = app.page.getByRole('row').last()
  // The two dots select the parent of the verdict, so the picture begins with the element around
  // it.
  await camera.take('fiber-fail', { start: app.byTestId('TestVerdict').locator('..'), end: margin })
  await button(app, 'Back').click()
  await app.byTestId('MenuBtn').filter({ visible: true }).click()
  const report = app.page.getByRole('menuitem', { name: 'Report' })
  await camera.take('results', { press: report, end: results.rows.nth(3) })
  await report.click()
  await app.page.getByText('Select All').click()
  const go = button(app, 'Report')
  await camera.take('selection', { press: go, start: results.rows.nth(4), end: go })
  await go.click()
  const ok = button(app, 'OK')
  await camera.take('report', { press: ok, isDialog: true })

  // The report's OK is only pictured and not pressed; the change of route leaves the dialog
  // behind.
  await openRoutes(app, { name: 'NewHomeScreen' })
  const jobs = await home.openJobs()
  // The failed cable was stored under the copper job, so that job is opened before the results
  // are.
  await jobs.open(copper.job)
  await openRoutes(app, { name: 'NewHomeScreen' })
  const cables = await home.openResults()
  await cables.open('A-0004')
  const wires = app.byTestId('WiremapPicture')
  await camera.take('copper-fail', { start: wires, end: wires })
}

export async function pictureSettings(edition: Edition): Promise<void> {
  const { app, home, camera } = await open(edition)
  await home.openSettings()
  await camera.take('settings', { end: app.byTestId('PrinterSetup') })
  const help = app.byTestId('HelpMenu')
  // The help entry has to be in view before the camera takes its part of the screen.
  await help.scrollIntoViewIfNeeded()
  await camera.take('help', { press: help, start: app.page.getByText('Mobile App') })
  const backup = app.byTestId('StorageBackup')
  // Goes to the storage screen directly, with the home screen given as the route before it.
  await openRoutes(app, { name: 'NewHomeScreen' }, { name: 'AppStorage' })
  await camera.take('backup', { press: backup, end: app.byTestId('StorageRestore') })
}
