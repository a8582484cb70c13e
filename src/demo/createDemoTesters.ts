import { CopperTestDemoManager } from './copperTesterDemo'
import { FiberTesterDemoManager } from './fiberTesterDemo'
import { MPOTestDemoManager } from './mpoTesterDemo'

/** The testers of demo mode, one of each family for the life of the app. */
export const createDemoTesters = () => ({
  fiber: new FiberTesterDemoManager(),
  copper: new CopperTestDemoManager(),
  mpo: new MPOTestDemoManager(),
})
