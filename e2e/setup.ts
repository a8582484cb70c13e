import { existsSync } from 'node:fs'
import type { TestProject } from 'vitest/node'
import { findBrowser } from './findBrowser'
import { serve } from './server'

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
  const { address, stop } = await serve()
  project.provide('address', address)
  project.provide('browserPath', await findBrowser())
  return stop
}
