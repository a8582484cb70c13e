/*
 * Keeps in memory what two sign-in services would remember, and answers their requests from it. On
 * a Google page, allow puts an access token straight into the address it returns; on the other
 * provider's page it puts in a code, which answerMicrosoft trades for an access and a refresh
 * token. A service account has no page: it signs a JWT with the key from newServiceAccount, and
 * answerGoogle checks that against the stored public key. Each way ends in newToken, and emailOf
 * later tells from the same map whom a token stands for, by the clock given to the constructor.
 */
import { createHash, createVerify, generateKeyPairSync, randomUUID } from 'node:crypto'
import { buildSettings } from '../../../core/buildSettings'
import { json } from './answers'

const DRIVE = 'https://www.googleapis.com/auth/drive'
const HOUR_MS = 3_600_000

interface Token {
  email: string
  /** The app that it was made for. */
  client: string
  scopes: string[]
  /** By the server's clock. */
  until: number
}

interface Consent {
  email: string
  page: URLSearchParams
}

const decode = (part = ''): Record<string, unknown> =>
  JSON.parse(Buffer.from(part, 'base64url').toString())

const refuse = (error: string, error_description = ''): Response =>
  json({ error, error_description }, 400)

/** Making them takes long. */
let serviceKeys: { publicKey: string; privateKey: string } | undefined

/** Both providers' servers for tokens, and what their pages for signing in answer. */
export class FakeSignIn {
  /** What is handed out, until it is taken back. */
  readonly tokens = new Map<string, Token>()
  /**
   * Refresh token to email. Using one adds a new one and leaves the old in place, so both work
   * until somebody deletes them from this map.
   */
  readonly refreshTokens = new Map<string, string>()
  /** The keys of service accounts by their address, as the provider knows them. */
  private readonly publicKeys = new Map<string, string>()
  /**
   * Keeps the query of the page with each code, because the exchange has to be compared with what
   * the page was asked.
   */
  private readonly codes = new Map<string, Consent>()

  constructor(private readonly now: () => number) {}

  /** An access token for an hour. */
  newToken(email: string, scopes = [DRIVE], client = ''): string {
    const token = `token-${randomUUID()}`
    // With the clock at 0 the token ends at 3,600,000 ms. emailOf asks for a strictly later end,
    // so at exactly that moment it is already refused.
    this.tokens.set(token, { email, client, scopes, until: this.now() + HOUR_MS })
    return token
  }

  newRefreshToken(email: string): string {
    const token = `refresh-${randomUUID()}`
    this.refreshTokens.set(token, email)
    return token
  }

  /** Answers its private key in PEM form. */
  newServiceAccount(email: string): string {
    // One pair is generated at the first call and shared by all accounts and instances. Accounts
    // therefore differ only in whether their address is in publicKeys, not in their keys.
    serviceKeys ??= generateKeyPairSync('rsa', {
      modulusLength: 2048,
      publicKeyEncoding: { type: 'spki', format: 'pem' },
      privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
    })
    this.publicKeys.set(email, serviceKeys.publicKey)
    return serviceKeys.privateKey
  }

  /** As if its key had been deleted at the provider. */
  removeServiceAccount(email: string): void {
    this.publicKeys.delete(email)
  }

  /** Whom a token lets in. */
  emailOf(token: string): string | undefined {
    const found = this.tokens.get(token)
    return found && found.until > this.now() ? found.email : undefined
  }

  /** Somebody signs in on a provider's page: where it sends him back to. Undefined: he declines. */
  allow(address: string | URL, email: string | undefined, granted?: string[]): string {
    const { origin, searchParams: page } = new URL(address)
    const isGoogle = origin === new URL(buildSettings.cloud.googleSignIn).origin
    const state = page.get('state') ?? ''
    // Google's answer goes into the fragment, the other one into the query. The state comes last
    // in the spread, so that no part can replace what the page sent.
    const answer = (parts: Record<string, string>): string =>
      `${page.get('redirect_uri')}${isGoogle ? '#' : '?'}${new URLSearchParams({ ...parts, state })}`
    if (!email) return answer({ error: 'access_denied' })
    // A caller can grant other scopes than the page asks for. Without that the page must have a
    // scope parameter, as null would throw here.
    const scopes = granted ?? page.get('scope')!.split(' ')
    if (isGoogle) {
      if (page.get('response_type') !== 'token') throw new Error(`Google refuses: ${address}`)
      const access_token = this.newToken(email, scopes, page.get('client_id') ?? '')
      return answer({ access_token, token_type: 'Bearer', scope: scopes.join(' ') })
    }
    // Only the code flow with an S256 challenge passes. Anything else throws here, at the page,
    // instead of failing later at the exchange.
    const isWhole =
      page.get('response_type') === 'code' && page.get('code_challenge_method') === 'S256'
    if (!isWhole) throw new Error(`Microsoft refuses this page: ${address}`)
    const code = randomUUID()
    this.codes.set(code, { email, page })
    return answer({ code })
  }

