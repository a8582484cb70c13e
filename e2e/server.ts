import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { preview } from 'vite'
import { cloudSettings } from './cloudSettings'

/** Serves the production build, or a copy of it. Without the server an app has no network. */
export async function serve(outDir = 'dist', untilBuilt = async () => {}) {
  const server = await preview({
    build: { outDir },
    preview: { port: 0, host: 'localhost' },
    plugins: [
      {
        name: 'until-built',
        configurePreviewServer({ middlewares }) {
          middlewares.use((_, __, next) => void untilBuilt().then(next, next))
        },
      },
    ],
    logLevel: 'error',
  })
  return { address: server.resolvedUrls!.local[0]!, stop: () => server.close() }
}

const mpoBuild = '.cache/withMpo'
const viteBuild = ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn', '--emptyOutDir']

/**
 * Serves the app with MPO switched on and cloud drives to sign in to. The first request has it built, while
 * other tests run.
 */
export async function serveWithMpo() {
  const end = new AbortController()
  const settings = { ...cloudSettings, VITE_MPO_FEATURE: 'true' }
  const env = { ...process.env, NODE_ENV: 'production', ...settings }
  const build = async () => {
    const command = [...viteBuild, '--outDir', mpoBuild]
    await promisify(execFile)(process.execPath, command, { env, signal: end.signal })
  }
  let built: Promise<void> | undefined
  const { address, stop } = await serve(mpoBuild, () => {
    built ??= build()
    return built
  })
  const stopAll = () => {
    end.abort()
    return stop()
  }
  return { address, stop: stopAll }
}
