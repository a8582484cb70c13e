import { expect, test } from 'vitest'
import { IMAGE_CONSTANT } from '../../ui/images'
import { ImageHelpers, SwapImageHelpers } from './setupPictures'

const unknown = 'UnknownDeviceAndConnectionType'

test.each([
  ['MM', 3, 1, 'Loop_Back_MM_HomeAutotest', 'Loop_Back_MM_HomeAutotest'],
  ['SM', 2, 1, 'DisconnectionGrayOut_LoopBack', 'DisconnectionGrayOut_LoopBack'],
  ['SM', 3, 2, 'Dual_Ended1_SM', 'Dual_Ended1_SM'],
  [
    'MM',
    2,
    2,
    'Dual_Ended_Main_Remote_Disconnected_MM',
    'Dual_Ended_Bi_Main_Remote_Disconnected_MM',
  ],
  [
    'SM',
    1,
    2,
    'Dual_Ended_Remote_Main_Disconnected_SM',
    'Dual_Ended_Bi_Remote_Main_Disconnected_SM',
  ],
  ['MM', 0, 2, 'DisconnectionGrayOut_DualEnd', 'DisconnectionGrayOut_DualEnd_Bi'],
  ['MM', 3, 0, unknown, unknown],
  ['MM', 4, 2, unknown, unknown],
  ['SM', undefined, 1, unknown, unknown],
  ['AT', 3, 1, unknown, unknown],
] as const)('%s with status %s and connection %s', (family, status, type, usual, swapping) => {
  expect(ImageHelpers(family, status, type)).toBe(IMAGE_CONSTANT[usual])
  expect(SwapImageHelpers(family, status, type)).toBe(IMAGE_CONSTANT[swapping])
})
