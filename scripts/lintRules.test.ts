import { spawnSync } from 'node:child_process'
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'

const imports = 'lint/style/noRestrictedImports'
const globals = 'lint/style/noRestrictedGlobals'
const cycles = 'lint/suspicious/noImportCycles'
const texts = 'lint/style/noJsxLiterals'

/** A folder, one line in a file of it, and the rule that must refuse the line. */
const planted: [folder: string, line: string, rule?: string][] = [
  ['core', "export { cycle } from '../storage/1'", cycles],
  ['storage', "export { cycle } from '../core/0'", cycles],

  ['results', "export { Network } from '@capacitor/network'", imports],
  ['results', "export const load = () => import('@capacitor-community/bluetooth-le')", imports],
  ['shell', "import 'idb'", imports],
  ['factory', "export const load = () => import('@firebase/firestore/lite')", imports],
  ['results', 'export const language = navigator.language', globals],
  ['shell', "export const answer = fetch('data')", globals],
  ['results', "export const language = window.localStorage.getItem('language')", globals],
  ['results', 'export const { indexedDB } = globalThis', globals],
  ['platform', "export { openDB } from 'idb'"],
  ['platform', 'export const language = navigator.language'],
  ['platform', "export { log } from '../core/logger'", imports],
  ['platform/standIns', "export { log } from '../../core/logger'", imports],
  ['platform/standIns', "export { Network } from '../network'"],

  ['measurement', "export { CurrentProfile } from '../core/currentProfile'", imports],
  ['testRun', "export { CurrentProfile } from '../core/currentProfile'", imports],
  ['testRun', "import 'idb'", imports],
  ['testing', "export { CurrentProfile } from '../core/currentProfile'"],

  ['results', "export { default } from '../testing/HubScreen'", imports],
  ['testing', "export const load = () => import('./HubScreen')", imports],
  ['testing', "export type { Props } from './HubScreen'", imports],
  ['shell', "export const load = () => import('../testing/HubScreen')"],
  ['results', "export { default } from '../ui/CustomScreen'"],
  ['results', "export { default } from '../ui/frames/ChooseScreen'"],
  ['ui', "export { default } from './CustomScreen'"],
  ['ui/frames', "export { default } from '../CustomScreen'"],

  ['results', 'export const Title = () => <h1>Results</h1>', texts],
  ['results', 'export const Loss = ({ loss }: { loss: string }) => <p>{loss} (dB)</p>'],
  ['factory/station', 'export const Title = () => <h1>Steps</h1>'],
]

const fileOf = (index: number) => `src/${planted[index]![0]}/${index}.tsx`

let folder: string
const broken = new Map<string, string[]>()

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'lint-'))
  for (const name of ['biome.json', '.gitignore']) copyFileSync(name, join(folder, name))
  for (const [index, [, line]] of planted.entries()) {
    const file = join(folder, fileOf(index))
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, `${line}\n`)
  }
  const biome = join(process.cwd(), 'node_modules/@biomejs/biome/bin/biome')
  const { stdout } = spawnSync(process.execPath, [biome, 'lint', '--reporter=json'], {
    cwd: folder,
    encoding: 'utf8',
  })
  const { diagnostics } = JSON.parse(stdout) as {
    diagnostics: { category: string; location: { path: string } }[]
  }
  for (const { category, location } of diagnostics) {
    broken.set(location.path, [...(broken.get(location.path) ?? []), category])
  }
})

afterAll(() => rmSync(folder, { recursive: true }))

test.each(planted.map(([place, line, rule], index) => ({ place, line, rule, index })))(
  '$place: $line',
  ({ rule, index }) => expect(broken.get(fileOf(index)) ?? []).toEqual(rule ? [rule] : []),
)
