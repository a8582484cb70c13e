import type { GoogleAccount } from './googleAccount'
import type { SendRequest } from './http'
import { Phone, type PhonePlugin } from './phonePlugin'

/** Tells what a token opens. */
const TOKEN_INFO = 'https://oauth2.googleapis.com/tokeninfo'

type AccountCalls = Pick<PhonePlugin, 'chooseGoogleAccount' | 'askForGoogleToken' | 'googleToken'>

export function createPhoneGoogleAccount(
  requestToken: SendRequest,
  phone: AccountCalls = Phone,
): GoogleAccount {
  async function listGranted(accessToken: string): Promise<string[]> {
    const address = `${TOKEN_INFO}?access_token=${encodeURIComponent(accessToken)}`
    const answer = await requestToken(address)
    if (!answer.ok) throw new Error(`Google does not know its own token: ${answer.status}`)
    const { scope }: { scope: string } = await answer.json()
    return scope.split(' ')
  }

  return {
    async signIn(scopes) {
      const { email } = await phone.chooseGoogleAccount()
      if (!email) return undefined
      const { token } = await phone.askForGoogleToken({ email, scopes })
      if (!token) return undefined
      return { email, accessToken: token, grantedScopes: await listGranted(token) }
    },
    accessToken: async (email, scopes) => (await phone.googleToken({ email, scopes })).token,
  }
}
