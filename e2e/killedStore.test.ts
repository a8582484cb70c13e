// Ends the browser while the app writes, as an empty battery would, and looks for what is missing.
import { expect, inject, test, vi } from 'vitest'
import type { Platform } from '../src/platform/platform'
import { ask } from './app'
import { MortalBrowser, withProfile } from './kills'

const kills = Number(process.env.KILLS ?? 10)
const browsers = Number(process.env.BROWSERS ?? 2)

/** After so many kills a browser begins anew, or most of the time would go into reading. */
const KILLS_OF_A_PROFILE = 20
const [SHORTEST_MS, LONGEST_MS] = [100, 600]

/** How many changes of each kind were told as stored. */
const none = { files: 0, results: 0, pieces: 0, moves: 0, values: 0 }
type Counts = typeof none

type News =
  | { kind: keyof Counts; count: number; ms: number }
  /** Why a change could not be stored. */
  | { refusal: string }

interface Round {
  name: string
  /** Long enough for several pages of the store. */
  text: string
  counts: Counts
}

/** Runs in the page: writers of each kind, side by side and without pause. */
async function write({ files, keyValue }: Platform, { name, text }: Round): Promise<void> {
  const { tell } = globalThis as unknown as { tell(news: News): void }
  async function repeat(kind: keyof Counts, change: (index: number) => Promise<void>) {
    for (let index = 0; ; ) {
      const start = performance.now()
      try {
        await change(index)
        index++
        tell({ kind, count: index, ms: performance.now() - start })
      } catch (error) {
        tell({ refusal: String(error) })
        await new Promise(resolve => setTimeout(resolve, 20))
      }
    }
  }
  // As each test does before it starts: the largest change of all.
  void files.keepRoom()
  const job = (index: number) => `Trials/${name}/jobs/${index}`
  void repeat('files', index => files.write(`Trials/${name}/files/${index}`, `${index}${text}`))
  void repeat('results', index =>
    files.apply([
      { write: `Trials/${name}/results/${index}`, content: `${index}${text}` },
      { write: `Trials/${name}/next`, content: String(index + 1) },
    ]),
  )
  const long = `Trials/${name}/long`
  void repeat('pieces', index =>
    index === 0 ? files.write(long, text) : files.append(long, new TextEncoder().encode(text)),
  )
  void repeat('moves', index =>
    index === 0 ? files.write(`${job(0)}/settings`, text) : files.move(job(index - 1), job(index)),
  )
  void repeat('values', index => keyValue.set(`trial ${name}`, String(index + 1)))
}

/** Runs in the page: what a round has left behind, and what of it is not as it was written. */
async function survey({ files, keyValue }: Platform, { name, text }: Round) {
  const damages: string[] = []
  const list = async (path: string) =>
    (await files.exists(path)) ? (await files.list(path)).map(entry => entry.name) : []
  const compare = async (path: string, wanted: string) => {
    const found = await files.readText(path).catch(String)
    if (found !== wanted) damages.push(`${path} has ${found.length} letters: ${found.slice(0, 80)}`)
  }
  async function countNumbered(path: string): Promise<number> {
    const { length } = await list(path)
    const indexes = Array.from({ length }, (_, index) => index)
    await Promise.all(indexes.map(index => compare(`${path}/${index}`, `${index}${text}`)))
    return length
  }
  const counts = {
    files: await countNumbered(`Trials/${name}/files`),
    results: await countNumbered(`Trials/${name}/results`),
    pieces: 0,
    moves: 0,
    values: Number(await keyValue.get(`trial ${name}`)),
  }
  if (counts.results > 0) await compare(`Trials/${name}/next`, String(counts.results))
  const long = `Trials/${name}/long`
  if (await files.exists(long)) {
    const { length } = await files.readText(long)
    counts.pieces = Math.floor(length / text.length)
    await compare(long, text.repeat(counts.pieces))
  }
  const jobs = await list(`Trials/${name}/jobs`)
  if (jobs.length > 1) damages.push(`The moved folder is there as ${jobs.join(' and ')}`)
  for (const job of jobs) {
    counts.moves = Number(job) + 1
    await compare(`Trials/${name}/jobs/${job}/settings`, text)
  }
  return { counts, damages }
}

