// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { phone, press, setUpPhone, showScreen, until } from '../../ui/testFrame'
import AboutUsScreen from './AboutUsScreen'
import HelpMenuScreen from './HelpMenuScreen'

// Keeps the real module and changes only isQeb. Vitest moves this call above the imports, which
// matters because manuals.ts builds its list once, when it is loaded.
vi.mock('../../core/edition', async original => ({ ...(await original<object>()), isQeb: true }))
setUpPhone()

test('the partner edition names the partner only, with its contacts on the screen', async () => {
  await showScreen(AboutUsScreen)
  expect(document.body.textContent).toContain('Brolvik GmbH')
  expect(document.body.textContent).not.toContain('Qorvell')
  press('WebsiteLink')
  press('ContactPhone')
  // The number is expected without blanks or other signs, as toDial leaves it.
  expect(phone.links.opened).toEqual(['https://www.brolvik.example', 'tel:+493023125143'])
  const absent = ['PrivacyLink', 'contact-support-btn', 'ContactFax', 'ContactWebsite']
  // The filter keeps the ids that were found, so a failure names them.
  expect(absent.filter(id => screen.queryByTestId(id))).toEqual([])
})

test('the partner edition has one manual, its own', async () => {
  await showScreen(HelpMenuScreen)
  // The quick start guides are left out of the partner's list.
  expect(screen.queryByTestId('NoxelQuickStartGuide')).toBeNull()
  press('userGuideBtn')
  await until(() => expect(phone.share.opened).toEqual(['TarnelloQuickStartUserGuide.pdf']))
})
