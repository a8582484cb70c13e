import { expect, test } from 'vitest'
import { DeviceRole } from '../src/core/constants'
import { readTrunkFiber, type Trunk } from '../src/measurement/mpoFixture'
import { Inspector } from './inspector'
import { mpoTester, openAppBeside } from './realTesters'
import { pressOk } from './screens'
import { openRoutes, TestHub } from './testScreens'
import { withMpo } from './withMpo'

const JOB = 'MPO Fiber Certification'
const locator = '180A/770B'
const litChannel = '180A/770C'
const light = '6600/6604'

/** Beside a tester that remembers what it was told, and lights the first chosen channel at once. */
async function openHub(role: number = DeviceRole.Main) {
  const told: Record<string, number[][]> = { [locator]: [], [light]: [] }
  const tester = mpoTester('LAB 7', role)
  Object.assign(tester.values, {
    [locator]: new Array(67).fill(0),
    [litChannel]: [0],
    [light]: [0, 0, 0],
    '6600/6605': [0, 0],
    '6600/6606': [0, 0, 0, 0, 0],
  })
  const { home, around } = await openAppBeside(withMpo, {
    ...tester,
    answer(target, bytes) {
      if (!bytes || !told[target]) return tester.answer(target, bytes)
      told[target].push(bytes)
      return [
        [target, bytes],
        [litChannel, [bytes[3] ?? 0]],
      ]
    },
  })
  const { app } = home
  await app.page.emulateMedia({ reducedMotion: 'reduce' })
  const look = async (place: string) => {
    const inspector = new Inspector(app)
    await inspector.look(place)
    expect(inspector.faults).toEqual([])
  }
  const connect = async () => {
    const testers = await home.openTesters()
    await around.choose(tester.name)
    await testers.scan()
    await testers.connect(tester.name)
    return testers
  }
  await (await connect()).acceptJob(JOB)
  await home.tester.getByText(tester.name).waitFor()
  const hub = new TestHub(app, JOB)
  await hub.open()
  const openTool = async (tool: string) => {
    await app.byTestId('btnTools').click()
    await app.byTestId(tool).click()
  }
  return { home, app, hub, around, name: tester.name, told, look, connect, openTool }
}

test('chosen fibers are lit in turn until they are stopped, also when the tester is lost meanwhile', async () => {
  const { home, app, hub, around, name, told, look, connect, openTool } = await openHub()
  const start = app.byTestId('VflSwitch').getByText('Start')
  const stop = app.byTestId('VflSwitch').getByText('Stop')
  const isLit = (channel: number) =>
    app.page.locator(`[data-testid=channel-${channel}][aria-current=true]`).waitFor()
  await openTool('btnVFLIcon')
  await app.byTestId('channel-7').click()
  await app.byTestId('channel-2').click()
  await app.byTestId('VflDuration').fill('5')
  await start.click()
  await isLit(2)
  await around.report(name, litChannel, [7])
  await isLit(7)
  await app.byTestId('VflDuration').fill('')
  await look('VflScreen with a lit fiber')
  await stop.click()
  await start.waitFor()
  expect(told[locator]!.map(bytes => bytes.slice(0, 6))).toEqual([
    [1, 5, 2, 2, 7, 0],
    [0, 0, 0, 0, 0, 0],
  ])

  await app.byTestId('VflDuration').fill('9')
  await start.click()
  await stop.waitFor()
  await around.loseLink(name)
  await app.byTestId('PopupModal').getByText('is disconnected').waitFor()
  await pressOk(app)
  await app.byTestId('ConnectTester').filter({ visible: true }).waitFor()
  expect(await app.byTestId('VflSwitch').count()).toBe(0)

  // It has never stopped.
  await hub.goHome()
  await connect()
  await home.tester.getByText(name).waitFor()
  await hub.open()
  await openTool('btnVFLIcon')
  await stop.waitFor()
  await app.byTestId('ChosenChannels').getByText('(2/16)').waitFor()

  // Meanwhile it reads no cable.
  await hub.goBack()
  await app.byTestId('LocatorOn').waitFor()
  await look('Home_AutoTest with the fault locator on')
  await app.byTestId('StopLocator').click()
  await app.byTestId('LocatorOn').waitFor({ state: 'detached' })
  expect(told[locator]!.at(-1)).toEqual(new Array(67).fill(0))
})

test('the power of each fiber is compared with a reference that was taken beside it', async () => {
  const { app, around, name, look, openTool } = await openHub()
  const read = async (trunk: Partial<Trunk> = {}) => {
    for (let fiber = 0; fiber <= 16; fiber++) {
      const frame = readTrunkFiber((fiber % 16) + 1, { fibers: 16, ...trunk })
      await around.report(name, '8800/8823', frame)
    }
  }
  await read()
  await openTool('btnlspmEnable')
  const fibers = app.byTestId('FiberPowers')
  await fibers.waitFor()
  await app.byTestId('TakeFiberReference').click()
  await read()
  await app.byTestId('FiberReferenceTime').waitFor()
  await read({ weak: 5, dark: [9] })
  await fibers.getByText('M9 - R9').waitFor({ state: 'detached' })
  const values = async (fiber: string) => {
    const row = fibers.locator('tbody').filter({ hasText: fiber })
    return (await row.locator('td').allInnerTexts()).slice(0, 4)
  }
  expect([await values('M4 - R4'), await values('M5 - R5')]).toEqual([
    ['-10.33', '0.00', '1.50', '1.50'],
    ['-13.34', '3.01', '1.50', '-1.51'],
  ])
  await look('MPOLSPMScreen with a fiber that fails')
})

test('the far tester sends light into one channel, and measures what arrives in it', async () => {
  const { app, around, name, told, look } = await openHub(DeviceRole.Remote)
  await openRoutes(app, { name: 'MPOLSPMScreen' })
  await app.byTestId('Channel').click()
  await app.page.getByRole('option', { name: 'Channel 5' }).click()
  await app.byTestId('LightSourceSwitch').click()
  await app.byTestId('LightSourceSwitch').getByText('Stop').waitFor()
  expect(told[light]).toEqual([[2, 1, 5]])
  await app.byTestId('PowerMeterSwitch').click()
  await app.byTestId('PowerMeterSwitch').getByText('Stop').waitFor()
  await around.report(name, '6600/6606', [1, 1, 1, 99, 0])
  await app.byTestId('NoLight').waitFor()
  await look('MPOLSPMScreen without light')
})
