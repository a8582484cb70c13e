import shippedFiles from 'virtual:shipped-files'
import { afterEach, expect, test, vi } from 'vitest'
import { createServedAssets } from './assets'

afterEach(() => vi.unstubAllGlobals())

test('the start page that a server sends for a file it no longer has is not taken for the file', async () => {
  const image = shippedFiles.find(path => path.endsWith('.bin'))!
  const answers = [
    new Response('<!doctype html>', { headers: { 'content-type': 'text/html; charset=utf-8' } }),
    new Response(Uint8Array.of(1, 2), { headers: { 'content-type': 'application/octet-stream' } }),
  ]
  vi.stubGlobal('fetch', async () => answers.shift())
  const assets = createServedAssets()
  await expect(assets.readBytes(image)).rejects.toThrow('ENOENT')
  expect(await assets.readBytes(image)).toEqual(Uint8Array.of(1, 2))
})
