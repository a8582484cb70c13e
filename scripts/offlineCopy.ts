import { createHash } from 'node:crypto'
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join, relative, resolve } from 'node:path'
import type { Plugin } from 'vite'

const source = 'src/platform/serviceWorker.js'

/** Several megabytes for labels, reports, manuals and the demo, which the app's start does not wait for. */
const isLate = (path: string): boolean => /tesseract|traineddata|\.woff$|\.pdf$|\.jpg$/.test(path)

/** The texts of languages, of which a user needs one. */
const isChosen = (path: string): boolean => /^build\/[^/]+\.json$/.test(path)

/** Writes the service worker with the list of all files of the build. */
export function offlineCopy(): Plugin {
  let root = ''
  let output = ''
  return {
    name: 'offline-copy',
    apply: 'build',
    configResolved(config) {
      root = config.root
      output = resolve(root, config.build.outDir)
    },
    async closeBundle() {
      const files: Record<string, string> = {}
      for (const entry of await readdir(output, { recursive: true, withFileTypes: true })) {
        if (!entry.isFile() || entry.name.endsWith('.map')) continue
        const file = join(entry.parentPath, entry.name)
        const hash = createHash('sha256')
          .update(await readFile(file))
          .digest('hex')
        files[relative(output, file).replaceAll('\\', '/')] = hash.slice(0, 16)
      }
      const worker = await readFile(join(root, source), 'utf8')
      const late = Object.keys(files).filter(isLate)
      const lists = { files, late, chosen: Object.keys(files).filter(isChosen) }
      const text = Object.entries(lists)
        .map(([name, list]) => `const ${name} = ${JSON.stringify(list)}\n`)
        .concat(worker)
        .join('')
      await writeFile(join(output, 'serviceWorker.js'), text)
    },
  }
}
