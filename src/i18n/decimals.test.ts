/*
 * Runs the decimal helpers against simulated phone locales. A replaced Intl.NumberFormat stands
 * for the phone, and the separator is looked up anew after each replacement, since the helpers
 * cache it. The cases then cover the choice of separator, rounding, unrounded display, storage
 * with a point and CSV cells.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import * as decimals from './decimals'

/**
 * Kept before the spy takes its place, so that real formatters can still be built while
 * Intl.NumberFormat is mocked.
 */
const NumberFormat = Intl.NumberFormat

function usePhoneFormatter(formatter: Pick<Intl.NumberFormat, 'format' | 'resolvedOptions'>): void {
  vi.spyOn(Intl, 'NumberFormat').mockImplementation(() => formatter as Intl.NumberFormat)
  decimals.refreshDecimalSeparator()
}

/** The phone's language, as its own number formatter and its settings report it. */
function usePhoneLanguage(locale: string): void {
  usePhoneFormatter(new NumberFormat(locale))
}

afterEach(() => {
  vi.restoreAllMocks()
  // Must follow the restore, or the cache would be filled from the mock and leak into the next
  // test.
  decimals.refreshDecimalSeparator()
})

test.each([
  ['German', 'de-DE', ',', '1,01'],
  // The formatter writes a point there, people write a comma.
  ['Swiss German', 'de-CH', ',', '1,01'],
  ['Serbian in Latin letters', 'sr-Latn', ',', '1,01'],
  ['Brazilian', 'pt-BR', ',', '1,01'],
  ['Spanish without a region', 'es', ',', '1,01'],
  ['British English', 'en-GB', '.', '1.01'],
  ['Chinese', 'zh-Hans-CN', '.', '1.01'],
])('%s writes 1.005 with its own separator', (_, locale, separator, text) => {
  usePhoneLanguage(locale)
  expect(decimals.getDecimalSeparator()).toBe(separator)
  expect(decimals.formatDecimalNumber(1.005, 2)).toBe(text)
})

test('a broken formatter leaves the region to decide', () => {
  // With format throwing, the separator comes from the locale tag: "de_AT" splits at the
  // underscore, and AT is a comma region.
  usePhoneFormatter({
    resolvedOptions: () => ({ ...new NumberFormat().resolvedOptions(), locale: 'de_AT' }),
    format: () => {
      throw new RangeError()
    },
  })
  expect(decimals.getDecimalSeparator()).toBe(',')
})

describe('in a comma country', () => {
  beforeEach(() => usePhoneLanguage('de-DE'))

  // Halves round upwards, also below zero: -1.005 shifts to -100.5, which becomes -100. In
  // '1.234,5' the second mark ends the number, leaving 1.234.
  test.each([
    [1.005, 2, '1,01'],
    [-1.005, 2, '-1,00'],
    [1.45, 1, '1,5'],
    [0.25, 1, '0,3'],
    [-0.25, 1, '-0,2'],
    [-0.05, 1, '0,0'],
    [-1e-7, 1, '0,0'],
    [2, undefined, '2,0'],
    [1e21, 2, '1e+21'],
    ['12,5 dB', 1, '12,5'],
    ['1.234,5', 3, '1,234'],
    ['abc', 1, ''],
    [null, 1, ''],
    [Number.POSITIVE_INFINITY, 1, ''],
  ])('%s rounded to %s digits reads %s', (value, digits, text) => {
    expect(decimals.formatDecimalNumber(value, digits)).toBe(text)
  })

  // Text that is neither a plain number nor a fraction with a known unit comes back untouched,
  // outer spaces included.
  test.each([
    [1.5e-7, '1,5e-7'],
    ['12.5 dBm', '12,5 dBm'],
    ['-3.20dB', '-3,20dB'],
    ['12.5 ω', '12,5 ω'],
    [' 12 ', '12'],
    ['12 dB', '12 dB'],
    ['1.2.3', '1.2.3'],
    [' a b ', ' a b '],
    [undefined, ''],
    [Number.NaN, ''],
  ])('%j keeps its digits as %j', (value, text) => {
    expect(decimals.localizeDecimalString(value)).toBe(text)
  })

  test('typed numbers are stored with a point', () => {
    expect(decimals.toDotNumericString(' 1,5 ')).toBe('1.5')
    expect(decimals.toDotNumericString('2,6', 0)).toBe('3')
    expect(decimals.toDotNumericString('abc', 0)).toBe('')
    expect(decimals.toLocalizedDecimalText('1,234.5')).toBe('1,234,5')
  })

  // The decimal comma collides with the default delimiter, so 1,5 needs quotes there but not
  // between semicolons.
  test('a CSV cell is quoted when it must be', () => {
    expect(decimals.toCsvField(1.5)).toBe('"1,5"')
    expect(decimals.toCsvField(1.5, ';')).toBe('1,5')
    expect(decimals.toCsvField('a "b"', ';')).toBe('"a ""b"""')
  })
})
