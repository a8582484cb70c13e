import { existsSync } from 'node:fs'
import type { TestProject } from 'vitest/node'
import { findBrowser } from './findBrowser'
import { serve, serveWithMpo } from './server'

declare module 'vitest' {
  interface ProvidedContext {
    address: string
    addressWithMpo: string
    browserPath: string
  }
}

/** Serves the production build, and the one with MPO, for all test files. */
export default async function setup(project: TestProject) {
  if (!existsSync('dist/index.html'))
    throw new Error('There is no build: run "npm run build" first.')
  const servers = await Promise.all([serve(), serveWithMpo()])
  const [app, appWithMpo] = servers
  project.provide('address', app.address)
  project.provide('addressWithMpo', appWithMpo.address)
  project.provide('browserPath', await findBrowser())
  return () => Promise.all(servers.map(server => server.stop()))
}
