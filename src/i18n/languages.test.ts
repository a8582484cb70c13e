import { expect, test } from 'vitest'
import { LanguageOptions } from '../core/constants'
import english from './english.json'
import chinese from './languages/chinese.json'
import czech from './languages/czech.json'
import dutch from './languages/dutch.json'
import french from './languages/french.json'
import german from './languages/german.json'
import italian from './languages/italian.json'
import japanese from './languages/japanese.json'
import polish from './languages/polish.json'
import russian from './languages/russian.json'
import spanish from './languages/spanish.json'
import type { Strings, Translation } from './tables'
import type unused from './unused/english.json'

type English = Strings & typeof unused

/** Nothing but what English has. Files may hold more than their type, so it has to be asked for. */
type Known<Table> = {
  [Section in keyof Table]: Section extends keyof English
    ? { [Key in keyof Table[Section]]: Key extends keyof English[Section] ? string : never }
    : never
}
/** A table with an unknown section or key does not compile. */
const known = <Table extends Known<Table>>(table: Table): Translation => table

const tables: Record<Exclude<LanguageOptions, 'ENGLISH'>, Translation> = {
  [LanguageOptions.GERMAN]: known(german),
  [LanguageOptions.JAPANESE]: known(japanese),
  [LanguageOptions.SPANISH]: known(spanish),
  [LanguageOptions.CZECH]: known(czech),
  [LanguageOptions.CHINESE]: known(chinese),
  [LanguageOptions.ITALIAN]: known(italian),
  [LanguageOptions.DUTCH]: known(dutch),
  [LanguageOptions.POLISH]: known(polish),
  [LanguageOptions.RUSSIAN]: known(russian),
  [LanguageOptions.FRENCH]: known(french),
}

// @ts-expect-error: an unknown key
known({ Toast: { DEVICESTATU: '' } })
// @ts-expect-error: an unknown section
known({ Toasts: {} })

/** Texts that differ from the English one in form, and why that does no harm. */
const departures: { [Language in keyof typeof tables]?: Record<string, string> } = {
  GERMAN: {
    'MasterDataScreen.SELECTFILE': 'it does not name the kind of the file',
  },
  CZECH: {
    'home_Autotest.LASTDONETODAY': 'its reader puts a blank before the time',
    'AutomatedAutoTest.BATTERYDESCRIPTIONPART1': 'its reader puts a blank before the charge',
    'CompatibilityScreen.ANDROIDVERSIONINFO': 'its reader puts a blank before the version',
    'ProjectList_screen.ACTIVEPROJECTDELETEDESCRIPTION1': 'brackets stand close to the name',
    'ProjectList_screen.ACTIVEPROJECTDELETEDESCRIPTION2': 'brackets stand close to the name',
    'ModalComponent.SWITCHPROJECTJOBPART4': 'no comma before the project',
  },
}

/** A blank at the end of these joins them with nothing. */
const unjoined: readonly string[] = [
  'CalibrationScreen.TESTINSTRUMENT',
  'CalibrationScreen.SERIALNUMBER',
  'CalibrationScreen.CALIBRATIONDATE',
  'Error.PERMISSIONERRORALL',
]

/** They have no blanks between words, so none is needed where texts are joined. */
const withoutBlanks: readonly string[] = [LanguageOptions.JAPANESE, LanguageOptions.CHINESE]

const count = (text: string, pattern: RegExp): string => (text.match(pattern) ?? []).sort().join()

/** What must not differ: places for values, bold parts, wavelengths, and blanks where texts are joined. */
const formOf = (text: string, hasBlanks: boolean) => ({
  values: count(text, /\{\d\}/g),
  bold: count(text, /\*\*/g),
  wavelengths: count(text, /(850|980|1300|1310|1550)(?!\d)/g),
  ...(hasBlanks && { begin: /^\s*/.exec(text)![0], end: /\s*$/.exec(text)![0] }),
})

const textsOf = (table: Translation) =>
  Object.entries(table).flatMap(([section, texts]) =>
    Object.entries(texts).map(([key, text]) => ({ id: `${section}.${key}`, section, key, text })),
  )
const englishTexts = new Map(textsOf(english).map(({ id, text }) => [id, text]))

test.each(Object.entries(tables))('the texts of %s fit where English ones stand', (name, table) => {
  const hasBlanks = !withoutBlanks.includes(name)
  const known = departures[name as keyof typeof departures] ?? {}
  const compared = textsOf(table).filter(({ id, text }) => text && englishTexts.has(id))
  const differing = compared.filter(({ id, text }) => {
    if (id in known) return false
    const [form, expected] = [text, englishTexts.get(id)!].map(it =>
      formOf(it, hasBlanks && !unjoined.includes(id)),
    )
    return JSON.stringify(form) !== JSON.stringify(expected)
  })
  // One that has to differ is named above, with its reason.
  expect(differing.map(({ id, text }) => `${id}: "${text}"`)).toEqual([])
})

/** What the user tells apart by nothing but the text. */
const choices: [section: keyof Strings, keys: string[]][] = [
  ['SummaryAutoTestScreen', ['ALL', 'PASS', 'FAIL']],
  ['Home_screen', ['PASS', 'FAIL']],
  ['AutoSaveDropDownOptions', ['ALL', 'ONLYPASS', 'NONE']],
  ['UnitsDropDownOptions', ['METER', 'FEET']],
  ['ExportOption', ['PDFEXPORT', 'CSVEXPORT']],
  ['PDFExportFormat', ['A4SIZE', 'LETTERSIZE']],
  ['ConfigurationType', ['LL', 'DEUD', 'DEBD', 'SIMPLEX']],
  ['JumperMethod', ['ONEJUMPER', 'TWOJUMPER', 'THREEJUMPER']],
  ['AdapterPolarityScreen', ['POLARITY_A', 'POLARITY_B', 'POLARITY_C', 'CUSTOM']],
  ['TestOption', ['SINGLEF', 'DUPLEXFSAMEID', 'DUPLEXFSEPARATEID', 'CU_T568A', 'CU_T568B']],
  ['CreateNewLabel', ['SIMPLELABEL', 'IMPORTLABEL', 'ADHOCLABEL']],
]

test.each(Object.entries(tables))('the choices of %s differ', (_, table) => {
  for (const [section, keys] of choices) {
    const texts: Record<string, string> = { ...english[section], ...table[section] }
    const shown = keys.map(key => texts[key] || english[section][key as never])
    expect(new Set(shown).size, `${section}: ${shown.join(', ')}`).toBe(keys.length)
    expect(shown).not.toContain(undefined)
  }
})

test.each(Object.entries(tables))('a verdict of %s is one word on all screens', (_, table) => {
  const { PASS, FAIL } = { ...english.SummaryAutoTestScreen, ...table.SummaryAutoTestScreen }
  expect({ ...english.TestResults, ...table.TestResults }).toMatchObject({
    PASS,
    FAIL,
    PASS_BORDER: `${PASS}*`,
    FAIL_BORDER: `${FAIL}*`,
  })
})
