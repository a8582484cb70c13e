import { expect, test } from 'vitest'
import { createStrings } from './localize'
import { type Tables, tables } from './tables'

const withGerman: Tables = {
  ...tables,
  GERMAN: {
    Permissions: { photoPermisssion: 'Marvex braucht Zugriff', cameraPermisssion: '' },
    DeviceType: { CUD: 'Tavik' },
    PDFHEADERS: { COPPER_PINOUT: 'Belegung' },
  },
}
const partner = { address: 'Street 1', website: 'partner.example' }

test('a language serves its own texts and English for the rest', () => {
  const { strings, setLanguage } = createStrings(withGerman)
  expect(strings.Permissions.photoPermisssion).toBe('Permission Required')

  setLanguage('GERMAN')
  expect(strings.Permissions.photoPermisssion).toBe('Marvex braucht Zugriff')
  expect(strings.Permissions.cameraPermisssion).toBe('Permission Required')
  expect(strings.PDFHEADERS.COPPER_PINOUT).toBe('Belegung')
  expect(strings.home_Autotest.AUTOTEST).toBe('Auto Test')

  setLanguage('ENGLISH')
  expect(strings.Permissions.photoPermisssion).toBe('Permission Required')
  expect(strings.PDFHEADERS.COPPER_PINOUT).toBeUndefined()
})

test('the partner edition speaks of its own products in every language', () => {
  const { strings, setLanguage } = createStrings(withGerman, partner)
  expect(strings.bleText.CLOSEDETAILS).toBe('Do you want to close the Orlinga application?')
  for (const language of ['ENGLISH', 'GERMAN', 'FRENCH'] as const) {
    setLanguage(language)
    expect(strings.DeviceType).toEqual({
      FID: 'Tarnello',
      CUD: 'Copper tester',
      MPO: 'Tarnello-MPO',
    })
    expect(strings.AboutUs.COMPANY_ADDRESS).toBe('Street 1')
    expect(strings.AboutUs.CLOSE).toBe('Close')
  }
  setLanguage('GERMAN')
  expect(strings.Permissions.photoPermisssion).toBe('Orlinga braucht Zugriff')
})
