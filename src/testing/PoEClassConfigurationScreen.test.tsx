// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { CopperDeviceType } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { setSimulatedTesters } from '../drivers/deviceManager'
import { StackView } from '../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import PoEClassConfigurationScreen from './PoEClassConfigurationScreen'

setUpPhone()

/**
 * One mock behind both setters, so a single list of calls also shows the order between mode and
 * class.
 */
const write = vi.fn<(what: string, value: number) => Promise<void>>()

beforeEach(async () => {
  // The reset drops the calls of the test before; writes succeed unless a test says otherwise.
  write.mockReset().mockResolvedValue()
  const copper = {
    setPowerDeviceMode: (mode: number) => write('mode', mode),
    setPoEClass: (poeClass: number) => write('class', poeClass),
  }
  // Just the two setters that the screen calls; the cast excuses the rest of the driver.
  setSimulatedTesters({ copper } as never)
  setCurrentSettingsInfo({ demoMode: true })
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    IsConnected: true,
    CopperTesterON: true,
    CopperDeviceType: CopperDeviceType.COPPER_POE,
  })
  const routes = {
    PoEClassConfigurationScreen: { load: async () => ({ default: PoEClassConfigurationScreen }) },
  }
  show(<StackView routes={routes} initialRouteName="PoEClassConfigurationScreen" />)
  // The route is loaded asynchronously, so the screen is not there right after rendering.
  await wait(10)
})

async function choose(text: string): Promise<void> {
  fireEvent.click(screen.getByText(text))
  // Gives the write time to settle, since the screen updates its choice after the tester has
  // answered.
  await wait(10)
}

async function chooseClass(text: string): Promise<void> {
  // The list has to be opened before one of its entries can be clicked.
  press('PoEClass')
  await choose(text)
}

test('the tester gets what is chosen, and only that', async () => {
  await choose('Manual')
  expect(textOf('PoEClass')).toBe('Class 1')
  await chooseClass('Class 4')
  expect(textOf('PoEClass')).toBe('Class 4')
  await choose('Auto')
  // Choosing Auto again is written again: the screen does not skip a choice that equals the one
  // shown.
  await choose('Auto')
  expect(screen.queryByTestId('PoEClass')).toBeNull()
  // Manual sends the mode alone. Class 1 is shown at that point, but no class is written until one
  // is chosen.
  expect(write.mock.calls).toEqual([
    ['mode', 1],
    ['class', 4],
    ['mode', 0],
    ['mode', 0],
  ])
})

test('what the tester did not get is told and not shown as chosen', async () => {
  await choose('Manual')
  // The mode is already written, so the one rejection hits the class.
  write.mockRejectedValueOnce(new Error('lost'))
  await chooseClass('Class 4')
  expect(textOf('PopupModal')).toContain('Something went wrong')
  // The new class is stored after the write, so a failed write leaves the old one on show.
  expect(textOf('PoEClass')).toBe('Class 1')
})

test('without a tester it leads to where one is connected', () => {
  // The type stays COPPER_POE, so the connection alone decides here; act has the screen redrawn
  // before the queries.
  act(() => setCurrentDeviceInfo({ ...CurrentDeviceInfo, IsConnected: false }))
  expect(screen.getByTestId('ConnectTester')).toBeTruthy()
  expect(screen.queryByText('Manual')).toBeNull()
})
