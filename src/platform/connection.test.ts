/*
 * Checks, for settings and files alike, that storage works again after an opening that throws and
 * after a forced close of an open database.
 */
import 'fake-indexeddb/auto'
import { forceCloseDatabase } from 'fake-indexeddb'
import { afterEach, expect, test, vi } from 'vitest'
import { createBrowserFiles } from './filesBrowser'
import { createBrowserKeyValue } from './keyValueStore'

afterEach(() => vi.restoreAllMocks())

const settings = createBrowserKeyValue()
const files = createBrowserFiles()

test.each([
  ['settings', (text: string) => settings.set('a', text), () => settings.get('a')],
  ['files', (text: string) => files.write('a', text), () => files.readText('a')],
])('%s are kept again after a failure of the disk', async (_, write, read) => {
  // Throws once only, so the second write succeeds only if the failed opening was not kept.
  vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new Error('disk error')
  })
  await expect(write('1')).rejects.toThrow('disk error')
  await write('2')

  // This spy lets calls through; the context it records is the connection that the read used.
  const begin = vi.spyOn(IDBDatabase.prototype, 'transaction')
  expect(await read()).toBe('2')
  forceCloseDatabase(begin.mock.contexts[0] as never)
  // The browser tells it a moment later.
  await vi.waitFor(() => write('3'))
  expect(await read()).toBe('3')
})
