import { expect, test } from 'vitest'
import { type App, openApp } from './app'

/** Each ends the page in another way, and answers with the next start. */
const endings: [string, (app: App) => Promise<App>][] = [
  ['reloaded', async app => app.restart().then(() => app)],
  [
    'left',
    async app => {
      await app.page.goto('about:blank')
      await app.page.goBack()
      await app.untilDrawn()
      return app
    },
  ],
  [
    'closed',
    async app => {
      await app.page.close()
      return openApp({ besides: app })
    },
  ],
]

test.each(endings)(
  'what the app saves while its page is %s is there at the next start',
  async (_, end) => {
    const app = await openApp()
    await app.ask(async ({ files, keyValue, lifecycle }) => {
      await keyValue.set('last', 'old')
      lifecycle.onBackground(() => {
        // The storage is still at work on these when the page is gone.
        for (let number = 0; number < 100; number++) void files.write(`${number}`, 'x')
        void keyValue.set('last', 'new')
      })
    })
    const next = await end(app)
    expect(await next.ask(({ keyValue }) => keyValue.get('last'))).toBe('new')
  },
)

/** Overwrites the middle of a file that SQLite keeps on the browser's private file system. */
const damage = ({ page }: App, name: string) =>
  page.evaluate(async name => {
    const root = await navigator.storage.getDirectory()
    const folder = await (await root.getDirectoryHandle('.databases')).getDirectoryHandle('.opaque')
    for await (const handle of folder.values() as AsyncIterable<FileSystemFileHandle>) {
      const bytes = new Uint8Array(await (await handle.getFile()).arrayBuffer())
      if (new TextDecoder().decode(bytes.subarray(0, bytes.indexOf(0))) !== name) continue
      const writable = await handle.createWritable({ keepExistingData: true })
      const data = new Uint8Array(bytes.length - 10_000)
      await writable.write({ type: 'write', position: 10_000, data })
      await writable.close()
      return
    }
    throw new Error(`There is no ${name}`)
  }, name)

/** Away from the app, whose files nobody else can write. */
async function damageWhileClosed(app: App, name: string): Promise<void> {
  await app.page.goto(new URL('icon-192.png', app.page.url()).href)
  await expect.poll(() => damage(app, name).then(() => 'done', String)).toBe('done')
  await app.page.goBack()
  await app.untilDrawn()
}

test('who has damaged files is told so once, and can go on working', async () => {
  const app = await openApp()
  await app.ask(({ files }) => files.write('Projects/A/job.json', 'x'))
  await damageWhileClosed(app, '/store-1.db')
  await app.page.getByText('damaged').waitFor()
  await app.page.getByText('Continue').click()
  await app.ask(({ files }) => files.write('Projects/B/job.json', 'new'))
  await app.restart()
  expect(await app.page.getByText('damaged').count()).toBe(0)
  expect(await app.ask(({ files }) => files.list('Projects'))).toMatchObject([{ name: 'B' }])
})

test('a damaged log keeps nobody from the files', async () => {
  const app = await openApp()
  await app.ask(async ({ files, database }) => {
    await files.write('Projects/A/job.json', 'kept')
    await database.open('fiberTesterDB.db', 'fiberTesterDB.db')
  })
  await damageWhileClosed(app, '/fiberTesterDB.db')
  expect(await app.ask(({ files }) => files.readText('Projects/A/job.json'))).toBe('kept')
  const count = () =>
    app.ask(async ({ database }) => {
      await database.open('fiberTesterDB.db', 'fiberTesterDB.db')
      return (await database.run({ sql: 'SELECT * FROM LogTable' })).rows.length
    })
  await expect.poll(count).toBeGreaterThan(0)
})

test('the settings of 200 projects are read in a moment', async () => {
  const app = await openApp()
  const quickest = await app.ask(async ({ files }) => {
    const paths = Array.from({ length: 200 }, (_, index) => `Projects/${index}/settings.json`)
    await files.apply(paths.map(path => ({ write: path, content: '{}' })))
    const times: number[] = []
    // A busy machine is slow by chance, but not each time.
    while (times.length < 5) {
      const start = performance.now()
      await Promise.all(paths.map(async path => (await files.exists(path)) && files.readText(path)))
      times.push(performance.now() - start)
    }
    return Math.min(...times)
  })
  expect(quickest).toBeLessThan(1000)
})
