/*
 * Connects simulated testers and tries a scan without Bluetooth, all through the app's own screens
 * in a browser. Each step waits for a visible text before the next one acts, because the app
 * changes its state some time after a tap.
 */
import { expect, test } from 'vitest'
import { openHome, simulateTesters } from './screens'

test('one tester after the other is found, connected and let go', async () => {
  const home = await openHome()
  await simulateTesters(home)

  const testers = await home.openTesters()
  await testers.connect('MM-demo-tester')
  await home.tester.getByText('MM-demo-tester (M)').waitFor()
  await home.job.getByText('MM Fiber Certification').waitFor()

  await home.openTesters()
  await testers.connect('CU-demo-tester')
  await testers.acceptJob('Copper Test')
  await home.tester.getByText('CU-demo-tester').waitFor()
  await home.job.getByText('Copper Test').waitFor()

  await home.openTesters()
  await testers.disconnect()
  await testers.goBack()
  await home.tester.getByText('No Tester Connected').waitFor()
})

test('a scan in a browser without Bluetooth says so', async () => {
  const home = await openHome()
  const testers = await home.openTesters()
  await testers.scan()
  await home.app.page.getByRole('alert').getByText('Error in enabling Phone BLE').waitFor()
  // count looks once and doesn't wait, so the testers' screen has to be gone by the time the alert
  // shows.
  expect(await testers.screen.count()).toBe(0)
})
