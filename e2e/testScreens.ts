import type { JSHandle } from 'playwright-core'
import { expect } from 'vitest'
import { ActionFileType } from '../src/core/constants'
import type { AnyTestResult, ProjectProfileModel } from '../src/core/records'
import { checksumOf, convertJobToProfile } from '../src/storage/envelopes'
import type { App, OpenOptions } from './app'
import { type Home, openHome, simulateTesters } from './screens'

const PROJECT = 'Marvex/Projects/Local Default'

export interface Place {
  tester: string
  /** The job that the app takes for such a tester. */
  job: string
  /** Whether the app tells that it has gone over to the job. */
  isJobNew?: boolean
  /** In what the job differs from the one that every user has. */
  changes?: Partial<ProjectProfileModel>
}

export const multimode: Place = { tester: 'MM-demo-tester', job: 'MM Fiber Certification' }
export const singleMode: Place = {
  tester: 'SM-demo-tester',
  job: 'SM Fiber Certification',
  isJobNew: true,
}
export const automotive: Place = {
  tester: 'AT-demo-tester',
  job: 'AT Fiber Certification',
  isJobNew: true,
}
export const copper: Place = { tester: 'CU-demo-tester', job: 'Copper Test', isJobNew: true }

/**
 * Simulated testers draw their readings at random: from now on the same ones. What still varies keeps
 * the keys of the app's screens apart, which are drawn from 64 letters.
 */
export function drawTheSame(): void {
  const { random } = Math
  Math.random = () => 33 / 64 + (random() - 0.5) / 1e6
}

const settingsOf = (job: string) => `${PROJECT}/${job}/jobsettings.json`

/** What the job has on disk, as files speak of it. */
export const readJob = (app: App, job: string): Promise<Record<string, unknown>> =>
  app.ask(async ({ files }, path) => JSON.parse(await files.readText(path)).Data, settingsOf(job))

/** As if its user had set it up in this way. */
export async function changeJob(app: App, job: string, changes: object): Promise<void> {
  await app.ask(
    async ({ files }, [path, wanted]) => {
      const settings = JSON.parse(await files.readText(path))
      Object.assign(settings.Data, wanted)
      await files.write(path, JSON.stringify(settings))
    },
    [settingsOf(job), changes] as const,
  )
  await app.restart()
}

/** Connects a simulated fiber tester for the current job, as time goes by. */
export async function takeFiberTester(home: Home, job: string): Promise<TestHub> {
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect(multimode.tester)
  const hub = new TestHub(home.app, job)
  await hub.open()
  await hub.setReference()
  return hub
}

/** Begins with a new user, whose simulated testers all measure the same. */
export async function openTestHub(place: Place, options?: OpenOptions): Promise<TestHub> {
  const home = await openHome(options)
  if (place.changes) await changeJob(home.app, place.job, place.changes)
  return simulateTests(home, place)
}

/** From now on the simulated testers all measure the same. */
export async function simulateTests(home: Home, place: Place): Promise<TestHub> {
  const { page } = home.app
  await page.clock.install()
  await page.evaluate(drawTheSame)
  await simulateTesters(home)
  return connectToTest(home, place)
}

/** Connects a simulated tester and opens the screen with the test button. */
export async function connectToTest(home: Home, place: Place): Promise<TestHub> {
  const { app } = home
  const { tester, job, isJobNew } = place
  const testers = await home.openTesters()
  await testers.connect(tester)
  if (isJobNew) await testers.acceptJob(job)
  await home.tester.getByText(tester).waitFor()
  const hub = new TestHub(app, job)
  await hub.open()
  return hub
}

type Shared = Record<string, unknown>

/** Records that the app's modules share, for what only screens still to come will set. */
export const findShared = (app: App): Promise<JSHandle<Shared[]>> =>
  app.page.evaluateHandle(`(async () => {
    const links = [...document.querySelectorAll('link[rel=modulepreload]')]
    const modules = await Promise.all(links.map(({ href }) => import(href)))
    return modules.flatMap(Object.values).filter(value => value && typeof value === 'object')
  })()`)

interface OpenRoute {
  name: string
  params?: object
}

