import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { loopReading } from '../src/measurement/multimodeFixture'
import { fromHex } from '../src/packets/deviceInfo'
import { simplexReadingFrame } from '../src/packets/instruments'
import { encodeDualEndedData, encodeLoopbackData } from '../src/packets/testData'
import { encodeCopperWiremap } from '../src/packets/wiremap'
import type { App } from './app'
import { copperTester, fiberTester, openAppBeside, tellSerialNumbers } from './realTesters'
import { type Home, pressOk } from './screens'

/**
 * Only the greatest length differs between the two cables. The 25 m cable has to stay within 50
 * and the 200 m one within 400, while both may have a resistance of 1 to 20.
 */
const cable = (max: number) => ({ length: { min: 0, max }, resistance: { min: 1, max: 20 } })
/**
 * Makes four limits from one pair, a lower and an upper one for each wavelength. With
 * 'setRefLossConfig', -60 and 0 it gives setRefLossConfig_LR850: -60, setRefLossConfig_UR850: 0,
 * and the same two for 1300.
 */
const range = (name: string, lower: number, upper: number) =>
  Object.fromEntries(
    [850, 1300].flatMap(wavelength => [
      [`${name}_LR${wavelength}`, lower],
      [`${name}_UR${wavelength}`, upper],
    ]),
  )
/**
 * One answer serves the copper and the fiber tests alike. The lengths that the last test expects
 * fit in here: 2.0 lies within 1 to 3, and 200.9 within 190 to 210.
 */
const configuration = {
  deviceType: 'MM',
  ...range('autoTestShortLengthConfig', 1, 3),
  ...range('autoTestLongLengthConfig', 190, 210),
  ...range('autotestShortLossConfig', 0, 1),
  ...range('autotestLongLossConfig', 0, 1),
  ...range('setRefLossConfig', -60, 0),
  copper_test_ranges: {
    Tvk2: {
      calibration: { '0_ohm': { min: 1, max: 50 }, '200_ohm': { min: 1000, max: 2000 } },
      auto_test: cable(50),
      auto_test_200: cable(400),
    },
  },
  TestConfigs: { calibrationTest: ['Tvk2'], autoTest25m: ['Tvk2'], autoTest200m: ['Tvk2'] },
}
/**
 * The app is given this document, and the copper test expects it back in the upload with the
 * results of the bench added. That is why it is spread into the expected value there.
 */
const document = {
  test_results: [
    { test: 'charger_status', description: 'Charger', pass: true },
    { test: 'ports', description: 'Ports', pass: true },
  ],
  summary: { passed: 2, failed: 0, skipped: 0, not_run: 0, overall_status: 'PASS' },
}

/** The maker's cloud, and what it is given. */
async function openCloud({ page }: App): Promise<Record<string, unknown>[]> {
  // The caller gets this array while it is still empty. The route fills it later, so the caller
  // must keep this very array and look into it once the app has uploaded.
  const uploads: Record<string, unknown>[] = []
  await page.route('https://cloud.marvex.example/**', async route => {
    const { pathname } = new URL(route.request().url())
    const answers: Record<string, unknown> = {
      '/getConfigurations': [configuration],
      '/getProductionTestJson': { success: true, jsonContent: document },
      '/addProductionTestJson': { success: true },
    }
    // Recorded before the answer goes out, so whatever the app does after a successful upload
    // finds it in the list.
    if (pathname === '/addProductionTestJson') uploads.push(route.request().postDataJSON())
    // The cloud is of another origin than the app's page, and without this header the browser
    // would not let the page read the answer.
    await route.fulfill({
      json: answers[pathname],
      headers: { 'access-control-allow-origin': '*' },
    })
  })
  return uploads
}

/**
 * Goes from the home screen to the scan for new devices. Two codes are asked for in turn, one for
 * the factory menu and one for the scan, and both times in the same text field, so the order of
 * these steps counts.
 */
async function openScan({ app }: Home): Promise<void> {
  await app.byTestId('SettingsBtn').click()
  await app.byTestId('FactoryMenu').click()
  await app.byTestId('generalModalTextInput1').fill('6284')
  await app.byTestId('generalOkBtn').click()
  await app.byTestId('tool-PreProdBleScanScreen').click()
  await app.byTestId('generalModalTextInput1').fill('8362')
  await app.byTestId('generalOkBtn').click()
}

/**
 * Each wire ends at the place where it began, so the near and the far side can share this list.
 */
const straight = [0, 1, 2, 3, 4, 5, 6, 7]
/**
 * Resistances are given in tenths: 50 is shown as 5.0. The capacitances grow with the length: 25 m
 * gives 1250, 1225, 1275 and 1250. They differ a little from pair to pair, yet the upload is
 * expected to have the same length for all four.
 */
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

/**
 * As small as a phone, so that the copper test can tell whether the bench scrolls its next step
 * into sight.
 */
const viewport = { width: 360, height: 740 }

