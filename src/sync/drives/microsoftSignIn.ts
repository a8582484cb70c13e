import { sha256 } from '@noble/hashes/sha2.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { buildSettings } from '../../core/buildSettings'
import { decryptRefreshToken, encryptRefreshToken, toBase64Url } from '../../core/ciphers'
import type { UserInfo } from '../../core/records'
import { platform } from '../../platform/platform'
import { CloudError } from './cloudStore'
import { driveRecord } from './driveCall'
import { graphBase, judgeOneDrive } from './oneDriveStore'
import { askOnPage, type DriveAccount, requestTokens, type Tokens } from './signInPage'

const { microsoftClientId, cloud } = buildSettings
const SIGN_IN = `${cloud.microsoftSignIn}/common/oauth2/v2.0`
const SCOPES = [
  'openid',
  'profile',
  'offline_access',
  'https://graph.microsoft.com/User.Read',
  'https://graph.microsoft.com/Files.ReadWrite',
].join(' ')
/** A token that ends sooner counts as spent, or a sync would break off in the middle. */
const ENOUGH_MS = 600_000

const askGraph = <T>(path: string, token: string, signal?: AbortSignal): Promise<T> =>
  driveRecord(`${graphBase}${path}`, { token, judge: judgeOneDrive, signal })

/** The latest token, and when it ends by the time since the start of the app. */
let latest = { token: '', end: 0 }

async function request(form: Record<string, string>, signal?: AbortSignal): Promise<Tokens> {
  const wanted = { ...form, client_id: microsoftClientId, scope: SCOPES }
  const tokens = await requestTokens(`${SIGN_IN}/token`, wanted, signal)
  const { access_token: token, expires_in } = tokens
  latest = { token, end: performance.now() + Number(expires_in) * 1000 }
  return tokens
}

/** The owner of a OneDrive lets the app in. Undefined when he changes his mind. */
export async function signInToOneDrive(cancelled: AbortSignal): Promise<DriveAccount | undefined> {
  const verifier = toBase64Url(crypto.getRandomValues(new Uint8Array(32)))
  const questions = {
    client_id: microsoftClientId,
    response_type: 'code',
    scope: SCOPES,
    code_challenge: toBase64Url(sha256(utf8ToBytes(verifier))),
    code_challenge_method: 'S256',
    // Asks for the account each time: the phone may know several.
    prompt: 'login',
  }
  const answer = await askOnPage(`${SIGN_IN}/authorize`, questions, cancelled)
  if (!answer) return undefined
  const form = {
    grant_type: 'authorization_code',
    code: answer.get('code') ?? '',
    code_verifier: verifier,
    redirect_uri: platform.signIn.returnAddress,
  }
  const { access_token: token, refresh_token } = await request(form, cancelled)
  const [user, drive] = await Promise.all([
    askGraph<{ mail?: string; userPrincipalName?: string }>('/me', token, cancelled),
    askGraph<{ id: string }>('/me/drive', token, cancelled),
  ])
  // Private accounts have no mail.
  const email = user.mail || user.userPrincipalName
  if (!email) throw new CloudError('broken', 'Failed to retrieve user email')
  const oneDriveRefreshToken = encryptRefreshToken(refresh_token)
  return { email, token, driveId: drive.id, oneDriveRefreshToken, hasEnoughScopes: true }
}

async function isGood(token: string | undefined, signal?: AbortSignal): Promise<boolean> {
  if (!token || (token === latest.token && latest.end - performance.now() < ENOUGH_MS)) return false
  try {
    await askGraph('/me', token, signal)
    return true
  } catch (error) {
    if (error instanceof CloudError && error.kind === 'signedOut') return false
    throw error
  }
}

/** The same user, with a token that opens the organisation's drive for some time. */
export async function renewOneDriveToken(user: UserInfo, signal?: AbortSignal): Promise<UserInfo> {
  if (await isGood(user.token, signal)) return user
  const refresh_token = decryptRefreshToken(user.oneDriveRefreshToken)
  if (!refresh_token) throw new CloudError('signedOut', 'There is no refresh token')
  const tokens = await request({ grant_type: 'refresh_token', refresh_token }, signal)
  return {
    ...user,
    token: tokens.access_token,
    // The old one stays valid where no new one comes.
    oneDriveRefreshToken: encryptRefreshToken(tokens.refresh_token ?? refresh_token),
  }
}
