import { buildSettings } from '../../core/buildSettings'
import { decryptWithPassphrase, sign } from '../../core/ciphers'
import { googleDriveWebClientId } from '../../core/edition'
import type { UserInfo } from '../../core/records'
import { platform } from '../../platform/platform'
import { CloudError } from './cloudStore'
import { askAboutToken, askOnPage, type DriveAccount, requestTokens } from './signInPage'

const DRIVE = 'https://www.googleapis.com/auth/drive'
const SCOPES = [DRIVE, `${DRIVE}.file`]
/** A token that ends sooner counts as spent, or a sync would break off in the middle. */
const ENOUGH_SECONDS = 600

const { googleSignIn, googleTokens } = buildSettings.cloud

interface TokenFacts {
  email?: string
  /** Whom it was made for. */
  aud?: string
  scope?: string
  expires_in?: string
}

const askAbout = (token: string, signal?: AbortSignal): Promise<TokenFacts | undefined> =>
  askAboutToken(`${googleTokens}/tokeninfo?${new URLSearchParams({ access_token: token })}`, signal)

const hasEnough = (scopes: readonly string[]): boolean =>
  SCOPES.every(scope => scopes.includes(scope))

/** A browser gets a token for an hour, and never another without a tap. */
let ownToken = { email: '', token: '' }

async function signInOnPage(cancelled: AbortSignal): Promise<DriveAccount | undefined> {
  const questions = {
    client_id: googleDriveWebClientId,
    response_type: 'token',
    scope: ['openid', 'email', ...SCOPES].join(' '),
    prompt: 'select_account consent',
  }
  const answer = await askOnPage(`${googleSignIn}/o/oauth2/v2/auth`, questions, cancelled)
  if (!answer) return undefined
  const token = answer.get('access_token') ?? ''
  const { email, aud, scope = '' } = (await askAbout(token, cancelled)) ?? {}
  // Another app's token would let its makers choose who signs in here.
  if (!email || aud !== googleDriveWebClientId) {
    throw new CloudError('refused', 'Google has sent no token of this app')
  }
  ownToken = { email, token }
  return { email, token, hasEnoughScopes: hasEnough(scope.split(' ')) }
}

async function signInOnPhone(): Promise<DriveAccount | undefined> {
  const account = await platform.googleAccount!.signIn(SCOPES)
  if (!account) return undefined
  const { email, accessToken, grantedScopes } = account
  return { email, token: accessToken, hasEnoughScopes: hasEnough(grantedScopes) }
}

/** The owner of a Google Drive lets the app in. Undefined when he changes his mind. */
export const signInToGoogle = (cancelled: AbortSignal): Promise<DriveAccount | undefined> =>
  platform.googleAccount ? signInOnPhone() : signInOnPage(cancelled)

export async function signOutOfGoogle(): Promise<void> {
  ownToken = { email: '', token: '' }
}

/**
 * The owner's own way into his drive, beside that of the service account. Undefined where he has none: in
 * a browser after an hour, and on a phone to which he came with a key.
 */
export async function findOwnersToken({ Email = '' }: UserInfo): Promise<string | undefined> {
  // Whatever the reason, only a sign-in would help.
  const ofPhone = platform.googleAccount?.accessToken(Email, SCOPES).catch(() => undefined)
  const token = (await ofPhone) ?? (ownToken.email === Email ? ownToken.token : '')
  return token && (await askAbout(token)) ? token : undefined
}

/** In its name the phones of all members write to the organisation's folder. */
async function signInServiceAccount(user: UserInfo, signal?: AbortSignal): Promise<string> {
  const { serviceAccountEmail, serviceAccountPrivateKey } = user
  if (!serviceAccountPrivateKey) throw new CloudError('signedOut', 'There is no service account')
  const address = `${googleTokens}/token`
  const now = Math.floor(Date.now() / 1000)
  const claims = {
    iss: serviceAccountEmail,
    sub: serviceAccountEmail,
    aud: address,
    iat: now,
    exp: now + 3600,
    scope: DRIVE,
  }
  const key = decryptWithPassphrase(serviceAccountPrivateKey, buildSettings.sharedFolderKey)
  const form = {
    grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer',
    assertion: await sign(key, claims),
  }
  return (await requestTokens(address, form, signal)).access_token
}

/** The same user, with a token that opens the organisation's folder for some time. */
export async function renewGoogleToken(user: UserInfo, signal?: AbortSignal): Promise<UserInfo> {
  const facts = user.token ? await askAbout(user.token, signal) : undefined
  if (Number(facts?.expires_in) > ENOUGH_SECONDS) return user
  return { ...user, token: await signInServiceAccount(user, signal) }
}
