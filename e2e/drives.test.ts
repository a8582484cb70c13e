/*
 * Lets a real browser sign in to a fake cloud, change files there and meet cut connections, then
 * shows the app a cloud with another time. The drive tests work in a page that serveStand offers
 * and that puts the drives on globalThis; use carries functions into it. startCloud has to come
 * before a page's first request, as the server answers from the cloud that was started last.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { serveStand } from '../scripts/stand'
import { CloudStorageType } from '../src/core/constants'
import { launch } from './app'
import { startCloud } from './cloudServer'
import type { Stand } from './driveStand/stand'
import { openHome, pressOk } from './screens'
import { withMpo } from './withMpo'

let stand: Awaited<ReturnType<typeof serveStand>>

beforeAll(async () => {
  stand = await serveStand('driveStand')
})
// The stand is still undefined here if serving it failed.
afterAll(() => stand?.close())

async function open(): Promise<Page> {
  const context = await (await launch()).newContext()
  onTestFinished(() => context.close())
  const page = await context.newPage()
  await page.goto(stand.address)
  // The stand's module awaits its imports before it sets the global, which can be after goto has
  // resolved.
  await page.waitForFunction(() => 'stand' in globalThis)
  return page
}

/** Runs in the page, with the drives. */
const use = <T, A>(page: Page, work: (stand: Stand, argument: A) => Promise<T>, argument: A) =>
  page.evaluate(
    ([text, value]) => {
      const { stand } = globalThis as unknown as { stand: Stand }
      // The function arrives as its source text and is built anew, so it may use its two
      // parameters and the page's globals, but no variable or import of this file.
      return new Function(`return ${text}`)()(stand, value) as Promise<T>
    },
    [work.toString(), argument] as const,
  )

test.each([CloudStorageType.GOOGLE_DRIVE, CloudStorageType.ONE_DRIVE])(
  'a browser lets the app use %s, from the sign-in to a binned file',
  async kind => {
    const cloud = startCloud()
    const page = await open()
    const opening = page.context().waitForEvent('page')
    // Not awaited yet, because the login can't end before Allow is clicked in the page that it
    // opens.
    const signingIn = use(
      page,
      ({ managerOf }, cloudStorageType) =>
        managerOf({ cloudStorageType }).login(new AbortController().signal),
      kind,
    )
    await (await opening).getByText('Allow').click()
    const account = await signingIn
    expect(account).toMatchObject({ email: cloud.owner, hasEnoughScopes: true })

    const user = { ...cloud.member(kind), ...account, token: '' }
    const outcome = await use(
      page,
      async ({ openCloudStore, renewToken }, { user, top }) => {
        const store = openCloudStore(await renewToken(user))
        const folder = await store.makeFolder(top, 'Größe #1')
        const before = await store.changes()
        const file = await store.write(folder.id, 'a.json', '"ü"')
        // The second write under the same name has to replace the first: the file's id then reads
        // as ö, and the changes since the token hold 1 item, not 2.
        await store.write(folder.id, 'a.json', '"ö"')
        const text = JSON.parse(await store.read(file.id))
        const { items } = await store.changes(before.token)
        // The file leaves the folder before the folder is removed, so it has to be left in the
        // list while the folder's id gives the kind gone.
        await store.move(file.id, top)
        await store.remove(folder.id)
        const left = await store.list(top)
        const missing = await store.item(folder.id).catch(({ kind }) => kind)
        return [text, items.length, left.map(({ name }) => name), missing]
      },
      { user, top: cloud.folder.id },
    )
    expect(outcome).toEqual(['ö', 1, ['Projects', 'a.json'], 'gone'])

    cloud.disturbNext(0.1, 'cut', 'lost')
    const failures = await use(
      page,
      async ({ openCloudStore }, { user, top }) => {
        const store = openCloudStore(user)
        // Gives the name or the kind of the error, so that a failure comes back from the page as a
        // value.
        const ask = () =>
          store.item(top).then(
            ({ name }) => name,
            ({ kind }) => kind,
          )
        return [await ask(), await ask()]
      },
      { user: cloud.member(kind), top: cloud.folder.id },
    )
    expect(failures).toEqual(['offline', 'offline'])
  },
)

test('a phone with a wrong clock says so on its home screen', async () => {
  const cloud = startCloud()
  // The cloud is 3,600,000 ms, one hour, behind the browser.
  cloud.now = () => Date.now() - 3_600_000
  const { app } = await openHome(withMpo)
  await app.ask(
    async ({ credentials, keyValue }, { serviceAccountPrivateKey, ...user }) => {
      // The user is stored in two halves under one key, the private key apart from the rest.
      // JSON.stringify leaves out the undefined token.
      const save = (state: object) => JSON.stringify({ version: 1, state })
      await keyValue.set('root:userInfo', save({ user_cloud_info: user, isUserLogin: false }))
      await credentials.set('root:userInfo', save({ serviceAccountPrivateKey }))
    },
    { ...cloud.member(CloudStorageType.GOOGLE_DRIVE), token: undefined },
  )
  await app.restart()
  const notice = app.page.getByText('right date and time')
  await notice.waitFor()
  await pressOk(app)
  await notice.waitFor({ state: 'detached' })
})