interface Navigation {
  reset(state: { index: number; routes: OpenRoute[] }): void
}

interface OpenPage {
  /** Until it is loaded anew. */
  shownRoutes?: Navigation
}

/** Opens screens without going through the app, the last one on top. */
export async function openRoutes(app: App, ...routes: OpenRoute[]): Promise<void> {
  const isKnown = await app.page.evaluate(() => 'shownRoutes' in globalThis)
  if (!isKnown) {
    const records = await findShared(app)
    await records.evaluate(shared => {
      const navigation = shared.find(record => 'resetRoot' in record) as unknown as Navigation
      ;(globalThis as OpenPage).shownRoutes = navigation
    })
  }
  await app.page.evaluate(opened => {
    const { shownRoutes } = globalThis as OpenPage
    shownRoutes?.reset({ index: opened.length - 1, routes: opened })
  }, routes)
}

/** What a job has on disk, the oldest first. */
export async function readResults(app: App, job: string): Promise<AnyTestResult[]> {
  const texts = await app.ask(async ({ files }, folder) => {
    if (!(await files.exists(folder))) return []
    const entries = await files.list(folder)
    return Promise.all(entries.map(({ path }) => files.readText(path)))
  }, `${job}/TestResults`)
  const results = texts.map(text => {
    const { Data, Checksum } = JSON.parse(text)
    if (checksumOf(Data) !== Checksum) throw new Error(`Not as the app has written it: ${text}`)
    return convertJobToProfile(text, ActionFileType.TESTRESULT).Data
  })
  return results.sort((left, right) => Number(left.TimeStamp) - Number(right.TimeStamp))
}

/** The screen with the test button. */
export class TestHub {
  readonly nextLabel
  constructor(
    readonly app: App,
    private readonly job: string,
  ) {
    this.nextLabel = app.byTestId('NextLabel')
  }

  /** From the home screen. */
  async open(): Promise<void> {
    await this.app.byTestId('AutotestBtn').click()
  }

  async readNextLabel(): Promise<string> {
    const label = this.nextLabel.filter({ hasText: /./ })
    return (await label.textContent())!
  }

  /** For another set-up than the job's, if one is given: the job then takes it over. */
  async setReference(setup?: 'Loopback' | 'Dual Ended'): Promise<void> {
    const { page } = this.app
    const button = page.getByRole('button', { name: 'Set Reference', exact: true })
    await button.click()
    await this.app.byTestId('SetReferenceScreen').waitFor()
    if (setup) await this.app.byTestId(setup).click()
    await button.click()
    await this.app.byTestId('setRefPopupRightClick').click()
  }

  async startAutoTest(): Promise<LiveTest> {
    await this.app.byTestId('btnAutoTest').click()
    return new LiveTest(this.app)
  }

  /** Saves what a test finds, after which the next label is the given one. */
  async testCable(next: string): Promise<void> {
    const live = await this.startAutoTest()
    await live.verdict.waitFor()
    await live.save()
    await live.saved.getByText(next).waitFor()
    await live.goBack()
    await this.nextLabel.getByText(next).waitFor()
  }

  /** Answers the label of what is saved. */
  async saveResult(): Promise<string> {
    const label = await this.readNextLabel()
    const live = await this.startAutoTest()
    await live.verdict.waitFor()
    await live.save()
    await live.saved.waitFor()
    return label
  }

  /** A simulated copper tester finds another cable every 15 s; two good ones differ in their length. */
  async findCable(...says: string[]): Promise<void> {
    const card = this.app.byTestId('CableCard')
    const isThere = async () => {
      const texts = says.map(text => card.getByText(text, { exact: true }).isVisible())
      return (await Promise.all(texts)).every(Boolean)
    }
    while (!(await isThere())) await this.app.page.clock.runFor(15_000)
  }

  /**
   * The tester never answers the next command, and time stands still. A usual answer takes 1 s. Answers
   * what waits until the test has its limit of 15 s.
   */
  async silenceTester(): Promise<() => Promise<void>> {
    const { page } = this.app
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
    const test = await page.evaluateHandle(() => {
      const wait = window.setTimeout
      const state = { isLimited: false }
      const forget = (work: () => void, ms?: number) => {
        if (ms === 15_000) state.isLimited = true
        return ms === 1000 ? 0 : wait(work, ms)
      }
      Object.assign(window, { setTimeout: forget })
      return state
    })
    const isLimited = () => test.evaluate(state => state.isLimited)
    return () => expect.poll(isLimited).toBe(true)
  }

