/*
 * Checks the PoE decoder on literal frames, then feeds it the frames of the simulated tester, so
 * that the two must agree on the layout.
 */
import { expect, test } from 'vitest'
import { decodePoEResult, generateRandomPoEInput, POE_PSE_CAPABILITY_COLUMNS } from './poe'

// 0x1b is 27: the low three bits give type 3, the rest class 3, a pair without nominal watts. The
// voltage is (0x2c + 256) / 10 = 30.
test('a PoE frame tells type, class, voltage and pairs', () => {
  expect(decodePoEResult([0x1b, 1, 2, 3, 0x2c, 0x01, 0xc0])).toEqual({
    isPoE: true,
    type: 3,
    class: 3,
    dcHigh: 1,
    dcLow: 2,
    dc: 3,
    voltage: 30,
    wattage: undefined,
    pair: '12-36,45-78',
  })
  // Six bytes are one too few. In 0x3f the two pair bits are clear, so the others are ignored.
  expect(decodePoEResult([0x1b, 0, 0, 0, 0, 0])).toBeNull()
  expect(decodePoEResult([0, 0, 0, 0, 0, 0, 0x3f])?.pair).toBe('-')
})

// Ranges with equal ends leave nothing to chance: 523 tenths must read as 52.3 volts.
test.each(POE_PSE_CAPABILITY_COLUMNS)(
  'a simulated source of $type/$highestClass reads back',
  ({ type, highestClass }) => {
    const frame = generateRandomPoEInput(
      [type, type],
      [highestClass, highestClass],
      [523, 523],
      '45-78',
    )
    expect(decodePoEResult(frame)).toMatchObject({
      type,
      class: highestClass,
      voltage: 52.3,
      wattage: expect.any(Number),
      pair: '45-78',
    })
  },
)

// The default voltages of 10 to 1000 tenths become 1 to 100 volts.
test('random frames stay within their ranges', () => {
  for (let i = 0; i < 200; i++) {
    const result = decodePoEResult(generateRandomPoEInput())!
    expect([1, 2, 3]).toContain(result.type)
    expect(result.class >= 1 && result.class <= 8).toBe(true)
    expect(result.voltage >= 1 && result.voltage <= 100).toBe(true)
  }
})
