import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { openApp } from './app'

/** Another server than the app's, whose answers the app's page may read. */
async function serve(answer: RequestListener): Promise<string> {
  const server = createServer((request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*')
    answer(request, response)
  })
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
  onTestFinished(() => {
    server.closeAllConnections()
    server.close()
  })
  return `http://localhost:${(server.address() as AddressInfo).port}`
}

test('a server is asked each time, although it lets browsers keep its answer', async () => {
  let count = 0
  const address = await serve((_, response) =>
    response.writeHead(200, { 'Cache-Control': 'max-age=3600' }).end(`${++count}`),
  )
  const app = await openApp()
  const answers = await app.ask(async ({ http }, url) => {
    const read = async () => (await http.request(url)).text()
    return [await read(), await read()]
  }, address)
  expect(answers).toEqual(['1', '2'])
})
