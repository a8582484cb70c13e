import { expect, test, vi } from 'vitest'
import { createPhoneGoogleAccount } from './googleAccountCapacitor'

const drive = 'https://www.googleapis.com/auth/drive'
const ann = 'ann@example.com'

const phone = {
  chooseGoogleAccount: vi.fn(async (): Promise<{ email?: string }> => ({ email: ann })),
  askForGoogleToken: vi.fn(async (_: object): Promise<{ token?: string }> => ({ token: 'a/b' })),
  googleToken: vi.fn(async (_: object) => ({ token: 'silent' })),
}
const ask = vi.fn(async (_address: string) => Response.json({ scope: `openid ${drive}` }))
const account = createPhoneGoogleAccount(ask, phone)

test('the user opens the drive of the account that he has chosen, and it is told what he has granted', async () => {
  expect(await account.signIn([drive, 'more'])).toEqual({
    email: ann,
    accessToken: 'a/b',
    grantedScopes: ['openid', drive],
  })
  expect(phone.askForGoogleToken).toHaveBeenCalledWith({ email: ann, scopes: [drive, 'more'] })
  expect(ask).toHaveBeenCalledWith('https://oauth2.googleapis.com/tokeninfo?access_token=a%2Fb')
})

test('a later token never asks him', async () => {
  phone.askForGoogleToken.mockClear()
  expect(await account.accessToken(ann, [drive])).toBe('silent')
  expect(phone.googleToken).toHaveBeenCalledWith({ email: ann, scopes: [drive] })
  expect(phone.askForGoogleToken).not.toHaveBeenCalled()
})

test('a change of mind is told from a failure', async () => {
  phone.chooseGoogleAccount.mockResolvedValueOnce({})
  expect(await account.signIn([drive])).toBe(undefined)
  phone.askForGoogleToken.mockResolvedValueOnce({})
  expect(await account.signIn([drive])).toBe(undefined)
  phone.askForGoogleToken.mockRejectedValueOnce(new Error('No network'))
  await expect(account.signIn([drive])).rejects.toThrow('No network')
  ask.mockResolvedValueOnce(new Response(null, { status: 503 }))
  await expect(account.signIn([drive])).rejects.toThrow('503')
})
