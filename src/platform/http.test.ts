import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { createBrowserHttp, createCapacitorHttp } from './http'
import { createMemoryPlatform } from './standIns/memory'

const tokens = 'https://login.example/token'

test('a limit of time also ends an answer that has begun', async () => {
  const server = createServer((_, answer) => void answer.write('half')).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await new Promise(resolve => server.on('listening', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const limit = new AbortController()
  const answer = await createBrowserHttp().request(address, { signal: limit.signal })
  limit.abort()
  await expect(answer.text()).rejects.toThrow('abort')
})

test('a phone itself asks for tokens, and its parsed answer reads like any other', async () => {
  const asked: unknown[] = []
  const http = createCapacitorHttp({
    async request(options) {
      asked.push(options)
      return { status: 400, data: { error: 'invalid_grant' }, headers: {}, url: options.url }
    },
  })
  const body = new URLSearchParams({ grant_type: 'refresh_token', refresh_token: 'a/b' })
  const answer = await http.requestToken(tokens, { method: 'POST', body })
  expect(asked).toEqual([
    {
      url: tokens,
      method: 'POST',
      headers: { 'content-type': expect.stringContaining('application/x-www-form-urlencoded') },
      data: 'grant_type=refresh_token&refresh_token=a%2Fb',
    },
  ])
  expect([answer.ok, answer.status, await answer.json()]).toEqual([
    false,
    400,
    { error: 'invalid_grant' },
  ])
})

const never = () => new Promise<never>(() => {})
const { http: memory } = createMemoryPlatform()
memory.server = never

test.each([
  ['phone', createCapacitorHttp({ request: never })],
  ['stand-in', memory],
])('a request of the %s can be cancelled', async (_, { requestToken }) => {
  const cancel = new AbortController()
  const answer = requestToken(tokens, { signal: cancel.signal })
  cancel.abort()
  await expect(answer).rejects.toThrow('abort')
})
