import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const readme = readFileSync('README.md', 'utf8')

test('the README has a row for each folder of the code', () => {
  const named = [...readme.matchAll(/^\| `(\w+)\/` /gm)].map(([, folder]) => folder)
  const folders = readdirSync('src', { withFileTypes: true }).filter(entry => entry.isDirectory())
  expect(named.toSorted()).toEqual(folders.map(folder => folder.name).toSorted())
})

test('the README sends nobody to a file that has moved', () => {
  const named = readme.match(/\b[\w/]+\/[\w.]+\.(?:tsx?|css|csv|json|sql)\b/g) ?? []
  expect(named.length).toBeGreaterThan(50)
  expect(named.filter(file => !existsSync(`src/${file}`) && !existsSync(file))).toEqual([])
})
