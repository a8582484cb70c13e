import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { findDisorder } from './folderOrder'

/** The faults of a small source tree, given as one line for each of its files. */
function faultsOf(tree: Record<string, string>): string[] {
  const root = mkdtempSync(join(tmpdir(), 'folders-'))
  try {
    for (const [file, line] of Object.entries(tree)) {
      mkdirSync(dirname(join(root, file)), { recursive: true })
      writeFileSync(join(root, file), `${line}\n`)
    }
    return findDisorder(root, Object.keys(tree))
  } finally {
    rmSync(root, { recursive: true })
  }
}

test.each<[what: string, tree: Record<string, string>, fault: string | undefined]>([
  [
    'upwards and beside each other',
    {
      'core/log.ts': "import { platform } from '../platform/platform'",
      'platform/platform.ts': '',
      'results/list.ts': "export { log } from '../core/log'",
      'copper/picture.ts': "export type { Row } from '../results/list'",
    },
    undefined,
  ],
  [
    'a lower folder',
    { 'core/log.ts': "import type { Job } from '../storage/files'", 'storage/files.ts': '' },
    'core/log.ts imports storage/files, which is below it',
  ],
  [
    'a circle of three features',
    {
      'results/list.ts': "import { cord } from '../copper/cord'",
      'copper/cord.ts': "const load = () => import('../mpo/fibers')",
      'mpo/fibers.ts': "import {\n  row,\n} from '../results/row'",
      'results/row.ts': '',
    },
    'A circle: results/list.ts imports copper/cord; copper/cord.ts imports mpo/fibers; ' +
      'mpo/fibers.ts imports results/row',
  ],
  [
    'a folder of no order',
    { 'misc/helpers.ts': '' },
    'misc/ has no place in the order of the folders',
  ],
])('%s', (_, tree, fault) => expect(faultsOf(tree)).toEqual(fault ? [fault] : []))

test('the folders of the app import in their order, and never in a circle', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  const sources = files.filter(file => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file))
  expect(sources.length).toBeGreaterThan(300)
  expect(findDisorder('src', sources)).toEqual([])
})
