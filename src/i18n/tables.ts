import { LanguageOptions } from '../core/constants'
import english from './english.json'

/** In the order of the language picker. */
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

export type Tables = { ENGLISH: Strings } & Partial<Record<LanguageOptions, Translation>>

/** Every language that the app speaks: one JSON file each, named like `english.json`. */
export const tables: Tables = {
  [LanguageOptions.ENGLISH]: english,
}
