import { LanguageOptions } from '../core/constants'
import { readBuiltFile } from '../platform/builtFile'
import { keepOffline } from '../platform/keepOffline'
import type english from './english.json'

/** What the picker calls them, in its order. */
export const LanguageStrings: Readonly<Record<LanguageOptions, string>> = {
  [LanguageOptions.ENGLISH]: 'English',
  [LanguageOptions.GERMAN]: 'German (Deutsch)',
  [LanguageOptions.JAPANESE]: 'Japanese (日本語)',
  [LanguageOptions.SPANISH]: 'Spanish (Español)',
  [LanguageOptions.CZECH]: 'Czech (Čeština)',
  [LanguageOptions.CHINESE]: 'Chinese (中文)',
  [LanguageOptions.ITALIAN]: 'Italian (Italiano)',
  [LanguageOptions.DUTCH]: 'Dutch (Nederlands)',
  [LanguageOptions.POLISH]: 'Polish (Polski)',
  [LanguageOptions.RUSSIAN]: 'Russian (Русский)',
  [LanguageOptions.FRENCH]: 'French (français)',
}

export const languages = Object.keys(LanguageStrings) as LanguageOptions[]

/** As the browser and its formatters know them. */
export const languageTags: Readonly<Record<LanguageOptions, string>> = {
  [LanguageOptions.ENGLISH]: 'en',
  [LanguageOptions.GERMAN]: 'de',
  [LanguageOptions.JAPANESE]: 'ja',
  [LanguageOptions.SPANISH]: 'es',
  [LanguageOptions.CZECH]: 'cs',
  [LanguageOptions.CHINESE]: 'zh-Hans',
  [LanguageOptions.ITALIAN]: 'it',
  [LanguageOptions.DUTCH]: 'nl',
  [LanguageOptions.POLISH]: 'pl',
  [LanguageOptions.RUSSIAN]: 'ru',
  [LanguageOptions.FRENCH]: 'fr',
}

type EnglishTable = typeof english

/** Texts that a language may have of its own where English makes do with a neighbour's. */
interface OwnTexts {
  PDFHEADERS: { COPPER_PINOUT?: string }
  ProfileDetailsScreen: { COPPER_PINOUT?: string }
}

export type Strings = {
  -readonly [Section in keyof EnglishTable]: EnglishTable[Section] &
    (Section extends keyof OwnTexts ? OwnTexts[Section] : unknown)
}

/** A language's own file. What it lacks or leaves empty is served in English. */
export type Translation = { [Section in keyof Strings]?: Partial<Strings[Section]> }

const addresses = import.meta.glob<string>('./languages/*.json', {
  query: '?url',
  import: 'default',
  eager: true,
})

/** A dead network would leave the user waiting for minutes. */
const LIMIT_MS = 20_000

/** Fetches the texts of a language, and has them kept for a start without a network. */
export async function readTable(language: LanguageOptions): Promise<Translation> {
  const address = addresses[`./languages/${language.toLowerCase()}.json`]
  if (!address) return {}
  const bytes = await readBuiltFile(address, AbortSignal.timeout(LIMIT_MS))
  const table = JSON.parse(new TextDecoder().decode(bytes))
  keepOffline(address)
  return table
}
