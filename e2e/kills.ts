import { execFileSync } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { expect, inject, onTestFinished } from 'vitest'
import { App } from './app'

const remove = (profile: string) => rm(profile, { recursive: true, force: true })

/** Lends a folder for what a browser keeps. PROFILES may name a small disk that runs full. */
export async function withProfile<T>(work: (profile: string) => Promise<T>): Promise<T> {
  const profile = await mkdtemp(join(process.env.PROFILES ?? tmpdir(), 'marvex-kills-'))
  try {
    return await work(profile)
  } finally {
    // A browser that a failed trial has left open still writes; its end removes the rest.
    await remove(profile).catch(() => {})
  }
}

/**
 * A browser with a profile on the disk, which can be ended as an empty battery ends it. One that a test
 * leaves open ends with it.
 */
export class MortalBrowser {
  private constructor(
    readonly page: Page,
    readonly context: BrowserContext,
    private readonly pid: number,
  ) {}

  static async start(profile: string): Promise<MortalBrowser> {
    const executablePath = inject('browserPath')
    const context = await chromium.launchPersistentContext(profile, { executablePath })
    const session = await context.browser()!.newBrowserCDPSession()
    const { processInfo } = await session.send('SystemInfo.getProcessInfo')
    const { id } = processInfo.find(({ type }) => type === 'browser')!
    const browser = new MortalBrowser(context.pages()[0]!, context, id)
    onTestFinished(async ({ task }) => {
      if (!context.browser()?.isConnected()) return
      try {
        await new App(browser.page, context).showFailure(task)
      } finally {
        await browser.kill()
        await remove(profile)
      }
    })
    return browser
  }

  /** Ends every process at once, those too that could still write what the others gave them. */
  async kill(): Promise<void> {
    const family = findFamily(this.pid)
    for (const pid of family) process.kill(pid, 'SIGKILL')
    await expect.poll(() => findRunning().filter(({ pid }) => family.includes(pid))).toEqual([])
  }

  async close(): Promise<void> {
    await this.context.close()
  }
}

function findRunning(): { pid: number; parent: number }[] {
  const list = execFileSync('ps', ['-A', '-o', 'pid=,ppid=,stat='], { encoding: 'utf8' })
  const rows = list.split('\n').map(line => line.trim().split(/\s+/))
  const alive = rows.filter(([pid, , state]) => pid && !state?.startsWith('Z'))
  return alive.map(([pid, parent]) => ({ pid: Number(pid), parent: Number(parent) }))
}

/** A process and all that descend from it. */
function findFamily(root: number): number[] {
  const running = findRunning()
  const family = [root]
  for (const member of family)
    family.push(...running.filter(({ parent }) => parent === member).map(({ pid }) => pid))
  return family
}
