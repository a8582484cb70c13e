import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import english from './english.json'

/** The names of these are put together from parts. */
const composed: readonly string[] = ['CSVHeaders']

test('the code names the key of each English text, so that a search for the text leads on', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(file => /\.tsx?$/.test(file) && !/\.test\.|fixture/i.test(file))
    .map(file => readFileSync(`src/${file}`, 'utf8'))
  const words = new Set(files.flatMap(text => text.match(/\w+/g) ?? []))
  const unnamed = Object.entries(english)
    .filter(([section]) => !composed.includes(section))
    .flatMap(([section, texts]) => Object.keys(texts).map(key => ({ section, key })))
    .filter(({ section, key }) => !words.has(section) || !words.has(key))
  // A text that nothing shows any more belongs in `unused/english.json`.
  expect(unnamed).toEqual([])
})