  /** From now on results are saved by themselves. */
  async saveEachResult(): Promise<void> {
    const records = await findShared(this.app)
    await records.evaluate(shared => {
      for (const record of shared) if ('autoSave' in record) record.autoSave = 'ALL'
    })
  }

  /** Tests again and again, and saves each result. */
  async startSeries({ seconds }: { seconds: number }): Promise<LiveTest> {
    await this.saveEachResult()
    await openRoutes(this.app, { name: 'FactoryMenuScreen' })
    await this.app.byTestId('tool-AutomatedAutoTestScreen').click()
    await this.app.byTestId('TestInterval').fill(String(seconds))
    await this.app.byTestId('StartContinuousTest').click()
    return new LiveTest(this.app)
  }

  async inspect(): Promise<Inspection> {
    await this.app.byTestId('btnInspectionIcon').click()
    return new Inspection(this.app)
  }

  /** Tests a reference cord, which may lose so many dB, or what the app allows. */
  async startCordTest(): Promise<LiveTest> {
    await this.app.byTestId('btntrcEnable').click()
    await this.app.byTestId('SaveButton').click()
    return new LiveTest(this.app)
  }

  async goBack(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }

  async goHome(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Home' }).click()
  }

  readResults(): Promise<AnyTestResult[]> {
    return readResults(this.app, `${PROJECT}/${this.job}`)
  }
}

/** The screen of a running test and of its result. */
export class LiveTest {
  readonly progress
  readonly verdict
  readonly saved
  constructor(readonly app: App) {
    this.progress = app.byTestId('TestProgress')
    this.verdict = app.byTestId('TestVerdict')
    this.saved = app.byTestId('TestSaved')
  }

  /** The cables are swapped: the other direction can be tested. */
  async confirmSwap(): Promise<void> {
    await this.app.byTestId('ContinueTest').click()
  }

  async save(): Promise<void> {
    await this.app.byTestId('TestSave').click()
  }

  async startAgain(): Promise<void> {
    await this.app.byTestId('TestStart').click()
  }

  async stopSeries(): Promise<void> {
    await this.app.byTestId('TestStart').getByText('Stop').click()
  }

  async acceptNotice(text: string): Promise<void> {
    await this.app.byTestId('PopupModal').getByText(text).waitFor()
    await this.app.byTestId('errOkBtn').click()
  }

  async goBack(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }
}

/** The live picture of a probe, and what is found in it. */
export class Inspection {
  readonly status
  readonly picture
  readonly verdict
  constructor(readonly app: App) {
    this.status = app.byTestId('InspectionStatus')
    this.picture = app.byTestId('ProbePicture')
    this.verdict = app.byTestId('InspectionVerdict')
  }

  /** To the first probe in the list. */
  async connect(): Promise<void> {
    await this.app.byTestId('FindProbe').click()
    await this.app.byTestId('KnownProbe').first().click()
    await this.app.byTestId('ConnectProbe').click()
    await this.picture.waitFor()
  }

  async test(): Promise<void> {
    await this.app.byTestId('InspectionTest').click()
  }

  /** Simulated probes show another end face each time. */
  async find(verdict: 'PASS' | 'FAIL'): Promise<void> {
    for (;;) {
      await this.test()
      if ((await this.verdict.innerText()).trim() === verdict) return
      await this.goBack()
    }
  }

  async save(fiber: number, end: number): Promise<void> {
    await this.app.byTestId('InspectionSave').click()
    await this.app.byTestId(`SaveFiber${fiber}`).click()
    await this.app.byTestId(`SaveEnd${end}`).click()
    await this.app.byTestId('errOkBtn').click()
    await this.app.byTestId('InspectionSaved').waitFor()
  }

  /** From a result to the live picture. */
  async goBack(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }

  async goHome(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Home' }).click()
  }
}
