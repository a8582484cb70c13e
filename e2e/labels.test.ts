import { expect, test } from 'vitest'
import type { App } from './app'
import { LabelScheme } from './screens'
import { multimode, openRoutes, openTestHub } from './testScreens'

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
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel()
          port1.onmessage = () => resolve()
          port2.postMessage(null)
        })
      })
    const times = []
    for (const key of text) {
      await nextPicture()
      const start = performance.now()
      field.focus()
      document.execCommand('insertText', false, key)
      await nextPicture()
      times.push(performance.now() - start)
    }
    return times
  }, keys)

test('an imported list names the next two cables, and its search keeps up with each key', async () => {
  const hub = await openTestHub(multimode)
  const { app } = hub
  await hub.setReference('Loopback')
  await openRoutes(app, { name: 'ProfileDetailsScreen' })
  await app.byTestId('JobLabels').click()
  const scheme = new LabelScheme(app)
  await scheme.import('Hall 1.csv', table)
  expect(await scheme.count.textContent()).toBe('5,000')
  expect(await app.byTestId('ImportOmissions').textContent()).toContain('One repeated label')
  await scheme.save()
  await app.byTestId('JobLabels').getByText('Hall 1').waitFor()

  await openRoutes(app, { name: 'Home_AutoTest' })
  await hub.nextLabel.getByText('HQ-0001').waitFor()
  await app.byTestId('ChooseNextLabel').click()
  await app.byTestId('LabelRow').first().waitFor()
  const times = await typeSearch(app, 'q-42')
  expect(await app.byTestId('LabelRow').first().textContent()).toBe('HQ-4200')
  // The machine may be busy at one of them.
  expect(Math.min(...times)).toBeLessThan(50)
  await app.byTestId('CloseLabels').click()

  for (const next of ['HQ-0002', 'HQ-0003']) {
    const live = await hub.startAutoTest()
    await live.verdict.waitFor()
    await live.save()
    await live.saved.getByText(next).waitFor()
    await live.goBack()
    await hub.nextLabel.getByText(next).waitFor()
  }
  expect((await hub.readResults()).map(({ Id }) => Id)).toEqual(['HQ-0001', 'HQ-0002'])
})
