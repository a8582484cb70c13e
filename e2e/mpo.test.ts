import { expect, test } from 'vitest'
import { DeviceRole } from '../src/core/constants'
import { Inspector } from './inspector'
import { mpoTester, openAppBeside } from './realTesters'
import { openHome, pressOk, simulateTesters } from './screens'
import { withMpo } from './withMpo'

test('MPO testers are offered only where they are switched on', async () => {
  const home = await openHome()
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.screen.getByText('MM-demo-tester').waitFor()
  expect(await testers.screen.getByText('MPO-demo-tester').count()).toBe(0)
})

test('a new MPO tester gets its role, and is connected after its restart', async () => {
  const tester = mpoTester('LAB 7', DeviceRole.Unknown)
  const { home, around } = await openAppBeside(withMpo, tester)
  const { app } = home
  await app.page.emulateMedia({ reducedMotion: 'reduce' })
  const testers = await home.openTesters()
  await around.choose(tester.name)
  await testers.scan()
  await testers.connect(tester.name)
  await app.byTestId('PopupModal').getByText('MPO Role', { exact: true }).waitFor()
  const inspector = new Inspector(app)
  await inspector.look('BleScan with the question for a role')
  expect(inspector.faults).toEqual([])

  await app.byTestId('segment-2').click()
  await pressOk(app)
  await app.page.getByText('MPO role set to Remote').waitFor()
  await testers.scan()
  await testers.connect(tester.name)
  await testers.acceptJob('MPO Fiber Certification')
  await home.tester.getByText('LAB 7 (R)').waitFor()
})
