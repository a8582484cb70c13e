// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLinkMail } from './mail'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['opens', true],
  ['is missing', false],
])('a letter is handed over when a mail app %s: %s', async (_, hasMailApp) => {
  const open = vi.fn(async () => {
    if (hasMailApp) setTimeout(() => window.dispatchEvent(new Event('blur')), 300)
  })
  const letter = { to: 'help@example.com', subject: 'A & B', body: 'one\ntwo' }
  const isHandedOver = createLinkMail({ open }).compose(letter)
  await vi.advanceTimersByTimeAsync(2000)
  expect(await isHandedOver).toBe(hasMailApp)
  expect(open).toHaveBeenCalledWith('mailto:help@example.com?subject=A%20%26%20B&body=one%0Atwo')
})
