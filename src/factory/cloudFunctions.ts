import { buildSettings } from '../core/buildSettings'
import { platform } from '../platform/platform'

/** Some answers are made only when they are asked for. */
const SILENCE_MS = 60_000

/** Rejects unless the server agrees. */
export async function demand(address: string, options: RequestInit = {}): Promise<Response> {
  const limit = AbortSignal.timeout(SILENCE_MS)
  const { signal } = options
  const answer = await platform.http.request(address, {
    ...options,
    signal: signal ? AbortSignal.any([signal, limit]) : limit,
  })
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  return answer
}

/** Asks one of the maker's cloud functions, such as "/getConfigurations". */
export const askCloudFunction = (path: string, options?: RequestInit): Promise<Response> =>
  demand(buildSettings.cloudFunctions + path, options)
