/*
 * Plays the phone for the sign-in: the mocks record the addresses opened in the browser and hold
 * the listeners, which `returnTo` calls as if the app had been opened by its return address.
 */
import { expect, test, vi } from 'vitest'
import { createPhoneSignIn } from './signIn'

const phone = vi.hoisted(() => ({
  listeners: new Set<(event: { url: string }) => void>(),
  opened: [] as string[],
}))
vi.mock('@capacitor/app', () => ({
  App: {
    addListener: async (_: string, listener: (event: { url: string }) => void) => {
      phone.listeners.add(listener)
      return { remove: async () => void phone.listeners.delete(listener) }
    },
  },
}))
vi.mock('@capacitor/browser', () => ({
  Browser: { open: async ({ url }: { url: string }) => void phone.opened.push(url) },
}))

test('on a phone the user comes back from the system browser, each time to whom he left', async () => {
  const { open, returnAddress } = createPhoneSignIn('app.marvex')
  const returnTo = (query: string) => {
    for (const listener of phone.listeners) listener({ url: `${returnAddress}?${query}` })
  }
  const answer = open('https://login.example/?state=2', new AbortController().signal)
  await vi.waitFor(() => expect(phone.opened).toEqual(['https://login.example/?state=2']))
  // The state differs from the 2 in the opened address, so this answer must be passed over and the
  // next one taken.
  returnTo('code=old&state=1')
  returnTo('code=new&state=2')
  expect(await answer).toBe('msauth://app.marvex/auth?code=new&state=2')

  const cancelling = new AbortController()
  const cancelled = open('https://login.example/?state=3', cancelling.signal)
  // Aborted before the browser opens: the count of opened addresses stays at 1 from the first
  // sign-in, and no listener may remain.
  cancelling.abort(new Error('cancelled'))
  await expect(cancelled).rejects.toThrow('cancelled')
  expect([phone.opened.length, phone.listeners.size]).toEqual([1, 0])
})
