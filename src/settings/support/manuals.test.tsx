// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ToastService } from '../../core/toastService'
import { phone, press, setUpPhone, showScreen, until } from '../../ui/testFrame'
import HelpMenuScreen from './HelpMenuScreen'

setUpPhone()
/**
 * Replaced by an empty function, so the toasts are recorded but not shown.
 */
const toast = vi.spyOn(ToastService, 'show').mockImplementation(() => {})

/**
 * Test ids and file names in the order of the rows on the screen.
 */
const names = [
  ['userGuideBtn', 'Marvex_User_Manual_V2.1.pdf'],
  ['NoxelQuickStartGuide', 'Noxel Quick Start Guide.pdf'],
  ['TavikQuickStartGuide', 'Tavik Quick Start Guide.pdf'],
] as const

test('each manual is shipped and opens under its own name, as often as it is asked for', async () => {
  await showScreen(HelpMenuScreen)
  expect(
    screen
      .getAllByRole('button')
      .slice(0, 3)
      .map(row => row.dataset.testid),
  ).toEqual(names.map(([id]) => id))
  // Each manual is opened twice, so the second round meets a file that has already been written
  // and must still get the plain name.
  const opened = [...names, ...names]
  for (const [index, [id]] of opened.entries()) {
    press(id)
    // Waits for each opening before the next press, which keeps the order comparable.
    await until(() => expect(phone.share.opened).toHaveLength(index + 1))
  }
  expect(phone.share.opened).toEqual(opened.map(([, name]) => name))
  for (const [, name] of names) {
    const start = await phone.files.readBytes(name, 0, 5)
    // A PDF begins with these five characters, so an empty or wrong asset would fail here.
    expect(new TextDecoder().decode(start)).toBe('%PDF-')
  }
  expect(toast).not.toHaveBeenCalled()
})

test('a manual that is missing or finds no viewer is told', async () => {
  await showScreen(HelpMenuScreen)
  // First case: the file is written, but no viewer takes it.
  phone.share.outcome = 'failed'
  press('userGuideBtn')
  await until(() => expect(toast).toHaveBeenCalledTimes(1))
  // Second case: the asset can't be read.
  phone.assets.readBytes = () => Promise.reject(new Error('ENOENT'))
  press('userGuideBtn')
  await until(() => expect(toast).toHaveBeenCalledTimes(2))
  expect(toast.mock.calls).toEqual([
    ['Error loading PDF: Error in sharing file', 'error', 2000],
    ['Error loading PDF: ENOENT', 'error', 2000],
  ])
  // Still one: the second attempt failed before it reached the viewer.
  expect(phone.share.opened).toHaveLength(1)
  expect(screen.getByTestId('HelpMenuScreen')).toBeTruthy()
})
