import { existsSync } from 'node:fs'
import { preview } from 'vite'
import type { TestProject } from 'vitest/node'
import { findBrowser } from './findBrowser'

declare module 'vitest' {
  interface ProvidedContext {
    address: string
    browserPath: string
  }
}

/** Serves the production build for all test files. */
export default async function setup(project: TestProject) {
  if (!existsSync('dist/index.html'))
    throw new Error('There is no build: run "npm run build" first.')
  const server = await preview({ preview: { port: 0, host: 'localhost' }, logLevel: 'error' })
  project.provide('address', server.resolvedUrls!.local[0]!)
  project.provide('browserPath', await findBrowser())
  return () => server.close()
}
