/*
 * Checks what readLabelFile makes of a file: the labels of its first column, the list's name, a
 * heading, the number of repeats, or a refusal with a reason. The cases pass content as text, or
 * as bytes where the character set matters.
 */
import { expect, test } from 'vitest'
import { strings } from '../../i18n/strings'
import { readLabelFile } from './labelImport'

/**
 * The dot within the name shows that only the last ending is cut off, leaving "Hall 1.2".
 */
const fileOf = (content: string | Uint8Array<ArrayBuffer>) => new File([content], 'Hall 1.2.csv')
/**
 * Writes one byte per character, so "ü" becomes the single byte 0xFC, which is not valid UTF-8
 * here.
 */
const latin = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0))

test.each<[name: string, file: string | Uint8Array<ArrayBuffer>, labels: string[]]>([
  [
    'labels stay text, and blank lines are none',
    '1-2\n\n  007\r\nTRUE 1\n',
    ['1-2', '007', 'TRUE 1'],
  ],
  ['a byte order mark', '\uFEFFA-1\nA-2', ['A-1', 'A-2']],
  ['the first column of a table', 'Kabel;Raum\r\nA-1;12\r\nA-2;\r\n;13', ['A-1', 'A-2']],
  ['a comma in a label', 'Room 1, left\nRoom 1, right', ['Room 1, left', 'Room 1, right']],
  ['quotes', '"Room 1, left",x\n"Room ""2"""', ['Room 1, left', 'Room "2"']],
  ['a quote that nothing closes', '"A 1\nA 2', ['"A 1', 'A 2']],
  ['an old character set', latin('Küche 1\nKüche 2'), ['Küche 1', 'Küche 2']],
  ['names without numbers have no heading', 'Kitchen\nBath', ['Kitchen', 'Bath']],
  ['lines that end in the old way of a Mac', 'A-1\rA-2', ['A-1', 'A-2']],
])('%s', async (_, file, labels) => {
  expect((await readLabelFile(fileOf(file))).labels).toEqual(labels)
})

test('the user can be told of a heading and of labels that are repeated', async () => {
  // A-1 occurs three times and is kept once, which makes two repeats.
  const file = fileOf('Label\nA-1\nB-2\nA-1\nA-1')
  expect(await readLabelFile(file)).toEqual({
    name: 'Hall 1.2',
    labels: ['A-1', 'B-2'],
    heading: 'Label',
    repeated: 2,
  })
})

/**
 * Numbered from A0, so no two are alike and repeats cannot lower the count.
 */
const count = (length: number) => Array.from({ length }, (_, i) => `A${i}`).join('\n')

// A given text needs only to occur in the error's message, so "too long" is enough.
test.each([
  ['nothing but blanks', ' \n\n', strings.Toast.NOVALIDLABELSFOUNDINFILE],
  ['a label that would be taken apart', 'A-1\nC$&3', strings.home_Autotest.ALERTVALIDCABLE],
  ['a label that no file can be called', `A-1\n${'9'.repeat(200)}`, 'too long'],
  ['more labels than a phone keeps up with', count(100_001), '100,000'],
  ['a spreadsheet', 'PK\u0003\0', 'no text'],
])('refused: %s', async (_, file, reason) => {
  await expect(readLabelFile(fileOf(file))).rejects.toThrow(reason)
})

// The limit itself is still allowed; one label more is refused above.
test('the longest list is read', async () => {
  expect((await readLabelFile(fileOf(count(100_000)))).labels).toHaveLength(100_000)
})
