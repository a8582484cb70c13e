import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { ScriptedUpdate, updateTargets } from '../src/ble/scriptedUpdate'
import { encodeVersion } from '../src/packets/deviceInfo'
import { copperTester, fiberTester, openAppBeside, openBeside } from './realTesters'
import { pressOk } from './screens'

type RealTester = ReturnType<typeof fiberTester>

const image = Buffer.from(Uint8Array.from({ length: 20_000 }, (_, index) => (index * 7) % 251))

/** In place of the placeholders. A service worker would answer before the test. */
const withFirmware = {
  serviceWorkers: 'block' as const,
  viewport: { width: 360, height: 740 },
  prepare: (page: Page) =>
    page.route('**/FirmwareUpdate/*', route => route.fulfill({ body: image })),
}

/** The tester has another processor firmware than the app, and takes a new one. */
function updatable(tester: RealTester, version: string) {
  const update = new ScriptedUpdate()
  const places = Object.values(updateTargets).map(target => [target, []])
  const values = {
    ...tester.values,
    ...Object.fromEntries(places),
    '180A/2A27': encodeVersion(version),
    '8800/8810': [0],
  }
  const answer: RealTester['answer'] = (target, bytes) => [
    ...tester.answer(target, bytes),
    ...(bytes ? update.answer(target, bytes) : []),
  ]
  return { update, tester: { ...tester, values, answer } }
}

test.each([
  ['fiber', fiberTester('LAB 3'), '4.1.40'],
  ['copper', copperTester('COMMS 2'), '1.0.10'],
])('a %s tester is offered new firmware, and receives it', async (_, real, version) => {
  const { tester, update } = updatable(real, version)
  const { home, around } = await openAppBeside(withFirmware, tester)
  const { app } = home
  const testers = await home.openTesters()
  await around.choose(tester.name)
  await testers.scan()
  await testers.connect(tester.name)
  await app.byTestId('PopupModal').getByText('Firmware update available').waitFor()
  await pressOk(app)
  await app.byTestId('CurrentFirmware').getByText(version).waitFor()
  await app.byTestId('UpdateNow').click()
  await app.byTestId('UpdatePercent').waitFor()
  // Nobody leaves a tester half-way.
  await app.page.goBack()
  await app.byTestId('PopupModal').getByText('Firmware Upgrade Successfully').waitFor()
  expect(Buffer.compare(update.image, image)).toBe(0)
  await pressOk(app)
  await home.tester.getByText('No Tester Connected').waitFor()
})

test('firmware of which the app has only the version is not promised', async () => {
  const { tester } = updatable(fiberTester('LAB 3'), '4.1.40')
  const { home, around } = await openBeside(tester)
  const { app } = home
  const testers = await home.openTesters()
  await around.choose(tester.name)
  await testers.scan()
  await testers.connect(tester.name)
  await home.tester.getByText('LAB 3 (M)').waitFor()
  await home.openSettings()
  await app.byTestId('FirmwareUpdate').click()
  await app.byTestId('UpdateObstacle').getByText('not included in this app').waitFor()
  expect(await app.byTestId('UpdateNow').count()).toBe(0)
  await app.page.getByRole('button', { name: 'Back' }).click()
  await app.byTestId('AvailableFirmware').click()
  await app.byTestId('AvailableFirmwareVersionScreen').getByText('4.2.28/4.1.46').waitFor()
  await app.byTestId('FirmwareMissing').waitFor()
  await app.byTestId('CloseFirmware').click()
  await app.byTestId('SettingScreen').waitFor()
})
