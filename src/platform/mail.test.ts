// @vitest-environment happy-dom
import { EmailComposer } from 'capacitor-email-composer'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLinks } from './links'
import { createCapacitorMail, createLinkMail, type Letter } from './mail'
import { createMemoryPlatform } from './standIns/memory'

vi.mock('capacitor-email-composer', () => ({ EmailComposer: { open: vi.fn(async () => {}) } }))
vi.mock('@capacitor/filesystem', async original => ({
  ...(await original<object>()),
  Filesystem: {
    stat: async () => ({}),
    getUri: async ({ path }: { path: string }) => ({ uri: `file:///data/app%20files/${path}` }),
  },
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const { files } = createMemoryPlatform()
const letter: Letter = { to: 'help@example.com', subject: 'A & B', body: 'one\ntwo' }
const address = 'mailto:help@example.com?subject=A%20%26%20B&body=one%0Atwo'

test.each([
  ['opens', true],
  ['is missing', false],
])('a letter is handed over when a mail app %s: %s', async (_, hasMailApp) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const assign = vi.spyOn(location, 'assign').mockImplementation(() => {
    if (hasMailApp) setTimeout(() => window.dispatchEvent(new Event('blur')), 300)
  })
  const isHandedOver = createLinkMail(createLinks(), files).compose(letter)
  await vi.advanceTimersByTimeAsync(2000)
  expect(await isHandedOver).toBe(hasMailApp)
  expect(assign).toHaveBeenCalledWith(address)
})

test('a browser puts the attachment among the downloads, and opens the letter', async () => {
  await files.write('log.zip', 'zipped')
  const downloads: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    downloads.push(this.download)
  })
  const open = vi.fn(async () => expect(downloads).toEqual(['log.zip']))
  const mail = createLinkMail({ open }, files)
  expect(await mail.compose({ ...letter, attachment: 'log.zip' })).toBe(true)
  expect(open).toHaveBeenCalledWith(address)
})

test('a phone attaches the file itself, and tells when it has no mail app', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const plain = createMemoryPlatform().mail
  const mail = createCapacitorMail(plain)
  expect(await mail.compose({ ...letter, attachment: 'log.zip' })).toBe(true)
  expect(EmailComposer.open).toHaveBeenCalledWith({
    to: [letter.to],
    subject: letter.subject,
    body: letter.body,
    attachments: [{ type: 'absolute', path: '/data/app files/log.zip' }],
  })
  vi.mocked(EmailComposer.open).mockRejectedValueOnce(new Error('No Activity found'))
  expect(await mail.compose({ ...letter, attachment: 'log.zip' })).toBe(false)
  await mail.compose(letter)
  expect(plain.letters).toEqual([letter])
})
