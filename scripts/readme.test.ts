import { existsSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

test('the map in the README names nothing that has moved', () => {
  const rows = readFileSync('README.md', 'utf8').matchAll(/^\| `(\w+\/)` .*\|(.+)\|$/gm)
  const named = [...rows].flatMap(([, folder, files = '']) =>
    [...files.matchAll(/`([^`]+)`/g)].map(([, file = '']) => [`src/${folder}${file}`, file]),
  )
  expect(named.length).toBeGreaterThan(50)
  expect(named.filter(places => !places.some(existsSync))).toEqual([])
})
