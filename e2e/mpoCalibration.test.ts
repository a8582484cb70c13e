import { expect, test } from 'vitest'
import { readTrunkFiber } from '../src/measurement/mpoFixture'
import type { App } from './app'
import { mpoTester, openAppBeside, tellSerialNumbers } from './realTesters'
import { type Home, openHome, simulateTesters, type Testers } from './screens'
import { withMpo } from './withMpo'

/** A cloud that can be read only: nothing of simulated testers belongs there. */
const openCloud = (app: App) =>
  app.ask(async platform => {
    const range = { min: -6, max: 0 }
    const readings = [1310, 1550].map(wavelength => ({ channel: 1, wavelength, dBm: -3.5 }))
    const collections: Record<string, Record<string, Record<string, unknown>>> = {
      mpoCalibrationRange: { 'shortWavelength-1310': range, 'longWaveLength-1550': range },
      mpoGoldenDevices: { G1: { readings } },
    }
    const documents = {
      read: async (collection: string, id: string) => collections[collection]?.[id],
      list: async (collection: string) =>
        Object.entries(collections[collection] ?? {}).map(([id, fields]) => ({ id, fields })),
    }
    platform.cloudDatabase = { open: () => documents as never }
  })

async function openMpoTools(home: Home): Promise<void> {
  const { app } = home
  await home.openSettings()
  await app.byTestId('FactoryMenu').click()
  await app.byTestId('generalModalTextInput1').fill('6284')
  await app.byTestId('generalOkBtn').click()
  await app.byTestId('MPOCalibration').click()
}

test('a simulated MPO tester is calibrated by a file, and then by a golden device', async () => {
  const home = await openHome({ ...withMpo, viewport: { width: 360, height: 740 } })
  const { app } = home
  const tap = (id: string) => app.byTestId(id).filter({ visible: true }).click()
  await openCloud(app)
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('MPO-demo-tester')
  await testers.acceptJob('MPO Fiber Certification')
  await home.tester.getByText('MPO-demo-tester').waitFor()
  await openMpoTools(home)

  await tap('tool-MPOGoldenDeviceCalibrationScreen')
  const choosing = app.page.waitForEvent('filechooser')
  await tap('ImportCalibration')
  const buffer = Buffer.from('Fiber;Wavelength;dBm\n1;1310;-3,1\n1;1550;-3,2\n')
  await (await choosing).setFiles({ name: 'golden.csv', mimeType: 'text/csv', buffer })
  await app.byTestId('ADC-1-1550').getByText(/\d/).waitFor()
  await tap('SaveAllMPOCalibration')
  await app.byTestId('WrittenCount').getByText('2/2').waitFor()
  await tap('BackBtnClick')

  const readSheet = async () => {
    await tap('tool-MPOCalibrationData')
    const text = await app.byTestId('CalibrationRow').first().innerText()
    await tap('closeMPOCalibrationData')
    return text
  }
  expect(await readSheet()).toContain('-3.10 dBm')
  await tap('tool-MPODUTCalibrationScreen')
  await app.byTestId('DutReady').getByText('2').waitFor()
  await tap('saveMPODUTCalibrationToDevice')
  await app.byTestId('Outcome').getByText('Calibration saved successfully').waitFor()
  await tap('BackBtnClick')
  expect(await readSheet()).toContain('-3.50 dBm')
})

test('a phone that dies while it calibrates an MPO tester says so when that is connected again', async () => {
  const plain = mpoTester('MPO-7')
  const tester = { ...plain, values: { ...plain.values, '6600/6607': [] } }
  const { home, around } = await openAppBeside(withMpo, tester)
  const { app } = home
  const connect = async (): Promise<Testers> => {
    await tellSerialNumbers(app)
    const testers = await home.openTesters()
    await around.choose(tester.name)
    await testers.scan()
    await testers.connect(tester.name)
    return testers
  }
  await openCloud(app)
  await (await connect()).acceptJob('MPO Fiber Certification')
  await home.tester.getByText(tester.name).waitFor()
  await openMpoTools(home)
  await app.byTestId('tool-MPODUTCalibrationScreen').click()
  await app.byTestId('DutReady').waitFor()
  await around.report(tester.name, '8800/8823', readTrunkFiber(1, { fibers: 1 }))
  await app.byTestId('DutReady').getByText('2').waitFor()
  await app.byTestId('saveMPODUTCalibrationToDevice').click()
  await app.byTestId('RunLabel').getByText('Channel 1').waitFor()
  await app.restart()
  await connect()
  await app.byTestId('PopupModal').getByText('Calibration not finished').waitFor()
})
