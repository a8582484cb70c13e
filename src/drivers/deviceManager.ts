import { CurrentDeviceInfo, CurrentSettingsInfo } from '../core/current'
import { CopperTesterManager } from './copperTester'
import { FiberTesterManager } from './fiberTester'
import { MPOTestDeviceManager } from './mpoTester'
import type { CopperTester, FiberTester, MpoTester, Tester } from './testers'

interface Testers {
  fiber: FiberTester
  copper: CopperTester
  mpo: MpoTester
}

const real: Testers = {
  fiber: new FiberTesterManager(),
  copper: new CopperTesterManager(),
  mpo: new MPOTestDeviceManager(),
}
let simulated: Testers | undefined

/** Filled in when the app starts: the testers of demo mode. */
export function setSimulatedTesters(testers: Testers): void {
  simulated = testers
}

/** The manager that fits the settings and the connected tester of this moment. */
function chosenTester(): Tester {
  const isCopper = CurrentDeviceInfo.CopperTesterON === true
  const isMpo = CurrentDeviceInfo.MPOTesterON === true
  if (CurrentSettingsInfo.demoMode !== true) {
    return isCopper ? real.copper : isMpo ? real.mpo : real.fiber
  }
  if (!simulated) throw new Error('Demo mode has no testers')
  return isMpo ? simulated.mpo : isCopper ? simulated.copper : simulated.fiber
}

const selector = new Proxy({} as Tester, {
  get(_, property) {
    const tester = chosenTester()
    const member: unknown = Reflect.get(tester, property)
    return typeof member === 'function' ? member.bind(tester) : member
  },
  set: (_, property, value) => Reflect.set(chosenTester(), property, value),
})

/**
 * The one object through which the app reaches its testers. Each use of a member goes to the manager
 * chosen at that moment; an operation that was read stays with its manager.
 */
export const DeviceManagerProxy = (): Tester => selector
