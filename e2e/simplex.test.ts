import { expect, test } from 'vitest'
import { DeviceConfigurationType } from '../src/core/constants'
import { simplexReadingFrame } from '../src/packets/instruments'
import { hears } from '../src/testing/instruments/simplex/simplexFixture'
import type { App } from './app'
import { fiberTester, openBeside } from './realTesters'
import { pressOk } from './screens'
import { changeJob, multimode, TestHub } from './testScreens'

const READING = '6600/6646'

const [cords, fiber, bent] = [12_000, 11_000, 4000].map(count =>
  simplexReadingFrame.encode({ ...hears(count), temperature: 120 }),
) as [number[], number[], number[]]

/** A tester that hears the cords when it is asked. */
function simplexTester(name: string): ReturnType<typeof fiberTester> {
  const tester = fiberTester(name)
  return { ...tester, values: { ...tester.values, [READING]: cords } }
}

/** The screen on which a single fiber is certified. */
class SimplexScreen {
  readonly verdict
  readonly light
  readonly meter
  constructor(readonly app: App) {
    this.verdict = app.byTestId('TestVerdict')
    this.light = app.byTestId('SimplexLightSource')
    this.meter = app.byTestId('SimplexPowerMeter')
  }

  static async open(app: App): Promise<SimplexScreen> {
    await app.byTestId('btnsimplexEnable').click()
    await app.byTestId('SimplexFiberCableScreen').waitFor()
    return new SimplexScreen(app)
  }

  async start(): Promise<void> {
    await this.light.click()
    await pressOk(this.app)
    await this.light.getByText('Stop').waitFor()
    await this.meter.click()
    await this.meter.getByText('Stop').waitFor()
  }

  async setReference(): Promise<void> {
    await this.app.byTestId('SimplexSetReference').click()
    await pressOk(this.app)
    await this.app.byTestId('SimplexReferenceOk').click()
  }

  async typeLength(metres: number): Promise<void> {
    await this.app.byTestId('SimplexLength').fill(String(metres))
  }

  async save(): Promise<void> {
    await this.app.byTestId('SimplexSave').click()
  }
}

test('a single fiber is certified from each of its ends, the second time with a lost link', async () => {
  const near = simplexTester('LAB 3')
  const far = simplexTester('LAB 4')
  const { home, around } = await openBeside(near, far)
  const { app } = home
  await changeJob(app, multimode.job, { Configuration: DeviceConfigurationType.SIMPLEX })
  const hub = new TestHub(app, multimode.job)
  const openAt = async ({ name }: typeof near): Promise<SimplexScreen> => {
    const testers = await home.openTesters()
    await around.choose(name)
    await testers.scan()
    await testers.connect(name)
    await home.tester.getByText(`${name} (M)`).waitFor()
    await hub.open()
    const simplex = await SimplexScreen.open(app)
    await simplex.start()
    await around.report(name, READING, cords)
    await simplex.setReference()
    return simplex
  }

  const first = await openAt(near)
  await first.typeLength(85)
  await around.report(near.name, READING, bent)
  await first.verdict.getByText('Fail').waitFor()
  // Only every second reading is drawn.
  await around.report(near.name, READING, fiber)
  await around.report(near.name, READING, fiber)
  await first.verdict.getByText('Pass').waitFor()
  await first.save()
  await hub.nextLabel.getByText('A-0002').waitFor()

  await hub.goHome()
  const second = await openAt(far)
  await second.typeLength(85)
  await around.report(far.name, READING, fiber)
  await second.verdict.getByText('Pass').waitFor()
  await around.loseLink(far.name)
  await app.byTestId('PopupModal').getByText('is disconnected').waitFor()
  await pressOk(app)
  await second.light.getByText('Start').waitFor()
  expect(await second.meter.textContent()).toBe('Start')
  await second.save()
  await hub.nextLabel.getByText('A-0003').waitFor()

  const result = (label: string, Name: string) => ({
    Id: label,
    TestStatus: 'Pass',
    Length: 85,
    DeviceInfoDetail: { Name },
    F1Short_MR_TestDetail: { TestResult: 'Pass' },
    F1Long_MR_TestDetail: { TestResult: 'Pass' },
  })
  expect(await hub.readResults()).toMatchObject([
    result('A-0001', near.name),
    result('A-0002', far.name),
  ])
})
