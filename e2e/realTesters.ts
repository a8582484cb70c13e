import type { Locator } from 'playwright-core'
import { copperAnswers } from '../src/ble/scriptedCopperTester'
import { fiberAnswers } from '../src/ble/scriptedFiberTester'
import { mpoAnswers } from '../src/ble/scriptedMpoTester'
import { BLEServiceUUID, DeviceRole } from '../src/core/constants'
import { generateWiremapValues } from '../src/demo/copperFrames'
import { readTrunkFiber, type Trunk } from '../src/measurement/mpoFixture'
import { loopReading } from '../src/measurement/multimodeFixture'
import { toCharacters } from '../src/packets/frame'
import { SERVICES_VALUES } from '../src/packets/services'
import { encodeLoopbackData } from '../src/packets/testData'
import type { App, OpenOptions } from './app'
import { type Home, openHome } from './screens'
import { type Air, installWebBluetooth, type Peripheral } from './webBluetooth'

type Report = [target: string, bytes: number[]]

interface RealTester extends Peripheral {
  /** What it sends after a command, or, without one, after a subscription. */
  answer(target: string, command?: number[]): Report[]
}

const service = BLEServiceUUID.MAIN
const command = '6600/6601'
const loop = '6600/6613'
const wiremap = '8800/8822'
export const tone = '6600/6605'
const toneNow = '6600/6606'

/** How much light came back, and after how many nanoseconds. */
function measureLoop(count: number, delay: number): number[] {
  const counts = { adc_Count_LongWL: count, adc_Count_ShortWL: count }
  return encodeLoopbackData({ ...loopReading, ...counts, delay, timeStamp: Date.now() })
}

/** A multimode tester with a good loop at its ports. */
export const fiberTester = (name: string): RealTester => ({
  name,
  service,
  values: {
    ...fiberAnswers,
    '180A/7711': toCharacters(name),
    '180F/9901': [0],
    '180F/9906': [77, 0],
    [command]: [0],
    '6600/6603': [0],
    '6600/6605': [0, 0],
    '6600/6606': [0, 0, 0, 0, 0],
    '6600/6609': [0],
    '6600/6644': [0, 0],
    '6600/6645': [0, 0],
    '6600/6646': [0],
    [loop]: [],
    '8800/880B': [0, 0, 0],
  },
  answer(target, bytes) {
    if (target !== command || !bytes) return []
    const isFor = ([operation]: readonly number[]) => bytes[0] === operation
    const isReference = isFor(SERVICES_VALUES.SET_REFERNCE_LOOPBACK)
    const isCord = isFor(SERVICES_VALUES.TRC_TEST_LOOPBACK)
    const count = isReference ? 12_000 : 11_000
    return [
      [command, bytes],
      [loop, measureLoop(count, isReference || isCord ? 50 : 600)],
    ]
  },
})

const [goodCable = []] = generateWiremapValues()

/** A copper tester with a good cable at its port. */
export const copperTester = (name: string): RealTester => ({
  name,
  service,
  values: {
    ...copperAnswers,
    '180A/7711': toCharacters(name),
    '180F/9906': [3, 0],
    [tone]: [0, 0, 0],
    [toneNow]: [0, 0, 0],
    '8800/8821': [0],
    [wiremap]: goodCable,
  },
  answer(target, bytes) {
    if (target === tone && bytes) return [[toneNow, bytes]]
    return target === wiremap && !bytes ? [[wiremap, goodCable]] : []
  },
})

const role = '180A/7710'
const fiberStream = '8800/8823'

/** An MPO tester of the given role; 0 for one that has none yet. */
export const mpoTester = (name: string, roleCode: number = DeviceRole.Main): RealTester => ({
  name,
  service,
  values: {
    ...mpoAnswers,
    '180A/7711': toCharacters(name),
    [role]: [roleCode],
    '180F/9901': [0],
    '180F/9906': [77, 0],
    '6600/6603': [0],
    '6600/6605': [0, 0],
    '6600/6644': [0, 0],
    '6600/6645': [0, 0],
    '8800/8810': [0],
    '8800/8821': [],
    [fiberStream]: [],
  },
  answer: (target, bytes) => (target === role && bytes ? [[role, bytes]] : []),
})

/** The testers around the user, and what the user does with them outside the app. */
class Surroundings {
  constructor(private readonly app: App) {}

  /** The next scan opens the browser's list: the user will choose this tester, or close the list. */
  async choose(name?: string): Promise<void> {
    await this.app.page.evaluate(chosen => Object.assign(window, { chosen }), name)
  }

  /** A tester says something by itself. */
  async report(name: string, ...report: Report): Promise<void> {
    await this.app.page.evaluate(
      ([from, at, sent]) => (window as unknown as Air).report(from, at, sent),
      [name, ...report] as const,
    )
  }

  /** An MPO tester goes round the fibers of a trunk, again and again, until the app shows something. */
  async readTrunk(name: string, trunk: Trunk, shown: Locator): Promise<void> {
    while (!(await shown.isVisible())) {
      for (let fiber = 1; fiber <= trunk.fibers; fiber++) {
        await this.report(name, fiberStream, readTrunkFiber(fiber, trunk))
      }
    }
  }

  async loseLink(name: string): Promise<void> {
    await this.app.page.evaluate(lost => (window as unknown as Air).drop(lost), name)
  }
}

/** Opens the app in a browser with Bluetooth, beside testers that answer as real ones do. */
export const openBeside = (...testers: RealTester[]) => openAppBeside({}, ...testers)

export async function openAppBeside(
  options: OpenOptions,
  ...testers: RealTester[]
): Promise<{ home: Home; around: Surroundings }> {
  const home = await openHome({
    ...options,
    async prepare(page) {
      await options.prepare?.(page)
      const onHeard: Air['onHeard'] = async (name, target, bytes) => {
        const tester = testers.find(candidate => candidate.name === name)!
        for (const report of tester.answer(target, bytes)) {
          await page.evaluate(
            ([from, at, sent]) => (window as unknown as Air).report(from, at, sent),
            [name, ...report] as const,
          )
        }
      }
      await page.exposeFunction('onHeard', onHeard)
      const peripherals = testers.map(({ answer: _, ...peripheral }) => peripheral)
      await page.addInitScript(installWebBluetooth, peripherals)
    },
  })
  return { home, around: new Surroundings(home.app) }
}