test('a copper device comes to the bench, passes its tests and goes into the cloud', async () => {
  const name = 'CII-0042'
  const { home, around } = await openAppBeside({ viewport }, copperTester(name))
  const { app } = home
  const uploads = await openCloud(app)
  await tellSerialNumbers(app)
  await openScan(home)
  // The device is chosen before the click that starts the scan, so that the choice is ready when
  // the app asks for it.
  await around.choose(name)
  await app.byTestId('ScanDevices').click()
  await app.byTestId('DeviceRow').waitFor()
  await app.byTestId('DeviceRow').click()
  await app.byTestId('OverallStatus').getByText('PASS').waitFor()
  // Needs an element that is visible, as there is no box for a hidden one.
  const edges = async (testID: string) => {
    const { y, height } = (await app.byTestId(testID).boundingBox())!
    return { top: y, bottom: y + height }
  }
  // Measured once, since the button stays at the foot. The step is measured anew on each poll,
  // because the list may still be scrolling.
  const foot = await edges('uploadCopperTestData')
  // What comes next lies in sight.
  await expect
    .poll(async () => (await edges('step-copperCalibration')).bottom)
    .toBeLessThanOrEqual(foot.top)

  await around.report(name, '8800/8820', fromHex('0A004C04'.repeat(4)))
  // Runs one step from its row to its closed card. Any verdict but PASS lets the wait time out and
  // so fails the test. The card has to be closed before the next row is clicked.
  const run = async (step: string) => {
    await app.byTestId(`step-${step}`).click()
    await app.byTestId('CardVerdict').getByText('PASS').waitFor()
    await app.byTestId('SetRefTestResultCard_OK_Button').click()
  }
  await run('copperCalibration')
  await around.report(name, '8800/8822', cableOf(25, 50))
  // The step may start only when the app shows the new reading; otherwise it could judge an
  // earlier one. All four pairs have the same resistance, hence the first match.
  await app.byTestId('BenchWiremap').getByText('5.0').first().waitFor()
  await run('shortCopperCable')
  await around.report(name, '8800/8822', cableOf(200, 190))
  // 190 is shown as 19.0, just below the limit of 20. It also differs from the 5.0 of the short
  // cable, so the wait cannot end on the old reading.
  await app.byTestId('BenchWiremap').getByText('19.0').first().waitFor()
  await run('longCopperCable')
  await app.byTestId('uploadCopperTestData').click()
  // The app is back at its scan when the upload is done, so the list can be checked from here on.
  await app.byTestId('ScanDevices').waitFor()
  // Further fields are allowed within the upload, but the length of the array has to match: there
  // must be exactly one upload.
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

/** The operator finds the fiber device, which is then asked for all that its tests need. */
async function bring(device: ReturnType<typeof fiberTester>): Promise<Home> {
  const { home, around } = await openAppBeside({ viewport }, device)
  // The list of uploads is dropped, as the fiber tests end without one. The app still needs the
  // answers with the limits.
  await openCloud(home.app)
  await openScan(home)
  await around.choose(device.name)
  await home.app.byTestId('ScanDevices').click()
  await home.app.byTestId('DeviceRow').click()
  return home
}

test('a fiber device comes to the bench, and is let go before its operator leaves', async () => {
  const name = 'MM-104'
  const home = await bring(fiberTester(name))
  const { app } = home
  await app.byTestId('Retest').waitFor()
  await app.byTestId('Recalibrate').click()
  // The dark voltage of this one is not what new devices have.
  await pressOk(app)
  await app.byTestId('calibrate-dark').waitFor()
  // Earlier screens can stay in the page with a back button of their own, and a click on more than
  // one match fails.
  await app.byTestId('BackBtnClick').filter({ visible: true }).click()
  await app.byTestId('Retest').click()
  await app.byTestId('DeviceName').getByText(name).waitFor()
  await app.byTestId('Disconnect').click()
  await pressOk(app)
  // The message on the home screen shows that the device has really been let go, and not just that
  // the bench was left.
  await home.tester.getByText('No Tester Connected').waitFor()
})

/**
 * Serves twice: as the value that can be read at 6600/6646, and as the answer to a command at
 * 6600/6645.
 */
const simplexReading = simplexReadingFrame.encode({
  simplex_Status: 1,
  short_Opam_Gain1: 1,
  short_Opam_Gain2: 1,
  short_ADC_Count: 12_000,
  long_Opam_Gain1: 1,
  long_Opam_Gain2: 1,
  long_ADC_Count: 12_000,
  temperature: 0,
})

/** Through a cord of 2 m to itself, or through a cable of 200 m to another tester. */
const measure = (isLink: boolean, isReference: boolean): number[] => {
  // The counts are the same for a reference and for a measurement, so that only the delay tells
  // the two apart and next to no loss is found.
  const counts = { adc_Count_LongWL: 12_000, adc_Count_ShortWL: 12_000 }
  // The order counts: the counts replace those of the fixture. The time is taken anew for each
  // reading.
  const near = { ...loopReading, ...counts, timeStamp: Date.now() }
  // The length follows from how much the delay exceeds that of the reference. Here it is 60 - 50 =
  // 10, for which the last test expects 2.0 m; over the link it is 1050 - 50 = 1000, for which it
  // expects 200.9 m.
  if (!isLink) return encodeLoopbackData({ ...near, delay: isReference ? 50 : 60 })
  return encodeDualEndedData({
    ...near,
    delay: isReference ? 50 : 1050,
    temperature_Far: 160,
    adc_CountF_LongWL: 12_000,
    opampgain1F_LongWL: 10,
    opampgain2F_LongWL: 10,
    adc_CountF_ShortWL: 12_000,
    opampgain1F_ShortWL: 10,
    opampgain2F_ShortWL: 10,
    batteryStatus: 80,
    TiaGain_Far: 40_200,
  })
}

/** A multimode tester that measures in every way, and is charging. */
function newFiberTester(name: string): ReturnType<typeof fiberTester> {
  // What follows the spread replaces the values of the plain tester. Of the two battery values,
  // [244, 1] is 244 + 256 = 500 and [160, 15] is 160 + 15 * 256 = 4000, the current and the
  // voltage that the exported file must have.
  const tester = fiberTester(name)
  return {
    ...tester,
    values: {
      ...tester.values,
      '180F/9902': [244, 1],
      '180F/9905': [160, 15],
      '180F/2A1A': [1],
      '6600/6634': [],
      '6600/6646': simplexReading,
    },
    answer(target, command) {
      // The first byte tells what to do, the second how the fibers are connected. A call without a
      // command leaves both undefined and gets no answer.
      const [operation, setup] = command ?? []
      if (target === '6600/6645' && operation) return [['6600/6646', simplexReading]]
      if (target !== '6600/6601' || !command) return []
      // A setup of 2 is the link to another tester and is answered at 6600/6634, all others at
      // 6600/6613. An operation of 1 takes the reference. So [1, 2] gives a dual-ended reading
      // with a delay of 50.
      const isLink = setup === 2
      return [[isLink ? '6600/6634' : '6600/6613', measure(isLink, operation === 1)]]
    },
  }
}

/** 1 leads from the device back to it, 2 to another tester. */
const plug = (app: App, connectionType: 1 | 2) =>
  app.ask(async ({ ble }, connection) => {
    // Bound, because the method would lose its object when it is called on its own. Each call of
    // plug wraps the reader that the last one left, and the newest is asked first, so the latest
    // connection counts.
    const read = ble.read.bind(ble)
    ble.read = async (peripheral, service, characteristic) =>
      characteristic === '8822' ? [3, connection, 1] : read(peripheral, service, characteristic)
  }, connectionType)

test('a fiber device takes every step, and all that is known of it goes into a file', async () => {
  const name = 'MM-0042'
  const home = await bring(newFiberTester(name))
  const { app } = home
  await app.byTestId('Retest').click()
  const steps = app.page.getByTestId(/^step-/)
  // The list below is taken at once and without waiting, so the rows have to be there by now.
  await steps.first().waitFor()
  for (const row of await steps.all()) {
    const step = (await row.getAttribute('data-testid'))!
    // Changed before the click, so that the step finds the connection it needs from its very
    // start.
    await plug(app, step.includes('link') ? 2 : 1)
    await row.click()
    // Steps other than those for simplex and battery first ask something that has to be confirmed.
    if (!/simplex|battery/.test(step)) await pressOk(app)
    // The fault locator has no result card to close.
    if (!step.includes('faultLocator')) await app.byTestId('SetRefTestResultCard_OK_Button').click()
    // The mark in the row shows that the step is over, and only then may the connection change for
    // the next one.
    await row.getByRole('img', { name: 'PASS' }).waitFor()
  }
  // Waiting starts before the click, as the download could otherwise begin unheard.
  const downloading = app.page.waitForEvent('download')
  await app.byTestId('exportTestData').click()
  const file = await downloading
  expect(file.suggestedFilename()).toMatch(/^MM-0042_\d{4}-\d\d-\d\d_\d\d-\d\d-\d\d\.json$/)
  expect(JSON.parse(await readFile(await file.path(), 'utf8'))).toMatchObject({
    deviceInfo: { Name: name },
    setRefData: { TestStatus: 'Pass' },
    autoTestShortData: { TestStatus: 'Pass', Length: '2.0' },
    setRefDualEndData: { TestStatus: 'Pass' },
    autoTestDualEndLongData: { TestStatus: 'Pass', Length: '200.9' },
    simplexShortData: { TestStatus: 'Pass', Length: '2.0' },
    VFLInfo: 1,
    beforeChargingBatteryData: { BatteryDeviceChargingState: 1 },
    afterChargingBatteryData: { BatteryCurrent: 500, BatteryVoltage: 4000 },
    calibrationData: { SerialNumber: '' },
  })
  // Nobody has pressed Disconnect here: after the export the app lets the device go by itself.
  await home.tester.getByText('No Tester Connected').waitFor()
})
