import { openDB } from 'idb'
import { fromBase64, toBase64 } from './base64'
import type { KeyValueStore } from './keyValueStore'
import { Phone, type PhonePlugin } from './phonePlugin'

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

/** Enciphers a text for its name: under another it no longer opens. */
interface Sealer {
  seal(name: string, text: string): Promise<string>
  unseal(name: string, sealed: string): Promise<string>
}

function createBrowserSealer(): Sealer {
  let loading: Promise<CryptoKey> | undefined
  const key = () => {
    loading ??= loadKey().catch(error => {
      loading = undefined
      throw error
    })
    return loading
  }
  const cipher = (name: string, iv: BufferSource) => ({
    name: 'AES-GCM',
    iv,
    additionalData: new TextEncoder().encode(name),
  })
  return {
    async seal(name, text) {
      const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES))
      const plain = new TextEncoder().encode(text)
      const sealed = await crypto.subtle.encrypt(cipher(name, iv), await key(), plain)
      return toBase64(Uint8Array.of(...iv, ...new Uint8Array(sealed)))
    },
    async unseal(name, sealed) {
      const bytes = fromBase64(sealed)
      const [iv, content] = [bytes.subarray(0, IV_BYTES), bytes.subarray(IV_BYTES)]
      const plain = await crypto.subtle.decrypt(cipher(name, iv), await key(), content)
      return new TextDecoder().decode(plain)
    },
  }
}

/** Seals what it puts into the given store. */
function createCredentials(store: KeyValueStore, sealer: Sealer): KeyValueStore {
  const entry = (name: string) => `credential.${name}`
  return {
    async get(name) {
      const sealed = await store.get(entry(name))
      try {
        return sealed && (await sealer.unseal(name, sealed))
      } catch (error) {
        // Happens when the key is lost. The user signs in again.
        console.warn(`The credential "${name}" cannot be read`, error)
        return null
      }
    },
    set: async (name, value) => store.set(entry(name), await sealer.seal(name, value)),
    remove: name => store.remove(entry(name)),
  }
}

export const createBrowserCredentials = (store: KeyValueStore): KeyValueStore =>
  createCredentials(store, createBrowserSealer())

/** The key lies in the phone's own store of keys, apart from what it opens. */
export const createPhoneCredentials = (
  store: KeyValueStore,
  phone: Pick<PhonePlugin, 'seal' | 'unseal'> = Phone,
): KeyValueStore =>
  createCredentials(store, {
    seal: async (name, text) => (await phone.seal({ name, text })).sealed,
    unseal: async (name, sealed) => (await phone.unseal({ name, sealed })).text,
  })
