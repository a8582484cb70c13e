/*
 * Checks the verdict on a copper wiremap at two depths. The first table goes the long way: a
 * status, wires and shorts are encoded to bytes, read back for a cable with given pairs and only
 * then judged, so it covers the reader's choice of pairs as well. The other two tables hand plain
 * arrays and objects straight to the functions under test.
 */
import { expect, test } from 'vitest'
import { CurrentProfile } from '../core/currentProfile'
import { readCopperWiremap } from '../drivers/copperWiremap'
import { encodeCopperWiremap } from '../packets/wiremap'
import { getCopperWiremapPairValidity, isGoodWiremap } from './wiremapVerdict'

/**
 * Each fault is one bit of the status number that goes into the encoder.
 */
const MISWIRE = 0x20
const SPLIT = 0x10
const SHORT = 0x08
const CROSSOVER = 0x02
const straight = [0, 1, 2, 3, 4, 5, 6, 7]
/**
 * An 8 lies past the last wire index, 7, and stands for no wire: in the short list it means not
 * shorted, in the main list not arrived.
 */
const none = straight.map(() => 8)

// A tester reports the whole cable; positions stand in the order 1, 2, 3, 6, 4, 5, 7, 8.
test.each<[string, string, number, number[], number[], boolean]>([
  ['no fault', '12  36', 0, straight, none, true],
  ['only its own wires', '12  36', MISWIRE, [0, 1, 2, 3, 8, 8, 8, 8], none, true],
  ['other pairs crossed', '12  36', CROSSOVER, [0, 1, 2, 3, 6, 7, 4, 5], none, true],
  ['another pair shorted', '12  36', SHORT, straight, [8, 8, 8, 8, 11, 11, 8, 8], true],
  ['another pair split', '12  36', SPLIT, [0, 1, 2, 3, 10, 10, 6, 7], none, true],
  ['its own pairs crossed', '12  36', CROSSOVER, [2, 3, 0, 1, 4, 5, 6, 7], none, false],
  ['a wire shorted to another pair', '12  36', SHORT, straight, [11, 8, 8, 8, 11, 8, 8, 8], false],
  ['a split that can be anywhere', '12  36', SPLIT, straight, none, false],
  ['its pair crossed with another', '45', 0, [4, 5, 2, 3, 0, 1, 6, 7], none, false],
  ['a fault anywhere', '12  36  45  78', SHORT, straight, [8, 8, 8, 8, 11, 11, 8, 8], false],
])('a cable with %s, for a job of the pairs %s', (_, pairs, status, main, short, isGood) => {
  const values = { resistances: [81, 81, 81, 81], capacitances: [4250, 4250, 4250, 4250] }
  const bytes = encodeCopperWiremap({ status, remoteId: 1, main, remote: main, short, ...values })
  // Two spaces part the pairs, so '12  36  45  78' gives '4' and '45' gives '1'.
  const NoOfPairs = String(pairs.split('  ').length)
  const Cable = { ...CurrentProfile.Cable, PairCombinations: pairs, NoOfPairs }
  expect(isGoodWiremap(readCopperWiremap(bytes, { Cable }))).toBe(isGood)
})

// Pair n owns the entries 2n and 2n + 1. In the first row entry 3 reads 8, so pair 1 fails alone.
// Four entries for the pairs 1 and 3 are taken by their place in the list, as 0, 1 and 2, 3.
// Without an array there is one false for each pair asked for.
test.each([
  [[0, 1, 2, 8, 4, 5, 6, 7], undefined, [true, false, true, true]],
  [
    [0, 1, 2, 3],
    [1, 3],
    [true, true],
  ],
  [undefined, [0, 2], [false, false]],
])('the pairs of %j that go straight through', (main, pairs, expected) => {
  expect(getCopperWiremapPairValidity(main, pairs)).toEqual(expected)
})

// Each row spoils a good wiremap in one respect. The empty one needs its own check, since a test
// of every wire passes when there are none.
test.each([
  ['a straight cable', {}, true],
  ['a shorted wire', { shortData: [8, 8, 9, 8, 8, 8, 8, 8] }, false],
  ['a wire at another pin', { mainData: [1, 0, 2, 3, 4, 5, 6, 7] }, false],
  ['a fault that the tester found', { isSplit: true }, false],
  ['a voltage', { isHighVoltage: true }, false],
  ['no wires at all', { mainData: [], shortData: [] }, false],
])('%s: good %#', (_, changes, isGood) => {
  expect(isGoodWiremap({ mainData: straight, shortData: none, ...changes })).toBe(isGood)
})
