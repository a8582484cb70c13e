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
