import { openDB } from 'idb'
import { fromBase64, toBase64 } from './base64'
import type { KeyValueStore } from './keyValueStore'

const IV_BYTES = 12

/** The browser keeps the key and never hands out its bytes, not even to this app. */
async function loadKey(): Promise<CryptoKey> {
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // The only place that takes such a key.
  const database = await openDB('keys', 1, { upgrade: made => void made.createObjectStore('keys') })
  try {
    const tx = database.transaction('keys', 'readwrite')
    const key: CryptoKey = (await tx.store.get('credentials')) ?? fresh
    await tx.store.put(key, 'credentials')
    await tx.done
    return key
  } finally {
    database.close()
  }
}

/** Enciphers what it puts into the given store. */
export function createCredentials(store: KeyValueStore): KeyValueStore {
  let loading: Promise<CryptoKey> | undefined
  const key = () => {
    loading ??= loadKey().catch(error => {
      loading = undefined
      throw error
    })
    return loading
  }
  const entry = (name: string) => `credential.${name}`
  const cipher = (name: string, iv: BufferSource) => ({
    name: 'AES-GCM',
    iv,
    // A value moved to another name no longer opens.
    additionalData: new TextEncoder().encode(name),
  })

  return {
    async get(name) {
      const text = await store.get(entry(name))
      if (text === null) return null
      const bytes = fromBase64(text)
      const iv = bytes.subarray(0, IV_BYTES)
      try {
        const plain = await crypto.subtle.decrypt(
          cipher(name, iv),
          await key(),
          bytes.subarray(IV_BYTES),
        )
        return new TextDecoder().decode(plain)
      } catch (error) {
        // Happens when the browser has dropped the key. The user signs in again.
        console.warn(`The credential "${name}" cannot be read`, error)
        return null
      }
    },
    async set(name, value) {
      const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES))
      const plain = new TextEncoder().encode(value)
      const sealed = await crypto.subtle.encrypt(cipher(name, iv), await key(), plain)
      await store.set(entry(name), toBase64(Uint8Array.of(...iv, ...new Uint8Array(sealed))))
    },
    remove: name => store.remove(entry(name)),
  }
}
