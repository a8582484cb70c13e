/*
 * Pins down how names are escaped for the disk and read back, which names a project or job may
 * have, and which files count as JSON. The OneDrive case changes the shared current user and
 * leaves it changed.
 */
import { expect, test } from 'vitest'
import { CloudStorageType } from '../core/constants'
import { setCurrentUser } from '../core/current'
import {
  findFaultOfName,
  getFileName,
  isValidJSONFile,
  isValidProjectOrJobName,
  restoreSanitizedFileName,
  sanitizeFileName,
} from './fileNames'

// Underscores are escaped first, so "x_25" becomes "x_U25". U is no hex digit, so reading back
// cannot take it for the escape of "%".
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

// The limit is 150 UTF-8 bytes after escaping: 50 of these characters at 3 bytes each just fit, 51
// make 153, and 76 underscores double to 152.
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

test('what OneDrive refuses is no name for those who work there', () => {
  const refused = ['~Room', 'Room 1.', 'con', 'Com7', 'LPT0', 'nul']
  // "COM10" passes because the pattern allows one digit and then the end of the name.
  const taken = ['Room~', 'Room.1', 'Conference', 'COM10']
  const faults = (names: string[]) => names.map(name => findFaultOfName(name, []))
  const signIn = (cloudStorageType: CloudStorageType) =>
    setCurrentUser({ isLocal: false, cloudStorageType })
  signIn(CloudStorageType.ONE_DRIVE)
  expect(new Set(faults(refused))).toEqual(new Set(['invalid']))
  expect(new Set(faults(taken))).toEqual(new Set([undefined]))
  signIn(CloudStorageType.GOOGLE_DRIVE)
  expect(new Set(faults(refused))).toEqual(new Set([undefined]))
})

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
