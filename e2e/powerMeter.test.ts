import { expect, test } from 'vitest'
import type { App } from './app'
import { fiberTester, openBeside } from './realTesters'
import { Home, pressOk } from './screens'
import { connectToTest, multimode, openTestHub, singleMode } from './testScreens'

/** The screen with the light source and the power meter of a tester. */
class Instruments {
  readonly power
  readonly loss
  readonly light
  constructor(readonly app: App) {
    this.power = app.byTestId('MeterPower')
    this.loss = app.byTestId('MeterLoss')
    this.light = app.byTestId('LightSourceSwitch')
  }

  static async open(app: App): Promise<Instruments> {
    await app.byTestId('btnlspmEnable').click()
    await app.byTestId('LightSource_PowerMeterScreen').waitFor()
    return new Instruments(app)
  }

  async startLight(): Promise<void> {
    await this.light.click()
    await pressOk(this.app)
    await this.light.getByText('Stop').waitFor()
  }

  async startMeter(): Promise<void> {
    await this.app.byTestId('PowerMeterSwitch').click()
    await this.app.byTestId('PowerMeterSwitch').getByText('Stop').waitFor()
  }

  async restartMeter(): Promise<void> {
    await this.app.byTestId('PowerMeterSwitch').click()
    await this.app.byTestId('PowerMeterSwitch').getByText('Start').waitFor()
    await this.startMeter()
  }

  /** While one wavelength is measured. */
  async measureBoth(): Promise<void> {
    await this.app.byTestId('meter-Auto').click()
    await pressOk(this.app)
  }

  async setReference(): Promise<void> {
    await this.app.byTestId('MeterSetReference').click()
    await this.loss.getByText('0.00').waitFor()
  }
}

/** The next fiber of a simulated tester loses more. What varies keeps the app's keys apart. */
const plugInWorseFiber = ({ page }: App) =>
  page.evaluate(() => {
    Math.random = () => 0.9 + (performance.now() % 1) / 1e6
  })

test('a level and its loss, on two testers in turn, each against its own reference', async () => {
  const { app } = await openTestHub(multimode)
  const first = await Instruments.open(app)
  await first.startLight()
  await first.startMeter()
  await first.power.getByText('-3.92').waitFor()
  await first.setReference()
  await plugInWorseFiber(app)
  await first.restartMeter()
  await first.loss.getByText('0.10').waitFor()

  await app.page.getByRole('button', { name: 'Home' }).click()
  const home = new Home(app)
  await connectToTest(home, singleMode)
  const second = await Instruments.open(app)
  expect(await second.light.textContent()).toBe('Start')
  await second.startMeter()
  await second.power.getByText('-4.02').waitFor()
  expect(await second.loss.textContent()).toBe('-')
  await second.setReference()

  await app.page.getByRole('button', { name: 'Home' }).click()
  await connectToTest(home, { ...multimode, isJobNew: true })
  const again = await Instruments.open(app)
  await again.startMeter()
  await again.loss.getByText('0.10').waitFor()

  await again.measureBoth()
  await app.byTestId('Auto-POWER-long').getByText('-3.89').waitFor()
})

test('a tester that is lost shows no light, and one that is found again says whether it has any', async () => {
  const tester = fiberTester('LAB 3')
  const { home, around } = await openBeside(tester)
  const { app } = home
  const connect = async () => {
    const testers = await home.openTesters()
    await around.choose(tester.name)
    await testers.scan()
    await testers.connect(tester.name)
    await home.tester.getByText('LAB 3 (M)').waitFor()
    await app.byTestId('AutotestBtn').click()
    return Instruments.open(app)
  }
  const instruments = await connect()
  await instruments.startLight()
  await around.loseLink(tester.name)
  await app.byTestId('PopupModal').getByText('is disconnected').waitFor()
  await pressOk(app)
  await app.byTestId('ConnectTester').waitFor()
  expect(await instruments.light.count()).toBe(0)

  await app.page.getByRole('button', { name: 'Home' }).click()
  const found = await connect()
  await found.light.getByText('Start').waitFor()
})
