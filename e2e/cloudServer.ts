import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll } from 'vitest'
import { buildSettings } from '../src/core/buildSettings'
import { FakeCloud } from '../src/sync/drives/standIns/fakeCloud'
import { DOWNLOADS } from '../src/sync/drives/standIns/fakeOneDrive'
import { browserArguments } from './app'

let cloud: FakeCloud

/** A new cloud for all browsers of this file's tests. */
export function startCloud(...options: ConstructorParameters<typeof FakeCloud>): FakeCloud {
  cloud = new FakeCloud(...options)
  return cloud
}

const { googleSignIn, microsoftGraph, microsoftSignIn } = buildSettings.cloud

/** What a browser asks before it sends another page's request. Only the contents of files don't answer. */
function answerPreflight(origin: string, response: ServerResponse): void {
  if (origin === DOWNLOADS) response.writeHead(405).end()
  else {
    response.setHeader('Access-Control-Allow-Headers', 'authorization, content-type')
    response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PATCH, PUT, DELETE')
    response.writeHead(204).end()
  }
}

/** Lets the user choose whether he signs in. */
function showSignInPage(address: URL, response: ServerResponse): void {
  const link = (label: string, email?: string) =>
    `<a href="${cloud.signIn.allow(address, email).replaceAll('&', '&amp;')}">${label}</a>`
  // Like this one, providers cut their page off from the app's.
  response.setHeader('Cross-Origin-Opener-Policy', 'same-origin')
  response.writeHead(200, { 'Content-Type': 'text/html' })
  response.end(`${link('Allow', cloud.visitor)} ${link('Decline')}`)
}

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const address = new URL(request.url!, `http://${request.headers.host}`)
  const { origin } = address
  const isPage = address.pathname.endsWith('/auth') || address.pathname.endsWith('/authorize')
  if (isPage && [googleSignIn, microsoftSignIn].includes(origin)) {
    return showSignInPage(address, response)
  }
  response.setHeader('Access-Control-Allow-Origin', '*')
  if (origin === microsoftGraph) {
    response.setHeader('Access-Control-Expose-Headers', 'Retry-After')
  }
  if (request.method === 'OPTIONS') return answerPreflight(origin, response)
  const { authorization, 'content-type': type } = request.headers
  const { method } = request
  const found = await cloud.serve(
    new Request(address, {
      method,
      headers: {
        ...(authorization && { authorization }),
        ...(type && { 'content-type': type }),
      },
      body: method === 'GET' ? undefined : await text(request),
    }),
  )
  response.writeHead(found.status, Object.fromEntries(found.headers))
  for await (const part of found.body ?? []) response.write(part)
  response.end()
}

const server = createServer((request, response) => {
  // On a connection that it has used before, a browser repeats by itself what got no answer.
  response.setHeader('Connection', 'close')
  // A broken connection is one of the cloud's troubles.
  answer(request, response).catch(() => response.destroy())
})

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  browserArguments.push(`--host-resolver-rules=MAP *.test 127.0.0.1:${port}`)
})

afterAll(() => {
  server.closeAllConnections()
  server.close()
})
