import { platform } from '../../platform/platform'
import { CloudError, type CloudFailure } from './cloudStore'
import { type DriveAccess, driveRecord, Refusal } from './driveCall'

/** Who has let the app into his drive, and with what it gets in. */
export interface DriveAccount {
  email: string
  /** Opens the drive for about an hour. */
  token: string
  /** False when the user has not granted all that the app needs. */
  hasEnoughScopes: boolean
  /** OneDrive only. */
  driveId?: string
  /** OneDrive only: gives new tokens, for months on a phone and for a day in a browser. Enciphered. */
  oneDriveRefreshToken?: string
}

/**
 * Sends the user to a provider's page, and answers with what he brings back; undefined when he declines.
 * The page opens in the same moment: browsers block one that comes later than the tap.
 */
export async function askOnPage(
  page: string,
  questions: Record<string, string>,
  cancelled: AbortSignal,
): Promise<URLSearchParams | undefined> {
  const { signIn } = platform
  const search = new URLSearchParams({
    ...questions,
    redirect_uri: signIn.returnAddress,
    // By this the answer is known as the one to this question.
    state: crypto.randomUUID(),
  })
  const back = new URL(await signIn.open(`${page}?${search}`, cancelled))
  const answer = new URLSearchParams(back.search || back.hash.slice(1))
  const problem = answer.get('error')
  if (problem === 'access_denied') return undefined
  if (problem) throw new CloudError('refused', `${problem} ${answer.get('error_description')}`)
  return answer
}

/** What the servers for tokens say: 400 stands for all that is wrong with the account or its request. */
function judgeSignIn(status: number, answer: unknown): [CloudFailure, string] {
  const { error = '', error_description = '' } = (answer ?? {}) as Record<string, string>
  const reason = `${error} ${error_description}`
  if (/short-lived|timeframe/i.test(error_description)) return ['clock', reason]
  if (status === 400 || status === 401) return ['signedOut', reason]
  return [status === 429 ? 'busy' : 'broken', reason]
}

const access = (signal: AbortSignal | undefined): DriveAccess => ({
  token: undefined,
  judge: judgeSignIn,
  signal,
  send: platform.http.requestToken,
})

export interface Tokens {
  access_token: string
  refresh_token?: string
  expires_in?: number
}

export async function requestTokens(
  address: string,
  form: Record<string, string>,
  signal?: AbortSignal,
): Promise<Tokens> {
  const request = {
    method: 'POST',
    type: 'application/x-www-form-urlencoded',
    body: `${new URLSearchParams(form)}`,
  }
  const tokens = await driveRecord<Partial<Tokens>>(address, access(signal), request)
  const { access_token } = tokens
  if (!access_token) throw new CloudError('broken', 'The answer holds no token')
  return { ...tokens, access_token }
}

/** What a server knows of a token; undefined when it lets nobody in any more. */
export const askAboutToken = <T>(address: string, signal?: AbortSignal): Promise<T | undefined> =>
  driveRecord<T>(address, access(signal)).catch(error => {
    if (error instanceof Refusal && error.kind === 'signedOut') return undefined
    throw error
  })
