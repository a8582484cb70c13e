import type { Plugin } from 'vite'
import { listShippedFiles, readShippedFile } from '../src/platform/assetFolder'

const moduleName = 'virtual:shipped-files'
const resolvedName = `\0${moduleName}`

/** Puts the asset folder beside the page and tells the app what is in it: a browser cannot list. */
export function shippedFiles(): Plugin {
  return {
    name: 'shipped-files',
    resolveId: id => (id === moduleName ? resolvedName : undefined),
    async load(id) {
      if (id !== resolvedName) return undefined
      return `export default ${JSON.stringify(await listShippedFiles())}`
    },
    async generateBundle() {
      for (const path of await listShippedFiles()) {
        const source = await readShippedFile(path)
        this.emitFile({ type: 'asset', fileName: `assets/${path}`, source })
      }
    },
    configureServer({ middlewares }) {
      // The development server finds the other files by itself.
      middlewares.use('/assets', async (request, response, next) => {
        const path = request.url!.slice(1)
        if (path.endsWith('.db')) response.end(await readShippedFile(path))
        else next()
      })
    },
  }
}
