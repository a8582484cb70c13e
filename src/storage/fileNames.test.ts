import { expect, test } from 'vitest'
import {
  getFileName,
  isValidJSONFile,
  isValidProjectOrJobName,
  restoreSanitizedFileName,
  sanitizeFileName,
} from './fileNames'

test.each([
  ['a_b:c', 'a_Ub_3Ac'],
  ['x_25', 'x_U25'],
  ['_U_3A', '_UU_U3A'],
  ['%\\/:*?"<>|#', '_25_5C_2F_3A_2A_3F_22_3C_3E_7C_23'],
  ['F1$&Größe 7$&Pass*', 'F1$&Größe 7$&Pass_2A'],
])('"%s" is stored as "%s" and comes back', (name, stored) => {
  expect(sanitizeFileName(name)).toBe(stored)
  expect(restoreSanitizedFileName(stored)).toBe(name)
})

test.each([
  ['Job 1', true],
  ['Job #1', false],
  [' .hidden', false],
  ['..', false],
  ['  ', false],
  ['a/b', false],
  ['線'.repeat(50), true],
  ['線'.repeat(51), false],
  ['_'.repeat(76), false],
])('the project name "%s" is allowed: %s', (name, expected) =>
  expect(isValidProjectOrJobName(name)).toBe(expected),
)

test('a JSON file is known by its type or its name', () => {
  expect(isValidJSONFile({ type: 'Application/JSON', name: 'key' })).toBe(true)
  expect(isValidJSONFile({ type: 'application/octet-stream', name: 'KEY.JSON' })).toBe(true)
  expect(isValidJSONFile({ type: 'text/plain', name: 'key.json.txt' })).toBe(false)
  expect([getFileName('a/b.json'), getFileName('a/'), getFileName('b')]).toEqual([
    'b.json',
    '',
    'b',
  ])
})
