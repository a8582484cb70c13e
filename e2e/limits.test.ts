import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome } from './screens'
import {
  automotive,
  copper,
  multimode,
  openRoutes,
  openTestHub,
  readJob,
  singleMode,
  type TestHub,
} from './testScreens'

/** The editor of the limits of the current job, as its details open it. */
class Limits {
  readonly name
  readonly alert
  constructor(readonly app: App) {
    this.name = app.byTestId('LimitRow').filter({ visible: true })
    this.alert = app.byTestId('PopupModal')
  }

  static async open(app: App): Promise<Limits> {
    await openRoutes(app, { name: 'ProfileDetailsScreen' })
    await app.byTestId('JobLimit').click()
    return new Limits(app)
  }

  field(name: string) {
    return this.app.page.getByRole('textbox', { name, exact: true })
  }

  /** The kind of the limit first, then what each further list has. */
  async choose(...rows: string[]): Promise<void> {
    await this.name.click()
    for (const row of rows) await this.press(row)
  }

  async press(name: string): Promise<void> {
    await this.app.page.getByRole('button', { name, exact: true }).click()
  }

  async save(): Promise<void> {
    await this.app.byTestId('SaveButton').click()
    await this.app.byTestId('JobLimit').waitFor()
  }

  async leave(): Promise<void> {
    await this.press('Back')
  }
}

async function testOnce(hub: TestHub, verdict: string): Promise<void> {
  const live = await hub.startAutoTest()
  await live.verdict.getByText(verdict, { exact: true }).waitFor()
  await live.save()
  await live.saved.waitFor()
}

test('a multimode link passes, and fails once its job has a lower limit', async () => {
  const hub = await openTestHub(multimode, { locale: 'de-DE' })
  const { app } = hub
  await hub.setReference('Loopback')
  await testOnce(hub, 'Pass')

  const limits = await Limits.open(app)
  await limits.name.getByText('TIA-568.3-E MultiMode REF Grade', { exact: true }).waitFor()
  expect(await limits.field('1300 nm').inputValue()).toBe('1,5')
  await limits.field('1300 nm').fill('0,25')
  await limits.field('No. of End Connector').fill('0')
  await limits.name.getByText('#TIA-568.3-E MultiMode REF Grade#').waitFor()
  await limits.leave()
  await app.byTestId('JobLimit').getByText('#TIA-568.3-E MultiMode REF Grade#').waitFor()
  expect(await readJob(app, multimode.job)).toMatchObject({
    Limit: { Name: '#TIA-568.3-E MultiMode REF Grade#', ShortLoss: 3, LongLoss: 0.25 },
    JobLimit: { NoOfEndConnector: 0, Type: 'Certification' },
  })

  await openRoutes(app, { name: 'Home_AutoTest' })
  await testOnce(hub, 'Fail')
  const long = { LossData: 0.59 }
  expect(await hub.readResults()).toMatchObject([
    { TestStatus: 'Pass', F1Long_MR_TestDetail: { ...long, Limit: 1.26 } },
    { TestStatus: 'Fail', F1Long_MR_TestDetail: { ...long, Limit: 0.04 } },
  ])
})

test('a single-mode link passes, and fails once its job has a low loss budget', async () => {
  const hub = await openTestHub(singleMode)
  await hub.setReference()
  await testOnce(hub, 'Pass')

  const limits = await Limits.open(hub.app)
  await limits.choose('Loss Budget')
  expect(await limits.field('1550 nm').inputValue()).toBe('3')
  await limits.field('1310 nm').click()
  await limits.press('1310 nm: -')
  await limits.field('1550 nm').fill('0.2')
  await limits.save()
  await openRoutes(hub.app, { name: 'Home_AutoTest' })

  await testOnce(hub, 'Fail')
  expect(await hub.readResults()).toMatchObject([
    { TestStatus: 'Pass' },
    {
      F1Short_MR_TestDetail: { Limit: '-', TestResult: 'Info' },
      F1Long_MR_TestDetail: { Limit: 0.2, TestResult: 'Fail' },
    },
  ])
})

test('an automotive link passes, and fails for an application that it is too long for', async () => {
  const hub = await openTestHub(automotive)
  await hub.setReference()
  await testOnce(hub, 'Pass')

  const limits = await Limits.open(hub.app)
  await limits.choose('Application', 'IEEE 802.3', '10GBASE-SR OM1')
  await hub.app.page.getByText('33 m', { exact: true }).waitFor()
  await limits.save()
  // This one suits the link, but the job does not get it.
  await Limits.open(hub.app)
  await limits.choose('Application', 'IEEE 802.3', '10GBASE-SR OM4')
  await limits.field('980 nm').waitFor()
  await openRoutes(hub.app, { name: 'Home_AutoTest' })

  await testOnce(hub, 'Fail')
  expect(await hub.readResults()).toMatchObject([
    { TestStatus: 'Pass', Length: 85.01 },
    { Length: 85.01, F1Short_MR_TestDetail: { Limit: 2.4, LossData: 0.53, TestResult: 'Fail' } },
  ])
})

test('a copper cable passes, and fails once its job has a lower limit', async () => {
  const hub = await openTestHub(copper)
  await hub.findCable('PASS')
  await testOnce(hub, 'Pass')
  const limits = await Limits.open(hub.app)
  await limits.field('Length (m) Enter a positive value').fill('30')
  await limits.save()
  await openRoutes(hub.app, { name: 'Home_AutoTest' })
  await hub.findCable('PASS')
  await testOnce(hub, 'Fail')
  // The simulated cables that pass are all longer.
  const outcomes = (await hub.readResults()).map(({ TestStatus }) => TestStatus)
  expect(outcomes).toEqual(['Pass', 'Fail'])
})

test('a limit that cannot be saved is not taken for the one of the job', async () => {
  const { app } = await openHome()
  const before = await readJob(app, multimode.job)
  await app.refuseSaves()
  const limits = await Limits.open(app)
  await limits.field('Splice Loss').fill('0.')
  await limits.leave()
  await app.byTestId('errOkBtn').click()
  // It can be mended at once.
  await app.page.locator('input:focus').fill('0.1')
  await limits.leave()
  await limits.alert.getByText('The job still has the old one').waitFor()
  await app.byTestId('errOkBtn').click()
  expect(await limits.field('Splice Loss').inputValue()).toBe('0.1')

  await limits.leave()
  await limits.alert.getByText('Exit').click()
  await app.byTestId('JobDetails').waitFor()
  expect(await readJob(app, multimode.job)).toEqual(before)
  await Limits.open(app)
  expect(await limits.field('Splice Loss').inputValue()).toBe('0.3')
})
