import { expect, test } from 'vitest'
import english from './english.json'
import { createStrings } from './localize'
import type { Translation } from './tables'

const german: Translation = {
  Permissions: { cameraIsRequired: 'Marvex braucht Zugriff', cameraPermisssion: '' },
  DeviceType: { CUD: 'Tavik' },
  PDFHEADERS: { COPPER_PINOUT: 'Belegung' },
}
const partner = { address: 'Street 1', website: 'partner.example' }

test('a language serves its own texts and English for the rest', () => {
  const { strings, speak } = createStrings(english)
  const { Permissions: held } = strings
  expect(strings.Permissions.cameraIsRequired).toBe(english.Permissions.cameraIsRequired)

  speak(german)
  expect(strings.Permissions.cameraIsRequired).toBe('Marvex braucht Zugriff')
  expect(held.cameraIsRequired).toBe('Marvex braucht Zugriff')
  expect(strings.Permissions.cameraPermisssion).toBe('Permission Required')
  expect(strings.PDFHEADERS.COPPER_PINOUT).toBe('Belegung')
  expect(strings.home_Autotest.AUTOTEST).toBe('Auto Test')

  speak(english)
  expect(strings.Permissions.cameraIsRequired).toBe(english.Permissions.cameraIsRequired)
  expect(strings.PDFHEADERS.COPPER_PINOUT).toBeUndefined()
})

test('the partner edition speaks of its own products in every language', () => {
  const { strings, speak } = createStrings(english, partner)
  expect(strings.bleText.CLOSEDETAILS).toBe('Do you want to close the Orlinga application?')
  for (const table of [english, german, {}]) {
    speak(table)
    expect(strings.DeviceType).toEqual({
      FID: 'Tarnello',
      CUD: 'Copper tester',
      MPO: 'Tarnello-MPO',
    })
    expect(strings.AboutUs.COMPANY_ADDRESS).toBe('Street 1')
    expect(strings.AboutUs.CLOSE).toBe('Close')
  }
  speak(german)
  expect(strings.Permissions.cameraIsRequired).toBe('Orlinga braucht Zugriff')
})
