import { expect, test } from 'vitest'
import { openHome } from './screens'

test('a manual opens, and one that cannot be loaded is told', async () => {
  // A service worker would ask for the file itself.
  const home = await openHome({ serviceWorkers: 'block' })
  const { app } = home
  await home.openSettings()
  await app.byTestId('HelpMenu').click()
  const opening = app.page.waitForEvent('popup')
  await app.byTestId('NoxelQuickStartGuide').click()
  await opening
  const start = await app.ask(async ({ files }) => {
    const bytes = await files.readBytes('Noxel Quick Start Guide.pdf', 0, 5)
    return String.fromCharCode(...bytes)
  })
  expect(start).toBe('%PDF-')

  await app.page.route(/Tavik/, route => route.fulfill({ status: 404 }))
  await app.byTestId('TavikQuickStartGuide').click()
  await app.page.getByRole('alert').getByText('Error loading PDF: ').waitFor()
  expect(await app.byTestId('HelpMenuScreen').isVisible()).toBe(true)
  // The browser tells of the file, the app of what it logs.
  expect(app.problems.splice(0).join()).toContain('404')
})
