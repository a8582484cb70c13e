import { expect, test } from 'vitest'
import { openHome, pressOk } from './screens'

/** Twice as wide as high: a margin, then the sign itself. */
const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100">
  <rect width="200" height="100" fill="#888"/><rect x="100" width="100" height="100" fill="#00c040"/>
  </svg>`

test('the user cuts the sign of the company out of a picture', async () => {
  const home = await openHome({ viewport: { width: 360, height: 720 } })
  const { app } = home
  const settings = await home.openSettings()
  await settings.chooseLogo('van.svg', 'image/svg+xml', drawing)
  await app.byTestId('errCancelBtn').click()
  await app.byTestId('CropFrame').waitFor({ state: 'detached' })
  // The app's own sign is a drawing.
  expect(await settings.logo.getAttribute('src')).toMatch(/^data:image\/svg/)

  await settings.chooseLogo('van.svg', 'image/svg+xml', drawing)
  // It waits until the frame stands still.
  await app.byTestId('Crop-top-left').hover({ position: { x: 5, y: 5 } })
  const frame = (await app.byTestId('CropFrame').boundingBox())!
  await app.page.mouse.down()
  await app.page.mouse.move(frame.x + 5 + frame.width / 2, frame.y + 5, { steps: 5 })
  await app.page.mouse.up()
  await pressOk(app)
  const shape = () =>
    settings.logo.evaluate(({ naturalWidth, naturalHeight }: HTMLImageElement) =>
      naturalWidth === 512 ? (naturalWidth / naturalHeight).toFixed(1) : 'not chosen yet',
    )
  await expect.poll(shape).toBe('1.0')
})

test('a new photo needs the camera, and a user who refused it is led to the settings', async () => {
  const home = await openHome({ viewport: { width: 360, height: 740 } })
  const { app } = home
  await app.ask(async ({ permissions }) => {
    permissions.check = async () => 'blocked'
    permissions.openSettings = async () => {
      document.title = 'Settings'
      return true
    }
  })
  const settings = await home.openSettings()
  await settings.takeLogoPhoto()
  await app.page.getByText('Camera permission is required.').waitFor()
  await pressOk(app)
  expect(await app.page.title()).toBe('Settings')

  await app.ask(async ({ permissions }) => {
    permissions.check = async () => 'granted'
  })
  const camera = app.page.waitForEvent('filechooser')
  await settings.takeLogoPhoto()
  await camera
})
