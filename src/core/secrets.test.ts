import { expect, test } from 'vitest'
import { withoutSecrets } from './secrets'

const token = 'ya29.a0Af_x-Secret'

test.each([
  ['a record', { Email: 'a@b.example', refreshToken: token, role: 2 }],
  ['a record inside a text', { body: JSON.stringify({ access_token: token, expires_in: 3599 }) }],
  ['a key', { serviceAccountPrivateKey: `-----BEGIN PRIVATE KEY-----\n${token}\n-----END` }],
  ['an address', `GET https://drive.example/files?alt=media&access_token=${token}&page=2 failed`],
  ['the address of a login', `marvex://back#state=1&code=${token}`],
  ['what a login sends', `client_secret=${token}&grant_type=refresh_token`],
  ['the folder of an organisation', { sharedfodlerurl: `https://drive.example/${token}` }],
  ['a header', `{"Authorization":"Bearer ${token}"}`],
  ['a header in a text', `rejected: Bearer ${token}`],
  ['a password in a header', `Authorization: Basic ${btoa(`ann:${token}`)}`],
  ['a user of an address', `https://user:${token}@files.example/a`],
  ['a signed token', `sent eyJhbGciOi.${'eyJzdWIi'}.${'Secret'}`],
  ['a certificate', `-----BEGIN CERTIFICATE-----\nSecret\n-----END CERTIFICATE-----`],
])('%s loses its secret', (_, logged) => {
  const text = withoutSecrets(typeof logged === 'string' ? logged : JSON.stringify(logged))
  expect(text).toContain('[removed]')
  expect(text).not.toContain('Secret')
})

test.each([
  '1700000000000 | Certificate Details saved for keyName',
  '[peripheralId: AA:BB | service: 9900 | value: 1,2,3]',
  '{"Email":"a@b.example","token":"","role":2}',
  'Read https://drive.example/files?alt=media&page=2',
  'Changed current active project to Basic cabling',
  'The tester rejects the access key: 7',
])('"%s" stays', text => expect(withoutSecrets(text)).toBe(text))
