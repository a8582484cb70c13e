import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome } from './screens'
import { multimode, openRoutes, openTestHub, readJob } from './testScreens'

/** The editor of the limits of the current job, as its details open it. */
class Limits {
  readonly name
  readonly alert
  constructor(readonly app: App) {
    this.name = app.byTestId('LimitRow')
    this.alert = app.byTestId('PopupModal')
  }

  static async open(app: App): Promise<Limits> {
    await openRoutes(app, { name: 'ProfileDetailsScreen' }, { name: 'Limits' })
    return new Limits(app)
  }

  field(name: string) {
    return this.app.page.getByLabel(name, { exact: true })
  }

  async leave(): Promise<void> {
    await this.app.page.getByRole('button', { name: 'Back' }).click()
  }
}

test('a link passes, and fails once its job has a lower limit', async () => {
  const hub = await openTestHub(multimode, { locale: 'de-DE' })
  const { app } = hub
  await hub.setReference('Loopback')
  const passed = await hub.startAutoTest()
  await passed.verdict.getByText('Pass').waitFor()
  await passed.save()
  await passed.saved.waitFor()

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
  const failed = await hub.startAutoTest()
  await failed.verdict.getByText('Fail').waitFor()
  await failed.save()
  await failed.saved.waitFor()
  const long = { LossData: 0.59 }
  expect(await hub.readResults()).toMatchObject([
    { TestStatus: 'Pass', F1Long_MR_TestDetail: { ...long, Limit: 1.26 } },
    { TestStatus: 'Fail', F1Long_MR_TestDetail: { ...long, Limit: 0.04 } },
  ])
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
