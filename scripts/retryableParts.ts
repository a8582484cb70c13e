import type { Plugin } from 'vite'

/** Vite's own module for what is loaded later, which can't be asked a second time. */
const helper = '\0vite/preload-helper.js'

/** Has the build load the parts of the app through `loadPart`. */
export const retryableParts = (): Plugin => ({
  name: 'retryable-parts',
  apply: 'build',
  enforce: 'pre',
  load: id =>
    id === helper ? `export { loadPart as __vitePreload } from '/src/platform/loadPart.ts'` : null,
})
