// Loaded by those who open keys or talk to a drive, never before the home screen.
import { cbc } from '@noble/ciphers/aes.js'
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, concatBytes, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { fromBase64, toBase64 } from '../platform/base64'
import { buildSettings } from './buildSettings'

const randomBytes = (count: number) => crypto.getRandomValues(new Uint8Array(count))

/** Throws on bytes that are no text: a wrong key mostly ends here. */
const toText = (bytes: Uint8Array): string =>
  new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)

// Texts enciphered with the key that all installations share: the IV in hexadecimal, then Base64.

const IV_LENGTH = 16
const sharedKey = () => utf8ToBytes(buildSettings.accessKeyLayerKey)

export function encryptUsingIV(text: string): string {
  const iv = randomBytes(IV_LENGTH)
  return bytesToHex(iv) + toBase64(cbc(sharedKey(), iv).encrypt(utf8ToBytes(text)))
}

export function decryptUsingIV(enciphered: string): string {
  const iv = hexToBytes(enciphered.slice(0, 2 * IV_LENGTH))
  return toText(cbc(sharedKey(), iv).decrypt(fromBase64(enciphered.slice(2 * IV_LENGTH))))
}

// Texts enciphered with a pass phrase, as `openssl enc -aes-256-cbc -md md5 -a` writes them.

const SALT_MARKER = 'Salted__'
const SALT_LENGTH = 8

/** OpenSSL's own derivation with MD5 and one round: 32 bytes of key, then 16 of IV. */
function passphraseCipher(passphrase: string, salt: Uint8Array) {
  const secret = concatBytes(utf8ToBytes(passphrase), salt)
  const first = md5(secret)
  const second = md5(concatBytes(first, secret))
  return cbc(concatBytes(first, second), md5(concatBytes(second, secret)))
}

export function encryptWithPassphrase(text: string, passphrase: string): string {
  const salt = randomBytes(SALT_LENGTH)
  const enciphered = passphraseCipher(passphrase, salt).encrypt(utf8ToBytes(text))
  return toBase64(concatBytes(utf8ToBytes(SALT_MARKER), salt, enciphered))
}

/** Throws when the text is damaged, and almost always when the pass phrase is another one. */
export function decryptWithPassphrase(enciphered: string, passphrase: string): string {
  const bytes = fromBase64(enciphered)
  const start = SALT_MARKER.length + SALT_LENGTH
  const marker = String.fromCharCode(...bytes.subarray(0, SALT_MARKER.length))
  if (marker !== SALT_MARKER) throw new Error('This text was not enciphered with a pass phrase')
  const salt = bytes.subarray(SALT_MARKER.length, start)
  return toText(passphraseCipher(passphrase, salt).decrypt(bytes.subarray(start)))
}

// What a key file and a user's record hold of a drive: refresh tokens and folder ids.

const PROTECTED = 'odrt:v1:'

export const encryptRefreshToken = (token: string | null | undefined): string =>
  token ? PROTECTED + encryptWithPassphrase(token, buildSettings.accessKeyLayerKey) : ''

export function decryptRefreshToken(text: string | null | undefined): string {
  if (!text) return ''
  const enciphered = text.startsWith(PROTECTED) ? text.slice(PROTECTED.length) : text
  return decryptWithPassphrase(enciphered, buildSettings.accessKeyLayerKey)
}

// Signed tokens.

export const toBase64Url = (bytes: Uint8Array): string =>
  toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')

/** One element of DER: its type, its length and what it holds. */
function derElement(type: number, ...parts: Uint8Array[]): Uint8Array {
  const content = concatBytes(...parts)
  const length = content.length
  const lengthBytes =
    length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff]
  return concatBytes(Uint8Array.of(type, ...lengthBytes), content)
}

const VERSION_0 = hexToBytes('020100')
const RSA_ALGORITHM = hexToBytes('300d06092a864886f70d0101010500')

/** Browsers read PKCS#8 only; the older PKCS#1 is what it wraps. */
function readPrivateKey(pem: string): Uint8Array<ArrayBuffer> {
  const [, older, content] =
    /-----BEGIN (RSA )?PRIVATE KEY-----([\w+/=\s]+)-----END \1PRIVATE KEY-----/.exec(pem) ?? []
  if (!content) throw new Error('This is no private key')
  const bytes = fromBase64(content)
  if (!older) return bytes
  return new Uint8Array(derElement(0x30, VERSION_0, RSA_ALGORITHM, derElement(0x04, bytes)))
}

const ALGORITHM = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }

/** A JSON Web Token with these claims, signed with an RSA key in PEM form (RS256). */
export async function sign(privateKey: string, claims: object): Promise<string> {
  const key = await crypto.subtle.importKey('pkcs8', readPrivateKey(privateKey), ALGORITHM, false, [
    'sign',
  ])
  const segments = [{ alg: 'RS256', typ: 'JWT' }, claims]
  const signed = segments.map(part => toBase64Url(utf8ToBytes(JSON.stringify(part)))).join('.')
  const signature = await crypto.subtle.sign(ALGORITHM, key, new Uint8Array(utf8ToBytes(signed)))
  return `${signed}.${toBase64Url(new Uint8Array(signature))}`
}
