/*
 * Checks how the app deals with servers other than its own: plain requests, the sign-in at a
 * provider and the video of a probe. Each test starts a small server on this machine, which ends
 * with the test, and passes its address into the page, where the app's platform functions are
 * called directly. The sign-in runs on two sides at once: its promise waits in the app's page
 * while the test clicks in the provider's.
 */
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { type App, openApp } from './app'

/** Another server than the app's, whose answers the app's page may read. */
async function serve(answer: RequestListener): Promise<string> {
  const server = createServer((request, response) => {
    // Set before the answer is written, because headers cannot be added once they have been sent.
    response.setHeader('Access-Control-Allow-Origin', '*')
    answer(request, response)
  })
  // Port 0 lets the system pick a free one, which is known only when the server listens.
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
  onTestFinished(() => {
    // Closing alone would wait for open connections, and the answer with the video is never ended.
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
    // The two requests follow one another, so the first answer could be in the cache when the
    // second is made. An answer from there would give '1' twice.
    const read = async () => (await http.request(url)).text()
    return [await read(), await read()]
  }, address)
  expect(answers).toEqual(['1', '2'])
})

/** The page in which the user signs in, and where he comes back to, or why he does not. */
async function signIn(app: App, provider: string, state: string) {
  // Waits for the new page before the app is told to open it.
  const opening = app.context.waitForEvent('page')
  const end = app.ask(async ({ signIn }, page) => {
    const cancelling = new AbortController()
    // The controller lives in the app's page, out of the test's reach. An event on that page is
    // how the test cancels.
    addEventListener('cancel', () => cancelling.abort())
    const address = `${page}&back=${encodeURIComponent(signIn!.returnAddress)}`
    // A failure becomes the name of its error, so the result is either the address of return or,
    // say, 'AbortError'.
    return signIn!.open(address, cancelling.signal).catch(({ name }) => name)
  }, `${provider}?state=${state}`)
  // The promise is handed over inside an object. Returned alone, it would be awaited here, before
  // anybody could click.
  return { page: await opening, end }
}

async function allow(page: Page): Promise<void> {
  // The page closes by itself after the way back, maybe before a wait that began after the click.
  const closing = page.waitForEvent('close')
  await page.getByText('Allow').click()
  await closing
}

test('a provider sends the user back to the app, which ignores a sign-in that he has cancelled', async () => {
  const provider = await serve((request, response) => {
    // A request holds only the path and the query, so some base is needed to read it as an
    // address.
    const { searchParams } = new URL(request.url!, 'http://localhost')
    const link = `${searchParams.get('back')}#token=1&state=${searchParams.get('state')}`
    // Like this one, providers cut their page off from the app's.
    response.writeHead(200, {
      'Content-Type': 'text/html',
      'Cross-Origin-Opener-Policy': 'same-origin',
    })
    response.end(`<a href="${link}">Allow</a>`)
  })
  const app = await openApp()
  const first = await signIn(app, provider, 'first')
  await first.page.getByText('Allow').waitFor()
  await app.page.evaluate(() => dispatchEvent(new Event('cancel')))
  expect(await first.end).toBe('AbortError')

  const second = await signIn(app, provider, 'second')
  // The cancelled page is still open and answers first, with the state 'first'. The second sign-in
  // has to pass over that and wait for its own.
  await allow(first.page)
  await allow(second.page)
  expect(await second.end).toMatch(/\/signedIn\.html#token=1&state=second$/)
})

test('the video of a probe comes to the app', async () => {
  const picture = [0xff, 0xd8, 1, 2, 0xff, 0xd9]
  const address = await serve((_, response) => {
    response.writeHead(200, { 'Content-Type': 'multipart/x-mixed-replace; boundary=cut' })
    // The picture comes without a boundary or headers of its part, and the answer stays open, so
    // the app has to show it before anything else follows.
    response.write(Buffer.from(picture))
  })
  const app = await openApp()
  const seen = await app.ask(async ({ probe }, url) => {
    const ending = new AbortController()
    const video = await probe.watch(url, ending.signal)
    // Looks again after each notice, and does not wait at all if a picture is already there.
    while (!video.picture) await new Promise<void>(resolve => video.onPicture(resolve))
    const dots = [...video.picture]
    ending.abort()
    return dots
  }, address)
  expect(seen).toEqual(picture)
})
