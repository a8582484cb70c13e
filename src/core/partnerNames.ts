// What the partner edition calls itself and the testers. Its folders on phones keep their names.
import { CopperDeviceType } from './constants'

export const partnerNames = {
  company: 'Brolvik GmbH',
  app: 'Orlinga',
  fiberTester: 'Tarnello',
  mpoTester: 'Tarnello-MPO',
  copperTester: 'Copper tester',
  /** Where it is known which one. */
  copperTesters: {
    [CopperDeviceType.COPPER_LITE]: 'Kestrin',
    [CopperDeviceType.COPPER_LITE_PLUS]: 'Ombral',
    [CopperDeviceType.COPPER_POE]: 'Dusolv',
  } as const satisfies Record<CopperDeviceType, string>,
}
