/*
 * Runs the phone's credentials on a store in memory and a fake keystore, first with the key that
 * sealed them and then with another, to show that an unreadable credential reads as null and can
 * be replaced.
 */
import { expect, test, vi } from 'vitest'
import { createPhoneCredentials } from './credentials'
import { createMemoryPlatform } from './standIns/memory'

/** Its key is a number, which the phone can lose. */
function createFakeKeystore() {
  const phone = {
    key: 1,
    // With key 1, "secret" under "token" becomes the base64 of [1,"token","secret"], so the stored
    // value does not show the text and unseal can compare key and name.
    seal: async ({ name, text }: { name: string; text: string }) => ({
      sealed: btoa(JSON.stringify([phone.key, name, text])),
    }),
    async unseal({ name, sealed }: { name: string; sealed: string }) {
      const [key, sealedName, text] = JSON.parse(atob(sealed))
      if (key !== phone.key || sealedName !== name) throw new Error('AEADBadTagException')
      return { text }
    },
  }
  return phone
}

test('a phone seals credentials, and one that it can no longer open is none', async () => {
  const { keyValue } = createMemoryPlatform()
  const phone = createFakeKeystore()
  const credentials = createPhoneCredentials(keyValue, phone)
  expect(await credentials.get('token')).toBe(null)
  await credentials.set('token', 'secret')
  expect([...keyValue.values.values()].join()).not.toContain('secret')
  expect(await credentials.get('token')).toBe('secret')

  vi.spyOn(console, 'warn').mockImplementation(() => {})
  phone.key = 2
  expect(await credentials.get('token')).toBe(null)
  await credentials.set('token', 'new')
  expect(await credentials.get('token')).toBe('new')
})
