// Runs before anything is installed: only what comes with Node.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

/** Ends with a sentence for the person at the keyboard instead of a stack trace. */
export function stop(message) {
  console.error(`\n${message}`)
  process.exit(1)
}

function readPackages(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {}
}

function isInstalled() {
  const installed = readPackages('node_modules/.package-lock.json')
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, { version, optional }]) =>
      path === '' || optional || (installed[path] && installed[path].version === version),
  )
}

/** Leaves a checkout of the current folder with everything that its other scripts need. */
export function prepare() {
  process.chdir(fileURLToPath(new URL('..', import.meta.url)))
  if (isInstalled()) return
  console.log('Installing packages …')
  const npm = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32',
  })
  if (npm.error) stop('npm is missing. It comes with Node: install Node from its own installer.')
  if (npm.status !== 0) stop('The packages could not be installed; the reason stands above.')
}
