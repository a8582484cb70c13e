/*
 * Checks how parts of a record are made ready for the screen: criteria are translated, zones
 * grouped and colours rewritten.
 */
import { readFile } from 'node:fs/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { setLanguage } from '../../i18n/strings'
import { groupByZone, toCssColor, translateCriteria, withWholeSizes } from './records'

vi.mock('../../platform/keepOffline')
// The dot turns an address that begins with a slash into a path below the working directory, so
// the texts are read from disk.
vi.mock('../../platform/builtFile', () => ({
  readBuiltFile: (address: string) => readFile(`.${address}`),
}))

// The language is shared by the whole module, so German would otherwise reach the next test.
afterEach(() => setLanguage('ENGLISH'))

test('criteria are read in the language of the user', async () => {
  await setLanguage('GERMAN')
  const criteria = translateCriteria('scratches > 3 µm: none')
  expect(criteria).toBe('Kratzer > 3 µm: keine')
  expect(withWholeSizes(criteria)).toBe('Kratzer >\u00A03\u00A0µm: keine')
  expect(translateCriteria(undefined)).toBe('')
})

test('a zone that comes back has a second group', () => {
  const rows = ['A', 'A', 'B', 'A'].map(zone => ({ zone }))
  expect(groupByZone(rows).map(group => [group.zone, group.rows.length])).toEqual([
    ['A', 2],
    ['B', 1],
    ['A', 1],
  ])
})

// Hex 80 is 128, and 128 / 255 gives 0.502. Six digits hold no opacity and pass unchanged.
test.each([
  ['#80FF0000', 'rgba(255, 0, 0, 0.502)'],
  ['#000000', '#000000'],
  [undefined, undefined],
])('the colour %s is drawn as %s', (color, drawn) => expect(toCssColor(color)).toBe(drawn))
