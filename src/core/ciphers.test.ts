import { createVerify, generateKeyPairSync } from 'node:crypto'
import { expect, test } from 'vitest'
import {
  decryptRefreshToken,
  decryptUsingIV,
  decryptWithPassphrase,
  encryptRefreshToken,
  encryptUsingIV,
  encryptWithPassphrase,
  sign,
} from './ciphers'

const passphrase = 'marvex-dev-share'

test('reads what openssl enciphered', () => {
  // printf … | openssl enc -aes-256-cbc -K (the key in hexadecimal) -iv 000102…0f -a
  expect(decryptUsingIV('000102030405060708090a0b0c0d0e0fXRqxp5e1Ab4kA73ckxe+fw==')).toBe(
    'Küche 厨房 7',
  )
  // printf … | openssl enc -aes-256-cbc -md md5 -pass pass:marvex-dev-share -a
  expect(decryptWithPassphrase('U2FsdGVkX190dQVJUetISfVvC7qjDCe9VtnyeCy/8v4=', passphrase)).toBe(
    'Küche 厨房 7',
  )
  const wrapped =
    'U2FsdGVkX1+Oiy/EcuoCs4hAL6VqthuoErWQ9oVodbXg8aOBmZL3WqAWhpsU+1ag\n' +
    'bKVu2ausX7qKRlZs+oklVkHKwP7XDy6hMuP0acnAxSWwmUHBXF4+GvAVCdyM8YtV\n'
  expect(JSON.parse(decryptWithPassphrase(wrapped, passphrase)).Id).toBe('a folder')
})

test.each([
  ['', 56],
  ['\uFEFFfifteen byte', 56],
  ['sixteen bytes ..', 76],
  ['Küche 厨房 🔑', 76],
])('"%s" comes back, enciphered anew each time', (text, length) => {
  const enciphered = encryptUsingIV(text)
  expect(enciphered).toMatch(/^[0-9a-f]{32}[\w+/]+=*$/)
  expect(enciphered).toHaveLength(length)
  expect(encryptUsingIV(text)).not.toBe(enciphered)
  expect(decryptUsingIV(enciphered)).toBe(text)

  const withPassphrase = encryptWithPassphrase(text, 'ключ')
  expect(encryptWithPassphrase(text, 'ключ')).not.toBe(withPassphrase)
  expect(decryptWithPassphrase(withPassphrase, 'ключ')).toBe(text)
})

const attempt = (read: () => string): string => {
  try {
    return read()
  } catch {
    return ''
  }
}

test('a changed text or another pass phrase never gives the text', () => {
  const text = JSON.stringify({ Id: 'a folder', ExpiryTime: 1 })
  const enciphered = encryptUsingIV(text)
  for (let at = 0; at < enciphered.length; at += 5) {
    const other = enciphered[at] === 'a' ? 'b' : 'a'
    const changed = enciphered.slice(0, at) + other + enciphered.slice(at + 1)
    expect(attempt(() => decryptUsingIV(changed))).not.toBe(text)
  }
  expect(attempt(() => decryptWithPassphrase(encryptWithPassphrase(text, 'a'), 'b'))).not.toBe(text)
  expect(() => decryptWithPassphrase(btoa('plain text of a file'), 'a')).toThrow()
})

test('a refresh token carries the mark of its protection, and older ones without it are read', () => {
  const text = encryptRefreshToken('0.AXoA-token')
  expect(text).toMatch(/^odrt:v1:U2FsdGVkX1/)
  expect(decryptRefreshToken(text)).toBe('0.AXoA-token')
  expect(decryptRefreshToken(text.slice('odrt:v1:'.length))).toBe('0.AXoA-token')
  expect(['', null, undefined].map(encryptRefreshToken)).toEqual(['', '', ''])
  expect(['', null, undefined].map(decryptRefreshToken)).toEqual(['', '', ''])
})

test.each(['pkcs1', 'pkcs8'] as const)('signs a token with a key in %s form', async type => {
  const { privateKey, publicKey } = generateKeyPairSync('rsa', {
    modulusLength: 2048,
    privateKeyEncoding: { type, format: 'pem' },
    publicKeyEncoding: { type: 'spki', format: 'pem' },
  })
  const claims = { iss: 'a@b.example', name: 'Jürgen ??>>', exp: 3600 }
  const token = await sign(privateKey, claims)
  expect(token).toMatch(/^[\w-]+\.[\w-]+\.[\w-]+$/)
  const [header = '', content = '', signature = ''] = token.split('.')
  expect(Buffer.from(header, 'base64url').toString()).toBe('{"alg":"RS256","typ":"JWT"}')
  expect(Buffer.from(content, 'base64url').toString()).toBe(JSON.stringify(claims))
  const check = createVerify('RSA-SHA256').update(`${header}.${content}`)
  expect(check.verify(publicKey, signature, 'base64url')).toBe(true)
  await expect(sign(publicKey, claims)).rejects.toThrow()
})