  async answerGoogle(request: Request): Promise<Response> {
    const { pathname, searchParams } = new URL(request.url)
    if (pathname === '/tokeninfo') {
      const token = searchParams.get('access_token') ?? ''
      const found = this.tokens.get(token)
      if (!found || !this.emailOf(token)) return refuse('invalid_token', 'Invalid Value')
      // Whole seconds, rounded down and sent as text: 1,500 ms left become "1".
      const expires_in = `${Math.floor((found.until - this.now()) / 1000)}`
      const { client: aud, email, scopes } = found
      return json({ aud, email, scope: scopes.join(' '), expires_in })
    }
    const form = await readForm(request)
    if (form?.get('grant_type') !== 'urn:ietf:params:oauth:grant-type:jwt-bearer') {
      return refuse('unsupported_grant_type', 'Invalid grant_type')
    }
    const [header, claims, signature] = (form.get('assertion') ?? '').split('.')
    const { iss, aud, iat, exp, scope } = decode(claims)
    const publicKey = this.publicKeys.get(String(iss))
    if (!publicKey) return refuse('invalid_grant', 'Invalid grant: account not found')
    // The signature covers the two encoded parts with the dot between them, so they are joined as
    // they came and not encoded again from the decoded claims.
    const verifier = createVerify('RSA-SHA256').update(`${header}.${claims}`)
    if (!signature || !verifier.verify(publicKey, signature, 'base64url')) {
      return refuse('invalid_grant', 'Invalid JWT Signature.')
    }
    const seconds = this.now() / 1000
    // The claims count in seconds. At 1,000 an iat of 1,300 with an exp of 4,900 just passes,
    // while an iat of 1,301 is too far ahead. A missing claim becomes NaN, which fails each
    // comparison.
    const isTimely =
      Number(iat) <= seconds + 300 && Number(exp) > seconds && Number(exp) - Number(iat) <= 3600
    if (!isTimely) {
      const hint = 'Token must be a short-lived token (60 minutes) and in a reasonable timeframe.'
      return refuse('invalid_grant', `Invalid JWT: ${hint} Check your iat and exp values.`)
    }
    // Compares the whole address of the request, so even a query added to it makes the audience
    // wrong.
    if (aud !== request.url) return refuse('invalid_grant', 'Invalid JWT: wrong audience')
    const access_token = this.newToken(String(iss), String(scope).split(' '))
    return json({ access_token, expires_in: 3599, token_type: 'Bearer' })
  }

  async answerMicrosoft(request: Request): Promise<Response> {
    const form = await readForm(request)
    const answer = (email: string) => {
      const refresh_token = this.newRefreshToken(email)
      const access_token = this.newToken(email, [])
      return json({ access_token, refresh_token, expires_in: 3599, token_type: 'Bearer' })
    }
    if (form?.get('grant_type') === 'refresh_token') {
      const email = this.refreshTokens.get(form.get('refresh_token') ?? '')
      return email ? answer(email) : refuse('invalid_grant', 'AADSTS70008: expired or revoked')
    }
    const code = form?.get('code') ?? ''
    const consent = this.codes.get(code)
    // Taken out before the proof is checked: a code is used up by a failed exchange too, and a
    // second try finds no consent.
    this.codes.delete(code)
    // The page got the hash and the exchange brings the verifier itself. Hashing it the same way
    // must give the page's code_challenge; without a consent the comparison is with undefined and
    // fails.
    const proof = createHash('sha256')
      .update(form?.get('code_verifier') ?? '')
      .digest('base64url')
    const isProven =
      consent?.page.get('code_challenge') === proof &&
      consent.page.get('redirect_uri') === form?.get('redirect_uri') &&
      consent.page.get('client_id') === form?.get('client_id')
    return isProven ? answer(consent.email) : refuse('invalid_grant', 'AADSTS501481')
  }
}

/**
 * Undefined for anything but a posted form, which both callers turn into a refusal. The type is
 * compared by its beginning, so a charset after it does no harm.
 */
async function readForm(request: Request): Promise<URLSearchParams | undefined> {
  const type = request.headers.get('Content-Type') ?? ''
  const isForm = request.method === 'POST' && type.startsWith('application/x-www-form-urlencoded')
  return isForm ? new URLSearchParams(await request.text()) : undefined
}
