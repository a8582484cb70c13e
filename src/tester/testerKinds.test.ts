import { expect, test } from 'vitest'
import { IMAGE_CONSTANT } from '../ui/images'
import { batteryOfPeripheral, kindOfPeripheral } from './testerKinds'

// MPO testers are not offered yet: their code says nothing, their name decides.
test.each<[string, number[] | undefined, keyof typeof IMAGE_CONSTANT, number | undefined]>([
  ['anything', [0, 0, 3], 'MMIcon', 3],
  ['anything', [4, 0, 3], 'CUIcon', 75],
  ['anything', [2, 0, 7], 'CULite', 7],
  ['SM in name only', [5, 0, 0], 'CUPOEIcon', 0],
  ['MP-SM-2', [6, 0, 3], 'SMIcon', 3],
  ['NoXMM-1', undefined, 'MMIcon', undefined],
  ['AT-1', [], 'ATIcon', undefined],
  ['Tavik', [], 'CUIcon', undefined],
])('%s with the bytes %j is drawn as %3$s', (localName, bytes, image, battery) => {
  const manufacturerData = bytes && { bytes: [255, ...bytes] }
  const peripheral = {
    id: '1',
    rssi: -50,
    advertising: { localName, serviceUUIDs: ['5500'], manufacturerData },
  }
  expect(kindOfPeripheral(peripheral).image).toBe(IMAGE_CONSTANT[image])
  expect(batteryOfPeripheral(peripheral)).toBe(battery)
})
