/*
 * Checks in a real browser what the app gets from its platform: back steps, sound, files, position
 * and links. Each test opens an app, runs callbacks with its services through app.ask, and plays
 * the user from outside with taps, keys and permissions. Events such as a download or a new page
 * are awaited from before the action that sets them off, or they could be missed.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

test("the browser's back button is the app's, and so is Escape", async () => {
  const app = await openApp()
  await app.ask(async ({ lifecycle }) => {
    lifecycle.onBack(() => {
      // Each call leaves one more word in the title, which the test can read from outside the
      // page.
      document.title += ' back'
      return true
    })
  })
  // The DevTools protocol gives the browser's own list of entries. Only Chromium browsers offer
  // such a session.
  const browserHistory = await app.context.newCDPSession(app.page)
  const countEntries = async () =>
    (await browserHistory.send('Page.getNavigationHistory')).entries.length
  const before = await countEntries()
  // Faster than any finger, a second tap would come before the browser knows of the first.
  for (const taps of [1, 2]) {
    await app.page.mouse.click(5, 5)
    // Two taps have to give before + 2 entries, which leaves a step for each of the two goBack
    // calls below.
    await expect.poll(countEntries).toBe(before + taps)
  }
  for (const title of ['Marvex back', 'Marvex back back']) {
    await app.page.goBack()
    await expect.poll(() => app.page.title()).toBe(title)
  }
  await app.page.keyboard.press('Escape')
  expect(await app.page.title()).toBe('Marvex back back back')
})

test('a sound plays to its end once the user has tapped', async () => {
  const app = await openApp()
  const play = () =>
    app.ask(async ({ assets, sound }) => {
      const [first] = await assets.list('sounds')
      // A rejection becomes its message, so both outcomes come back as text that can be compared.
      return sound.play(`sounds/${first}`).then(
        () => 'played',
        ({ message }) => message,
      )
    })
  expect(await play()).toContain('silent until its first tap')
  await app.page.mouse.click(5, 5)
  expect(await play()).toBe('played')
})

test('a file reaches the user where there is no share sheet', async () => {
  const app = await openApp()
  const downloading = app.page.waitForEvent('download')
  const outcome = await app.ask(async ({ files, share }) => {
    await files.write('Reports/Site A.csv', 'Label;Result')
    return share.shareFile('Reports/Site A.csv')
  })
  const download = await downloading
  expect([outcome, download.suggestedFilename()]).toEqual(['shared', 'Site A.csv'])
  // A file that doesn't exist has to give a result, not a rejection.
  expect(await app.ask(({ share }) => share.openFile('missing.pdf'))).toBe('failed')
})

test('a PDF reaches the user under its name where the browser shows none', async () => {
  const app = await openApp()
  const downloading = app.page.waitForEvent('download')
  await app.ask(async ({ files, share }) => {
    // A property on navigator itself hides the inherited one, for this page only.
    Object.defineProperty(navigator, 'pdfViewerEnabled', { value: false })
    await files.write('Reports/Site A.pdf', '%PDF-')
    return share.openFile('Reports/Site A.pdf')
  })
  expect((await downloading).suggestedFilename()).toBe('Site A.pdf')
})

test('the position is had after the user allows it', async () => {
  const app = await openApp()
  const look = () =>
    app.ask(async ({ permissions, position }) => [
      await permissions.check('location'),
      await position.current({ timeoutMs: 2000, maximumAgeMs: 0 }).catch(() => null),
    ])
  // The refused position was turned into null, so both looks have the same shape.
  expect(await look()).toEqual(['denied', null])
  const place = { latitude: 47.37, longitude: 8.54 }
  await app.context.grantPermissions(['geolocation'])
  await app.context.setGeolocation(place)
  expect(await look()).toEqual(['granted', place])
})

test('a link opens beside the app, unless it would run in it', async () => {
  const app = await openApp()
  const opening = app.context.waitForEvent('page')
  await app.ask(({ links }) => links.open(`${location.origin}/icon.svg`))
  expect((await opening).url()).toContain('icon.svg')
  const refused = app.ask(({ links }) => links.open('javascript:alert(1)'))
  await expect(refused).rejects.toThrow('not opened')
})
