// Text from files of the user, which do not say in which character set they were written.
import { LanguageOptions } from '../core/constants'
import { platform } from '../platform/platform'
import { CurrentLanguage } from './strings'
import { languageTags } from './tables'

/** In which spreadsheets save tables unless they are asked for another, by the languages of the computer. */
const codePages: readonly (readonly [codePage: string, languages: string])[] = [
  ['windows-1250', 'bs cs hr hu pl ro sk sl sq sr-Latn'],
  ['windows-1251', 'be bg kk ky mk mn ru sr tg uk'],
  ['windows-1253', 'el'],
  ['windows-1254', 'az tr uz'],
  ['windows-1255', 'he'],
  ['windows-1256', 'ar fa ur'],
  ['windows-1257', 'et lt lv'],
  ['windows-1258', 'vi'],
  ['windows-874', 'th'],
  ['shift_jis', 'ja'],
  ['euc-kr', 'ko'],
  ['big5', 'zh-Hant'],
  ['gbk', 'zh'],
]

const WESTERN = 'windows-1252'

function findCodePage(locale: string): string {
  const find = (wanted: string) =>
    codePages.find(([, languages]) => languages.split(' ').includes(wanted))?.[0]
  try {
    const { language, script } = new Intl.Locale(locale).maximize()
    return find(`${language}-${script}`) ?? find(language) ?? WESTERN
  } catch {
    // Some systems name a language as no browser does, such as "en-US@posix".
    return WESTERN
  }
}

/** English is also for those whose language the app lacks, so that of the phone decides. */
const localeOfFiles = (): string =>
  CurrentLanguage === LanguageOptions.ENGLISH
    ? platform.device.locale
    : languageTags[CurrentLanguage]

const count = (text: string, pattern: RegExp): number => text.match(pattern)?.length ?? 0

/** Other character sets make hardly a letter of it. A file of which a byte is damaged lacks one. */
const isMostlySound = (text: string): boolean =>
  count(text, /[^\0-\x7f\ufffd]/g) > count(text, /\ufffd/g)

/** Only Unicode files begin with these. */
const marks: readonly (readonly [mark: string, characterSet: string])[] = [
  ['255,254', 'utf-16le'],
  ['254,255', 'utf-16be'],
]

/** In a western file in UTF-16 most letters have a zero byte. What is no text makes odd signs of them. */
function decodeWide(bytes: ArrayBuffer, text: string): string | undefined {
  if (count(text, /\0/g) * 10 <= text.length) return undefined
  const wide = new TextDecoder('utf-16le').decode(bytes)
  return /[^\P{Cc}\t\r\n]|\ufffd/u.test(wide) ? undefined : wide
}

export function decodeText(bytes: ArrayBuffer): string {
  const mark = String(new Uint8Array(bytes.slice(0, 2)))
  const marked = marks.find(([known]) => known === mark)
  if (marked) return new TextDecoder(marked[1]).decode(bytes)
  const text = new TextDecoder().decode(bytes)
  const wide = decodeWide(bytes, text)
  if (wide !== undefined) return wide
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return isMostlySound(text) ? text : new TextDecoder(findCodePage(localeOfFiles())).decode(bytes)
  }
}
