import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import bundled from '@sparticuz/chromium'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** CHROMIUM_PATH, a Chromium or Chrome on the PATH, or the one that comes as a package. */
export async function findBrowser(): Promise<string> {
  const { CHROMIUM_PATH, PATH = '' } = process.env
  if (CHROMIUM_PATH) return CHROMIUM_PATH
  const candidates = PATH.split(delimiter).flatMap(folder => names.map(name => join(folder, name)))
  const installed = candidates.find(path => existsSync(path))
  if (installed) return installed
  if (process.platform === 'linux' && process.arch === 'x64') return bundled.executablePath()
  throw new Error('No Chromium found: set CHROMIUM_PATH to the program file of Chromium or Chrome.')
}
