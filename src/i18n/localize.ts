// Lays a language over English, and the partner edition's names over both.
import { CopperDeviceType } from '../core/constants'
import { partnerNames } from '../core/partnerNames'
import type { Strings, Translation } from './tables'

type LooseTable = Record<string, Record<string, string>>

interface PartnerContact {
  address: string
  website: string
}

const { company, app, fiberTester, mpoTester, copperTester, copperTesters } = partnerNames

const partnerWords = [
  [/[Mm]arvex/g, app],
  [/Noxel/g, fiberTester],
  [/Tavik/g, copperTester],
] as const

const inPartnerWords = (text: string): string =>
  partnerWords.reduce((result, [word, replacement]) => result.replace(word, replacement), text)

const partnerTexts = ({ address, website }: PartnerContact): Translation => ({
  AboutUs: { COMPANYNAME: company, COMPANY_ADDRESS: address, WEBSITE: website },
  MobileAppComponent: {
    NOXEL: fiberTester,
    TAVIKLITE: copperTesters[CopperDeviceType.COPPER_LITE],
    TAVIKLITEPLUS: copperTesters[CopperDeviceType.COPPER_LITE_PLUS],
    TAVIKPOE: copperTesters[CopperDeviceType.COPPER_POE],
    MPOSTM: mpoTester,
  },
  DeviceType: { FID: fiberTester, CUD: copperTester, MPO: mpoTester },
})

/** Lays the texts of `upper` over those of `lower`; an empty text covers nothing. */
function overlay(lower: LooseTable, upper: LooseTable): LooseTable {
  const result = { ...lower }
  for (const [section, texts] of Object.entries(upper)) {
    const present = Object.entries(texts).filter(([, text]) => text !== '')
    result[section] = { ...lower[section], ...Object.fromEntries(present) }
  }
  return result
}

const mapTexts = (table: LooseTable, change: (text: string) => string): LooseTable =>
  Object.fromEntries(
    Object.entries(table).map(([section, texts]) => [
      section,
      Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, change(text)])),
    ]),
  )

/**
 * One object whose members are the texts of the current language; it begins with English. With
 * `partner` the partner edition's words and names replace the maker's, once for each table.
 */
export function createStrings(englishTable: Strings, partner?: PartnerContact) {
  const branded = (table: Translation): LooseTable =>
    partner
      ? overlay(mapTexts(table as LooseTable, inPartnerWords), partnerTexts(partner) as LooseTable)
      : (table as LooseTable)

  const english = branded(englishTable)
  const sections = overlay({}, english)
  return {
    strings: sections as unknown as Strings,
    /**
     * The texts are those of a language from now on, and English where it has none. Each section stays
     * the same object, so that code that holds one has its new texts too.
     */
    speak: (table: Translation) => {
      const spoken = table === englishTable ? english : overlay(english, branded(table))
      for (const [name, section] of Object.entries(sections)) {
        const texts = spoken[name]!
        for (const key of Object.keys(section)) if (!(key in texts)) delete section[key]
        Object.assign(section, texts)
      }
    },
  }
}
