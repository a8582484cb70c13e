// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { readBuiltFile } from '../platform/builtFile'
import { compareNames } from './nameOrder'
import { CurrentLanguage, setLanguage, strings } from './strings'

vi.mock('../platform/builtFile')

const file = (text: string) =>
  new TextEncoder().encode(JSON.stringify({ ModalComponent: { CANCEL: text } }))

beforeEach(async () => {
  await setLanguage('ENGLISH')
})

test('the language chosen last is spoken, whichever file comes first', async () => {
  let deliver = (_: Uint8Array<ArrayBuffer>) => {}
  vi.mocked(readBuiltFile)
    .mockReturnValueOnce(new Promise(resolve => (deliver = resolve)))
    .mockResolvedValueOnce(file('Annuleren'))
  const german = setLanguage('GERMAN')
  await setLanguage('DUTCH')
  deliver(file('Abbrechen'))
  await german
  expect([CurrentLanguage, strings.ModalComponent.CANCEL]).toEqual(['DUTCH', 'Annuleren'])
})

test('nobody hears of the failure of a language that is no longer wanted', async () => {
  vi.mocked(readBuiltFile).mockRejectedValueOnce(new Error('offline'))
  const italian = setLanguage('ITALIAN')
  await setLanguage('ENGLISH')
  await expect(italian).resolves.toBeUndefined()
})

test('a language that cannot be loaded changes nothing, and can be chosen again', async () => {
  vi.mocked(readBuiltFile)
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValueOnce(file('Annuler'))
  await expect(setLanguage('FRENCH')).rejects.toThrow('offline')
  expect([CurrentLanguage, strings.ModalComponent.CANCEL]).toEqual(['ENGLISH', 'CANCEL'])
  await setLanguage('FRENCH')
  expect(strings.ModalComponent.CANCEL).toBe('Annuler')
})

test('names are sorted as the language does, and by their numbers', async () => {
  const names = ['Hala 10', 'Chodba', 'Hala 2', 'Dvůr']
  expect(names.toSorted(compareNames)).toEqual(['Chodba', 'Dvůr', 'Hala 2', 'Hala 10'])
  vi.mocked(readBuiltFile).mockResolvedValueOnce(file('Zrušit'))
  await setLanguage('CZECH')
  expect(names.toSorted(compareNames)).toEqual(['Dvůr', 'Hala 2', 'Hala 10', 'Chodba'])
})
