import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome } from './screens'

/** Of its own accord a browser without a window shows none. */
const showPdfs = (app: App, value: boolean) =>
  app.page.evaluate(
    shown => Object.defineProperty(navigator, 'pdfViewerEnabled', { value: shown, writable: true }),
    value,
  )

test('a manual opens or reaches the user by its name, and one that cannot be loaded is told', async () => {
  // A service worker would ask for the file itself.
  const home = await openHome({ serviceWorkers: 'block' })
  const { app } = home
  await home.openSettings()
  await app.byTestId('HelpMenu').click()
  await showPdfs(app, true)
  const opening = app.page.waitForEvent('popup')
  await app.byTestId('NoxelQuickStartGuide').click()
  await opening
  const start = await app.ask(async ({ files }) => {
    const bytes = await files.readBytes('Noxel Quick Start Guide.pdf', 0, 5)
    return String.fromCharCode(...bytes)
  })
  expect(start).toBe('%PDF-')

  await showPdfs(app, false)
  const downloading = app.page.waitForEvent('download')
  await app.byTestId('NoxelQuickStartGuide').click()
  expect((await downloading).suggestedFilename()).toBe('Noxel Quick Start Guide.pdf')

  await app.page.route(/Tavik/, route => route.fulfill({ status: 404 }))
  await app.byTestId('TavikQuickStartGuide').click()
  await app.page.getByRole('alert').getByText('Error loading PDF: ').waitFor()
  expect(await app.byTestId('HelpMenuScreen').isVisible()).toBe(true)
  // The browser tells of the file, the app of what it logs.
  expect(app.problems.splice(0).join()).toContain('404')
})
