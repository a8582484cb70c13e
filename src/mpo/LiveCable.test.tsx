// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import type { MPOWiremap } from '../core/records'
import {
  initialWiremapDisplaySettings,
  setWiremapDisplaySettings,
} from '../core/state/mpoWiremapDisplay'
import { store } from '../core/store'
import { press, setUpPhone, showScreen, textOf, wait } from '../ui/testFrame'
import { LiveCable } from './LiveCable'

setUpPhone()

/**
 * The dispatch runs inside act, so that the components have rendered the new state before the next
 * expectation reads the screen.
 */
const report = (wiremapStatus: MPOWiremap) =>
  act(() => {
    store.dispatch({ type: 'UPDATE_MPO_WIREMAP_STATUS', payload: { wiremapStatus } })
  })

/**
 * Only the long wavelength at the near end has a loss, so that number is also the worst loss of
 * the fiber.
 */
const fiber = (main: number, remote: number, loss: number) => ({
  rawData: { main: { fiber_count: main }, remote: { fiber_count: remote } },
  NearMeasurement: { Loss_LongWaveLength: loss, LengthMeasurement: 10 },
  Delay: 50,
})

// Fiber 2 arrives nowhere. With an empty wiremapConfiguration no position counts as left open, so
// this fiber is a lost one until a test sets another job.
beforeEach(() => {
  setCurrentSettingsInfo({ unitValue: 'METER' })
  setCurrentProfile({ ...CurrentProfile, adapterType: 3, wiremapConfiguration: [] })
  report([fiber(1, 3, 0.2), fiber(2, 0, 0), fiber(3, 1, 0.9)])
})

/**
 * One mock serves the whole file. Tests that open with a set reference never call it, which is why
 * a later test can count its calls exactly.
 */
const onReferenceMissing = vi.fn()
const open = (isReferenceDone: boolean) =>
  showScreen(() => (
    <LiveCable isReferenceDone={isReferenceDone} onReferenceMissing={onReferenceMissing} />
  ))
/**
 * The label of the drawing lists the fibers in drawn order, so one string shows wiring, order and
 * values.
 */
const drawn = () => screen.getByRole('img', { name: /^M\d/ }).getAttribute('aria-label')
const order = () => drawn()?.match(/M\d+/g)?.join(' ')

async function sortBy(name: string): Promise<void> {
  press('FiberOrder')
  act(() => screen.getByRole('option', { name }).click())
  await wait(0)
}

// A dark fiber sorts as 0, so ascending by loss gives 2 (dark), 1 (0.20), 3 (0.90), and turning it
// gives 3, 1, 2. Once the loss is hidden, the key falls back to the main fiber while the direction
// stays descending: 3, 2, 1.
test('the values of a sorted cable show its worst fiber first', async () => {
  await open(true)
  expect(drawn()).toBe('M1-R3, M2-R0, M3-R1')
  expect(textOf('LiveSummary')).toContain('0.90 dBWorst FiberM3-R1')
  await sortBy('Loss')
  expect(order()).toBe('M2 M1 M3')
  press('SortingToggleBtn')
  expect(order()).toBe('M3 M1 M2')

  // Sorted by what is shown.
  act(() => {
    store.dispatch(setWiremapDisplaySettings({ ...initialWiremapDisplaySettings, showLoss: false }))
  })
  expect(textOf('FiberOrder')).toBe('Fiber No. - Main')
  expect(drawn()).toBe('M3-R1, 50.00ns, 10.00 m; M2-R0; M1-R3, 50.00ns, 10.00 m')
})

test('a cable that is no longer reported goes dark', async () => {
  await open(true)
  press('btnWiremapMode')
  await wait(0)
  expect(drawn()).toContain('0.90')
  // An empty report keeps the known main fibers but sets each remote to 0, so no old reading stays
  // on screen.
  report([])
  expect(drawn()).toBe('M1-R0; M2-R0; M3-R0')
})

test('without a set reference there is a map alone', async () => {
  await open(false)
  press('btnWiremapMode')
  press('btnWiremapFilter')
  press('SortingToggleBtn')
  // Opening the list of choices reports nothing; choosing one does. With the three buttons before
  // it that makes the four calls.
  await sortBy('Loss')
  expect(onReferenceMissing).toHaveBeenCalledTimes(4)
  expect(drawn()).toBe('M1-R3, M2-R0, M3-R1')
  expect(textOf('LiveSummary')).toContain('Worst Fiber-')
})

test('positions that the job leaves open are no lost fibers', async () => {
  const lost = () => document.querySelectorAll('path[stroke="#f83838"]').length
  await open(true)
  expect(lost()).toBe(1)
  // The job wires 1 to 3 and 3 to 1. Dark fiber 2 is no part of it, so its row is dropped: the map
  // still draws its position, without the warning colour, and the list of values has only 1 and 3.
  const wiremapConfiguration = [1, 3].map(main => ({ main, remote: 4 - main }))
  act(() => setCurrentProfile({ ...CurrentProfile, wiremapConfiguration }))
  expect([drawn(), lost()]).toEqual(['M1-R3, M2-R0, M3-R1', 0])
  press('btnWiremapMode')
  await wait(0)
  expect(order()).toBe('M1 M3')
})