const sum = { kills: 0, changes: 0, ms: 0, slowestMs: 0, refusals: new Map<string, number>() }

/** Opens the app and answers what it has lost of the rounds before. */
async function findLosses({ page }: MortalBrowser, rounds: Round[]): Promise<string[]> {
  await page.goto(inject('address'))
  await page.waitForFunction(() => 'marvex' in globalThis)
  const losses: string[] = []
  for (const round of rounds) {
    const { counts, damages } = await ask(page, survey, round)
    losses.push(...damages)
    for (const kind of Object.keys(none) as (keyof Counts)[]) {
      const [told, found] = [round.counts[kind], counts[kind]]
      if (found < told) losses.push(`Round ${round.name}: ${found} of ${told} ${kind}`)
    }
    // What was under way at the kill may be there. From now on it has to stay.
    round.counts = counts
  }
  return losses
}

async function writeUntilKilled(browser: MortalBrowser, round: Round): Promise<void> {
  // The start would take most of the time from the writers.
  await browser.page.getByTestId('ConnectClick').waitFor()
  let begin = (): void => {}
  const beginning = new Promise<void>(resolve => {
    begin = resolve
  })
  await browser.page.exposeFunction('tell', (news: News) => {
    begin()
    if ('refusal' in news) {
      sum.refusals.set(news.refusal, (sum.refusals.get(news.refusal) ?? 0) + 1)
      return
    }
    round.counts[news.kind] = news.count
    sum.changes++
    sum.ms += news.ms
    sum.slowestMs = Math.max(sum.slowestMs, news.ms)
  })
  await ask(browser.page, write, round)
  await beginning
  const ms = SHORTEST_MS + Math.random() * (LONGEST_MS - SHORTEST_MS)
  await new Promise(resolve => setTimeout(resolve, ms))
  await browser.kill()
  sum.kills++
}

async function startAndLook(profile: string, rounds: Round[]) {
  const browser = await MortalBrowser.start(profile)
  try {
    return { browser, losses: await findLosses(browser, rounds) }
  } catch (error) {
    // The next try needs the profile.
    if (process.env.PROFILES) await browser.kill()
    throw error
  }
}

/** Answers the losses; what comes after the first ones would only repeat them. */
async function tryProfile(profile: string, count: number): Promise<string[]> {
  const rounds: Round[] = []
  while (true) {
    // Reading everything each time would take longer than all else.
    const isOver = rounds.length === count
    const start = () => startAndLook(profile, isOver ? rounds : rounds.slice(-2))
    // On a full disk Chromium itself may not start before there is room again.
    const { browser, losses } = await (process.env.PROFILES
      ? vi.waitFor(start, { timeout: 120_000, interval: 1000 })
      : start())
    // The browser stays open, to be seen when the test has failed.
    if (losses.length > 0) return [`After ${rounds.length} kills: ${losses.join('; ')}`]
    if (isOver) {
      await browser.close()
      return []
    }
    const round = { name: `${rounds.length}`, text: ' whole'.repeat(1000), counts: { ...none } }
    rounds.push(round)
    await writeUntilKilled(browser, round)
  }
}

test(
  'nothing that was told as stored is lost when the browser is killed',
  async () => {
    let left = kills
    const losses: string[] = []
    async function tryProfiles(): Promise<void> {
      while (left > 0) {
        const count = Math.min(left, KILLS_OF_A_PROFILE, Math.ceil(kills / browsers))
        left -= count
        losses.push(...(await withProfile(profile => tryProfile(profile, count))))
      }
    }
    await Promise.all(Array.from({ length: browsers }, tryProfiles))
    const { changes, ms, slowestMs, refusals } = sum
    const figures = `${sum.kills} kills, ${losses.length} losses. ${changes} changes, ${(ms / changes).toFixed(1)} ms each, the slowest ${slowestMs.toFixed()} ms.`
    if (process.env.KILLS) console.log(figures, ...refusals)
    expect(losses).toEqual([])
  },
  kills * 60_000,
)
