// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { LanguageOptions } from '../core/constants'
import { readBuiltFile } from '../platform/builtFile'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { decodeText } from './decodeText'
import { setLanguage } from './strings'

vi.mock('../platform/builtFile')
vi.mocked(readBuiltFile).mockResolvedValue(new TextEncoder().encode('{}'))

beforeEach(() => void useMemoryPlatform())

const decode = (hex: string) => decodeText(new Uint8Array(Buffer.from(hex, 'hex')).buffer)

test.each<[LanguageOptions, locale: string, hex: string, text: string]>([
  ['POLISH', 'en-US', 'a3f3649f2d3031', 'Łódź-01'],
  ['ENGLISH', 'pl-PL', 'a3f3649f2d3031', 'Łódź-01'],
  ['CZECH', 'de-DE', '8a616368747931', 'Šachty1'],
  ['RUSSIAN', 'en-US', 'caf3f5edff2031', 'Кухня 1'],
  ['ENGLISH', 'el-GR', 'caf4dff1e9ef2031', 'Κτίριο 1'],
  ['JAPANESE', 'en-US', '89ef8b638eba2d31', '会議室-1'],
  ['JAPANESE', 'en-US', 'd9b0d12d31', 'ﾙｰﾑ-1'],
  ['CHINESE', 'en-US', 'b0ecb9abcad231', '办公室1'],
  ['ENGLISH', 'zh-TW', 'bfeca4bdabc731', '辦公室1'],
  ['GERMAN', 'ru-RU', '4bfc63686531', 'Küche1'],
  ['ENGLISH', 'en-GB', '4bfc63686531', 'Küche1'],
  ['ENGLISH', 'en-US@posix', '4bfc63686531', 'Küche1'],
])('an old file is read in %s on a phone in %s', async (language, locale, hex, text) => {
  useMemoryPlatform({ device: { locale } })
  await setLanguage(language)
  expect(decode(hex)).toBe(text)
})

test.each([
  ['utf8', 'Łódź-01'],
  ['utf8', '\ufeffКухня\n会議室'],
  ['utf16le', '\ufeffŁódź-01\tКухня'],
])('a file in %s is read as it is in any language: %j', async (characterSet, text) => {
  await setLanguage('RUSSIAN')
  const bytes = Buffer.from(text, characterSet as BufferEncoding)
  expect(decode(bytes.toString('hex'))).toBe(text.replace('\ufeff', ''))
  const isSwapped = characterSet === 'utf16le'
  if (isSwapped) expect(decode(bytes.swap16().toString('hex'))).toBe(text.replace('\ufeff', ''))
})

test('a western file in UTF-16 needs no mark, and what is no text stays that', () => {
  const decodeUtf16 = (text: string) => decode(Buffer.from(text, 'utf16le').toString('hex'))
  const table = '1310;1;\u22123,25;23 °C\n'
  expect(decodeUtf16(table)).toBe(table)
  expect(decodeUtf16('a\0b')).toContain('\0')
  expect(decode('0102000000')).toContain('\0')
})

test('a damaged byte costs one letter', async () => {
  await setLanguage('POLISH')
  const bytes = Buffer.from('Łódź-01\nŁódź-02')
  bytes[1] = 0x20
  expect(decode(bytes.toString('hex'))).toBe('\ufffd ódź-01\nŁódź-02')
})
