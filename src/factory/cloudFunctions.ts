import { buildSettings } from '../core/buildSettings'
import { platform } from '../platform/platform'
import { withinLimit } from '../platform/untilAborted'

/** Some answers are made only when they are asked for. */
const SILENCE_MS = 60_000

const request = (address: string, options: RequestInit): Promise<Response> =>
  platform.http.request(address, { ...options, signal: withinLimit(options.signal, SILENCE_MS) })

/** Rejects unless the server agrees. */
export async function demand(address: string, options: RequestInit = {}): Promise<Response> {
  const answer = await request(address, options)
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  return answer
}

/** Asks one of the maker's cloud functions, such as "/getConfigurations". */
export const askCloudFunction = (path: string, options?: RequestInit): Promise<Response> =>
  demand(buildSettings.cloudFunctions + path, options)

/** Hands one of them a record. A refusal is an answer, too. */
export const sendToCloudFunction = (
  path: string,
  record: object,
  signal?: AbortSignal,
): Promise<Response> =>
  request(buildSettings.cloudFunctions + path, {
    signal,
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(record),
  })
