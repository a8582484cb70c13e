import { expect, test } from 'vitest'
import { fromHex } from '../src/packets/deviceInfo'
import { encodeCopperWiremap } from '../src/packets/wiremap'
import type { App } from './app'
import { copperTester, fiberTester, openAppBeside } from './realTesters'
import { type Home, pressOk } from './screens'

const cable = (max: number) => ({ length: { min: 0, max }, resistance: { min: 1, max: 20 } })
const configuration = {
  deviceType: 'MM',
  copper_test_ranges: {
    Tvk2: {
      calibration: { '0_ohm': { min: 1, max: 50 }, '200_ohm': { min: 1000, max: 2000 } },
      auto_test: cable(50),
      auto_test_200: cable(400),
    },
  },
  TestConfigs: { calibrationTest: ['Tvk2'], autoTest25m: ['Tvk2'], autoTest200m: ['Tvk2'] },
}
const document = {
  test_results: [
    { test: 'charger_status', description: 'Charger', pass: true },
    { test: 'ports', description: 'Ports', pass: true },
  ],
  summary: { passed: 2, failed: 0, skipped: 0, not_run: 0, overall_status: 'PASS' },
}

/** The maker's cloud, and what it is given. */
async function openCloud({ page }: App): Promise<Record<string, unknown>[]> {
  const uploads: Record<string, unknown>[] = []
  await page.route('https://cloud.marvex.example/**', async route => {
    const { pathname } = new URL(route.request().url())
    const answers: Record<string, unknown> = {
      '/getConfigurations': [configuration],
      '/getProductionTestJson': { success: true, jsonContent: document },
      '/addProductionTestJson': { success: true },
    }
    if (pathname === '/addProductionTestJson') uploads.push(route.request().postDataJSON())
    await route.fulfill({
      json: answers[pathname],
      headers: { 'access-control-allow-origin': '*' },
    })
  })
  return uploads
}

/** Browsers keep serial numbers from pages; the Android app does not. */
const tellSerialNumbers = (app: App) =>
  app.ask(async ({ ble }) => {
    const read = ble.read.bind(ble)
    ble.read = async (peripheral, service, characteristic) =>
      characteristic === '2A25' ? [67, 51, 48, 48] : read(peripheral, service, characteristic)
  })

async function openScan({ app }: Home): Promise<void> {
  await app.byTestId('SettingsBtn').click()
  await app.byTestId('FactoryMenu').click()
  await app.byTestId('generalModalTextInput1').fill('6284')
  await app.byTestId('generalOkBtn').click()
  await app.byTestId('tool-PreProdBleScanScreen').click()
  await app.byTestId('generalModalTextInput1').fill('8362')
  await app.byTestId('generalOkBtn').click()
}

const straight = [0, 1, 2, 3, 4, 5, 6, 7]
const cableOf = (metres: number, resistance: number) =>
  encodeCopperWiremap({
    status: 1,
    remoteId: 1,
    main: straight,
    remote: straight,
    short: straight.map(() => 8),
    resistances: Array(4).fill(resistance),
    capacitances: [50, 49, 51, 50].map(perMetre => perMetre * metres),
  })

const viewport = { width: 360, height: 740 }

test('a copper device comes to the bench, passes its tests and goes into the cloud', async () => {
  const name = 'CII-0042'
  const { home, around } = await openAppBeside({ viewport }, copperTester(name))
  const { app } = home
  const uploads = await openCloud(app)
  await tellSerialNumbers(app)
  await openScan(home)
  await around.choose(name)
  await app.byTestId('ScanDevices').click()
  await app.byTestId('DeviceRow').waitFor()
  await app.byTestId('DeviceRow').click()
  await app.byTestId('OverallStatus').getByText('PASS').waitFor()

  await around.report(name, '8800/8820', fromHex('0A004C04'.repeat(4)))
  const run = async (step: string) => {
    await app.byTestId(`step-${step}`).click()
    await app.byTestId('CardVerdict').getByText('PASS').waitFor()
    await app.byTestId('CardOk').click()
  }
  await run('copperCalibration')
  await around.report(name, '8800/8822', cableOf(25, 50))
  await app.byTestId('BenchWiremap').getByText('5.0').first().waitFor()
  await run('shortCopperCable')
  await around.report(name, '8800/8822', cableOf(200, 190))
  await app.byTestId('BenchWiremap').getByText('19.0').first().waitFor()
  await run('longCopperCable')
  await app.byTestId('uploadCopperTestData').click()
  await app.byTestId('ScanDevices').waitFor()
  expect(uploads).toMatchObject([
    {
      serialNumber: 'C300',
      jsonContent: {
        ...document,
        calibration_test: { status: 'PASS' },
        auto_test: { status: 'PASS' },
        auto_test_200: { status: 'PASS', pairs: Array(4).fill({ length: 200 }) },
      },
    },
  ])
})

test('a fiber device comes to the bench, and is let go before its operator leaves', async () => {
  const name = 'MM-104'
  const { home, around } = await openAppBeside({ viewport }, fiberTester(name))
  const { app } = home
  await openCloud(app)
  await openScan(home)
  await around.choose(name)
  await app.byTestId('ScanDevices').click()
  await app.byTestId('DeviceRow').click()
  await app.byTestId('Retest').waitFor()
  await app.byTestId('Recalibrate').click()
  // The dark voltage of this one is not what new devices have.
  await pressOk(app)
  await app.byTestId('calibrate-dark').waitFor()
  await app.byTestId('BackBtnClick').filter({ visible: true }).click()
  await app.byTestId('Retest').click()
  await app.byTestId('DeviceName').getByText(name).waitFor()
  await app.byTestId('Disconnect').click()
  await pressOk(app)
  await home.tester.getByText('No Tester Connected').waitFor()
})
