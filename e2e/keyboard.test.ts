/*
 * Walks from the home screen to the settings and back with key presses alone. The browser's own
 * active element is the measure: it tells when to stop pressing Tab, and at the end whether focus
 * has returned to the button that opened the settings.
 */
import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome } from './screens'

/** What the next key would reach, by its test identifier. */
const focused = ({ page }: App) =>
  page.evaluate(() => document.activeElement?.getAttribute('data-testid'))

test('a keyboard reaches the settings, switches demo mode and finds its way back', async () => {
  const { app } = await openHome()
  const { keyboard } = app.page
  const tabTo = async (id: string) => {
    // The limit turns an element out of reach into a failed expectation instead of an endless
    // loop.
    for (let steps = 0; steps < 20 && (await focused(app)) !== id; steps++) {
      await keyboard.press('Tab')
    }
    expect(await focused(app)).toBe(id)
  }
  await tabTo('SettingsBtn')
  await keyboard.press('Enter')
  await app.byTestId('SettingScreen').waitFor()
  await tabTo('DemoModeSwitch')
  await keyboard.press('Space')
  await app.page.getByRole('switch', { name: 'Demo Mode', checked: true }).waitFor()
  await app.byTestId('DemoModeSwitch').and(app.page.locator('[aria-disabled=false]')).waitFor()
  expect(await focused(app)).toBe('DemoModeSwitch')
  await keyboard.press('Escape')
  await app.byTestId('SettingScreen').waitFor({ state: 'detached' })
  expect(await focused(app)).toBe('SettingsBtn')
})
