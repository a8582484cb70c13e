/*
 * Follows cable labels from their two sources into the tests that use them. The first test imports
 * a list of 5000 labels, times the search in it and then tests two cables, which must take the
 * first two labels in order. The second replaces the camera with a drawn picture and reads the
 * label from it while the browser is offline.
 */
import { expect, test } from 'vitest'
import type { App } from './app'
import { LabelScheme, openHome } from './screens'
import { multimode, openRoutes, simulateTests } from './testScreens'

/** As a spreadsheet writes it. */
const table = [
  '\uFEFFCable ID;Room',
  ...Array.from({ length: 5000 }, (_, i) => `HQ-${String(i + 1).padStart(4, '0')};${i % 40}`),
  'HQ-0007;1',
].join('\r\n')

/** Milliseconds from each key to the picture of what it has found. */
const typeSearch = (app: App, keys: string): Promise<number[]> =>
  app.page.evaluate(async text => {
    const field = document.querySelector<HTMLInputElement>('[data-testid=LabelSearch]')!
    const nextPicture = () =>
      new Promise<void>(resolve => {
        // A frame callback runs before its frame is painted. The message posted from it is handled
        // as a task of its own later, so the measured time takes in the rendering too.
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel()
          port1.onmessage = () => resolve()
          port2.postMessage(null)
        })
      })
    const times = []
    for (const key of text) {
      // Each key starts right after a picture, so the work for the key before is not counted
      // again.
      await nextPicture()
      const start = performance.now()
      field.focus()
      // The text goes in through the browser's editing, which fires the input events that setting
      // the value by script would not.
      document.execCommand('insertText', false, key)
      await nextPicture()
      times.push(performance.now() - start)
    }
    return times
  }, keys)

test('an imported list names the next two cables, and its search keeps up with each key', async () => {
  const home = await openHome()
  const { app } = home
  const jobs = await home.openJobs()
  await jobs.open(multimode.job)
  await app.byTestId('JobLabels').click()
  const scheme = new LabelScheme(app)
  await scheme.import('Hall 1.csv', table)
  // The table has 5001 rows below its heading, but HQ-0007 is there twice and counts once.
  expect(await scheme.count.textContent()).toBe('5,000')
  expect(await app.byTestId('ImportOmissions').textContent()).toContain(
    'Repeated labels left out: 1',
  )
  await scheme.save()
  await app.byTestId('JobLabels').getByText('Hall 1').waitFor()

  await openRoutes(app, { name: 'NewHomeScreen' }, { name: 'Home_AutoTest' })
  await app.byTestId('ChooseNextLabel').click()
  await app.byTestId('LabelRow').first().waitFor()
  const times: number[][] = []
  for (let round = 0; round < 3; round++) {
    await app.byTestId('LabelSearch').fill('')
    times.push(await typeSearch(app, 'q-42'))
  }
  // The search ignores case and looks inside the label: "q-42" fits HQ-4200 to HQ-4299, but not
  // HQ-0042.
  expect(await app.byTestId('LabelRow').first().textContent()).toBe('HQ-4200')
  for (const key of [0, 1, 2, 3]) {
    // The machine may be busy in one of the rounds.
    expect(Math.min(...times.map(round => round[key]!))).toBeLessThan(50)
  }
  await app.byTestId('CloseLabels').click()
  await jobs.goHome()

  const hub = await simulateTests(home, multimode)
  await hub.nextLabel.getByText('HQ-0001').waitFor()
  await hub.setReference()
  for (const next of ['HQ-0002', 'HQ-0003']) await hub.testCable(next)
  expect((await hub.readResults()).map(({ Id }) => Id)).toEqual(['HQ-0001', 'HQ-0002'])
})

/** Before the camera there is a cable with this label. */
function showLabel(text: string): void {
  // This function is sent to the page as text and runs before the app's own scripts, so it may use
  // nothing from this module but its argument.
  navigator.mediaDevices.getUserMedia = async () => {
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width: 1080, height: 1920 })
    const context = canvas.getContext('2d')!
    const draw = () => {
      // Without this reset, the shift and the turn below would add up with each drawing and carry
      // the label out of the picture.
      context.setTransform(1, 0, 0, 1, 0, 0)
      context.fillStyle = '#565b52'
      context.fillRect(0, 0, 1080, 1920)
      context.translate(540, 960)
      context.rotate(-0.1)
      context.fillStyle = '#eee'
      context.fillRect(-330, -70, 660, 140)
      context.fillStyle = '#111'
      context.font = 'bold 100px sans-serif'
      context.textAlign = 'center'
      context.fillText(text, 0, 35)
    }
    draw()
    // A captured canvas gives new frames only when it is drawn on, so it is painted again ten
    // times a second.
    setInterval(draw, 100)
    return canvas.captureStream()
  }
}

test('a label is read from the cable without a network', async () => {
  const { app } = await openHome({
    async prepare(page) {
      await page.addInitScript(showLabel, 'A-0472')
    },
  })
  const hasLetters = () =>
    app.page.evaluate(async () => {
      const copies = await (await caches.open('app')).keys()
      return copies.filter(({ url }) => /tesseract|traineddata/.test(url)).length
    })
  // Both files for reading letters have to be in the cache before the network goes, or the photo
  // could not be read.
  await expect.poll(hasLetters).toBe(2)
  await app.context.setOffline(true)
  await openRoutes(app, { name: 'Home_AutoTest' })
  await app.byTestId('ScanNextLabel').click()
  await app.byTestId('TakePhoto').click()
  await app.byTestId('TakeScannedLabel').click()
  await app.byTestId('NextLabel').getByText('A-0472').waitFor()
})
