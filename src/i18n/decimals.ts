import { platform } from '../platform/platform'

/** Anything that a record or an input field may hold; what is no number is never an error. */
type Loose = unknown
type Digits = number | 'preserve'
type DecimalSeparator = ',' | '.'

export const DEFAULT_DISPLAY_DECIMALS = 1

const commaRegions = new Set(
  (
    'AL AT BA BE BG BR CH CL CO CY CZ DE DK EE ES FI FO FR HR HU ID IS IT LT LU LV MK MT NL NO PL ' +
    'PT RO RS RU SE SI SK TR UA VN ZA'
  ).split(' '),
)
const commaLanguages = new Set(
  (
    'af az be bg bs ca cs da de el es et eu fi fo fr gl hr hu hy id is it ka kk ky lt lv mk mn nb ' +
    'nl nn no pl pt ro ru sk sl sq sr sv tr uk uz vi'
  ).split(' '),
)

const plainNumber = /^[+-]?\d+(?:[.,]\d+)?$/
const numberWithUnit = /^([+-]?\d+)[.,](\d+)(\s*(?:dBm?|ns|ms|m|ft|s|%|Ω|Omega)?)$/i

let cachedSeparator: DecimalSeparator | undefined

function formatterLocale(): string {
  try {
    return Intl.NumberFormat().resolvedOptions().locale
  } catch {
    return ''
  }
}

function formatterWritesComma(): boolean {
  try {
    return Intl.NumberFormat().format(1.1).includes(',')
  } catch {
    return false
  }
}

function findSeparator(): DecimalSeparator {
  if (formatterWritesComma()) return ','
  // "de-CH", or "de_CH" on some phones.
  const tag = formatterLocale() || platform.device.locale
  const [language = '', ...more] = tag.trim().split(/[-_]/).filter(Boolean)
  const region = more.at(-1)
  const usesComma = region
    ? commaRegions.has(region.toUpperCase())
    : commaLanguages.has(language.toLowerCase())
  return usesComma ? ',' : '.'
}

export function getDecimalSeparator(): DecimalSeparator {
  cachedSeparator ??= findSeparator()
  return cachedSeparator
}

/** Reads the phone's locale again, as it may have changed while the app was in the background. */
export function refreshDecimalSeparator(): DecimalSeparator {
  cachedSeparator = undefined
  return getDecimalSeparator()
}

const withSeparator = (text: string): string => text.replace('.', getDecimalSeparator())

const textOf = (value: Loose): string => (value == null ? '' : String(value))

/** The number with which a value begins, whatever its separator; nothing where there is none. */
export function readDecimal(value: Loose): number | undefined {
  const number =
    typeof value === 'number' ? value : Number.parseFloat(textOf(value).replaceAll(',', '.').trim())
  return Number.isFinite(number) ? number : undefined
}

/** Rounds on the decimal text, half up: 1.005 gives 1.01 with 2 digits. */
function toRoundedString(value: number, digits: number): string {
  const places = Math.min(20, Math.max(0, Math.trunc(digits)))
  const shifted = Number(`${value}e${places}`)
  const rounded = Number(`${Math.round(shifted)}e-${places}`)
  // A text that holds an exponent cannot take a second one.
  const text = (Number.isFinite(rounded) ? rounded : value).toFixed(places)
  return Number(text) === 0 ? text.replace('-', '') : text
}

export function toDotDecimalString(value: Loose, digits = DEFAULT_DISPLAY_DECIMALS): string {
  const number = readDecimal(value)
  return number === undefined ? '' : toRoundedString(number, digits)
}

export const formatDecimalNumber = (value: Loose, digits = DEFAULT_DISPLAY_DECIMALS): string =>
  withSeparator(toDotDecimalString(value, digits))

/** The value's own digits, unrounded, with the phone's separator. Knows the usual units. */
export function localizeDecimalString(value: Loose): string {
  if (typeof value === 'number') return Number.isFinite(value) ? withSeparator(String(value)) : ''
  const text = textOf(value)
  const trimmed = text.trim()
  const [, whole, fraction, unit] = numberWithUnit.exec(trimmed) ?? []
  if (fraction) return `${whole}${getDecimalSeparator()}${fraction}${unit}`
  return trimmed === '' || plainNumber.test(trimmed) ? trimmed : text
}

export const formatNumericForDisplay = (value: Loose, digits: Digits = 'preserve'): string =>
  digits === 'preserve' ? localizeDecimalString(value) : formatDecimalNumber(value, digits)

/** A typed number as it is stored: with a point. */
export function toDotNumericString(value: Loose, digits: Digits = 'preserve'): string {
  const text = textOf(value).trim()
  return digits === 'preserve' ? text.replace(',', '.') : toDotDecimalString(text, digits)
}

/** Every point and comma becomes the phone's separator, whatever else the text holds. */
export const toLocalizedDecimalText = (value: Loose): string =>
  textOf(value).replace(/[.,]/g, getDecimalSeparator())

const quoted = (text: string): string => `"${text.replaceAll('"', '""')}"`

export function toCsvField(value: Loose, delimiter = ','): string {
  const text = localizeDecimalString(value)
  return text.includes(delimiter) || /["\r\n]/.test(text) ? quoted(text) : text
}

platform.lifecycle.onForeground(refreshDecimalSeparator)
