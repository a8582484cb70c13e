import { pause } from '../../core/pause'
import type { SendRequest } from '../../platform/http'
import { platform } from '../../platform/platform'
import { untilAborted, withinLimit } from '../../platform/untilAborted'
import { type CloudChanges, CloudError, type CloudFailure, type CloudItem } from './cloudStore'

/** How many requests a drive gets at once. So many results go up or come down together, too. */
export const AT_ONCE = 6
/** A busy drive is asked again after these times, if it does not say when. */
const WAITS_MS = [500, 1000, 2000, 4000]
/** Who is told to wait longer comes back later. */
const LONGEST_WAIT_MS = 60_000
/** A connection can die without a sign. */
const SILENCE_MS = 120_000

/** An answer that says no, in the words of the drive. */
export class Refusal extends CloudError {
  constructor(
    kind: CloudFailure,
    readonly status: number,
    readonly reason: string,
  ) {
    super(kind, `${status} ${reason}`)
  }
}

export interface DriveAccess {
  /** Undefined for what is open to everybody. */
  token: string | undefined
  /** What a refusal means, and the word that the drive has for it. `answer` is its parsed content. */
  judge(status: number, answer: unknown, headers: Headers): [CloudFailure, reason: string]
  signal?: AbortSignal
  /** Instead of the usual way to the network. */
  send?: SendRequest
}

export interface DriveRequest {
  method?: string
  /** A text goes as it is, a record as JSON. */
  body?: string | object
  /** Of a text. */
  type?: string
}

let running = 0
const waiting: (() => void)[] = []

/** Lets only so many at a time have their way, in the order in which they came. */
async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  if (running < AT_ONCE) running++
  else await new Promise<void>(resolve => waiting.push(resolve))
  try {
    return await work()
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}

/** When a server that wants quiet may be asked again, by its address. */
const quietUntil = new Map<string, number>()

function howLongQuiet(server: string): number {
  const rest = (quietUntil.get(server) ?? 0) - performance.now()
  if (rest > LONGEST_WAIT_MS) throw new CloudError('busy', 'The drive wants to be left alone')
  return rest
}

const parse = (text: string): unknown => {
  try {
    return JSON.parse(text)
  } catch {
    // Servers on the way answer with a page.
    return undefined
  }
}

/**
 * Asks a drive and answers with the text that it sends. Only a busy drive is asked again: whatever else
 * fails rejects at once, with a `CloudError`.
 */
export function driveCall(
  address: string,
  { token, judge, signal, send = platform.http.request }: DriveAccess,
  { method = 'GET', body, type = 'application/json' }: DriveRequest = {},
): Promise<string> {
  const { origin } = new URL(address)
  const headers = {
    ...(token && { Authorization: `Bearer ${token}` }),
    ...(body !== undefined && { 'Content-Type': type }),
  }
  const content = typeof body === 'object' ? JSON.stringify(body) : body

  const request = async (): Promise<[Response, string]> => {
    const limited = withinLimit(signal, SILENCE_MS)
    const answer = await send(address, { method, headers, body: content, signal: limited })
    return [answer, await answer.text()]
  }

  const ask = async (): Promise<string> => {
    if (token === '') throw new CloudError('signedOut', 'There is no token')
    for (let tries = 0, wait = 0; ; tries++) {
      const rest = Math.max(wait, howLongQuiet(origin))
      // A cancelled task makes room for others at once.
      if (rest > 0) await untilAborted(signal, pause(rest))
      signal?.throwIfAborted()
      const [answer, text] = await request()
      if (answer.ok) return text
      const [kind, reason] = judge(answer.status, parse(text), answer.headers)
      const next = WAITS_MS[tries]
      if (kind !== 'busy' || next === undefined) throw new Refusal(kind, answer.status, reason)
      const told = Number(answer.headers.get('Retry-After')) * 1000
      // Spread, so that the phones of a company do not all come back at once.
      if (told > 0) quietUntil.set(origin, performance.now() + told * (1 + Math.random() / 4))
      wait = told > 0 ? 0 : next * (0.5 + Math.random())
    }
  }

  return untilAborted(signal, inTurn(ask)).catch(error => {
    throw error instanceof CloudError ? error : new CloudError('offline', String(error))
  })
}

/** The same for an answer that is JSON. */
export async function driveRecord<T>(...call: Parameters<typeof driveCall>): Promise<T> {
  const record = parse(await driveCall(...call))
  if (!record) throw new CloudError('broken', 'The answer of the drive cannot be read')
  return record as T
}

/** For what may be missing. */
export function ignoreGone(error: unknown): undefined {
  if (!(error instanceof CloudError) || error.kind !== 'gone') throw error
}

/** From the latest state of each item that has changed; those without any are gone. */
export function toChanges(
  latest: ReadonlyMap<string, CloudItem | undefined>,
  token: string,
): CloudChanges {
  const items = [...latest.values()].filter(item => item !== undefined)
  const removed = [...latest.keys()].filter(id => !latest.get(id))
  return { items, removed, token }
}
