import { buildSettings } from '../core/buildSettings'
import { LanguageOptions } from '../core/constants'
import { isQeb } from '../core/edition'
import { tellReaders } from '../core/readers'
import english from './english.json'
import { createStrings } from './localize'
import { readTable, type Translation } from './tables'

const { strings, speak } = createStrings(english, isQeb ? buildSettings.partnerContact : undefined)

/**
 * Every text of the app, by section and key, in the language chosen now: read a text at the moment
 * you show or write it. English serves whatever the language lacks.
 */
export { strings }

/** For what is in English in every language. */
export const englishStrings: typeof english = english

/** That of the texts. */
export let CurrentLanguage: LanguageOptions = LanguageOptions.ENGLISH

let wanted: LanguageOptions = CurrentLanguage
const tables = new Map<LanguageOptions, Promise<Translation>>([
  [LanguageOptions.ENGLISH, Promise.resolve(english)],
])

function loadTable(language: LanguageOptions): Promise<Translation> {
  const known = tables.get(language)
  if (known) return known
  const table = readTable(language)
  tables.set(language, table)
  table.catch(() => tables.delete(language))
  return table
}

/**
 * Changes the texts as soon as those of the language are there. The last call wins: what becomes of the
 * others matters to nobody.
 */
export async function setLanguage(language: LanguageOptions): Promise<void> {
  wanted = language
  const table = await loadTable(language).catch(error => {
    if (wanted === language) throw error
  })
  if (!table || wanted !== language || CurrentLanguage === language) return
  speak(table)
  CurrentLanguage = language
  tellReaders()
}
