// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import type { FiberPair } from '../../core/records'
import { initialWiremapDisplaySettings } from '../../core/state/mpoWiremapDisplay'
import { press, setUpPhone, show, wait } from '../../ui/testFrame'
import type { MPOWireRow } from '../mpoRows'
import { MPOWiremapView } from './MPOWiremapView'
import { useWireMapLayout } from './useWireMapLayout'
import { getFiberColor } from './wiremapStyle'
import { getWireDetailConfigFromDisplaySettings } from './wireValues'

setUpPhone()

const losses = (W1: string, W2: string) => [
  { wavelength: 'W1' as const, value: W1 },
  { wavelength: 'W2' as const, value: W2 },
]
/**
 * Fiber 1 arrives and has all values, fiber 2 arrives nowhere, and fiber 3 arrives but has nothing
 * measured, so its name stands alone among the values.
 */
const rows: MPOWireRow[] = [
  {
    main_fiber: 1,
    remote_fiber: 3,
    mainLoss: losses('0.11', '0.12'),
    remoteLoss: losses('0.21', '0.22'),
    delay: '50.00ns',
    length: '12.34 (m)',
  },
  { main_fiber: 2, remote_fiber: 0 },
  { main_fiber: 3, remote_fiber: 1 },
]

/**
 * The label of the svg lists all fibers in order, in the map and in the values alike, so one
 * helper reads both.
 */
const drawn = () => screen.getByRole('img', { name: /^M1/ }).getAttribute('aria-label')
/**
 * A text label has to match as a whole, so "R3" does not find the dot "M1-R3".
 */
const colorOf = (label: string) =>
  screen.getByLabelText(label).querySelector('rect')?.getAttribute('fill')

test('each fiber leads from its main to its remote position; a dark one ends at once', () => {
  const dark = { 2: '#f83838' }
  const redraw = show(
    <MPOWiremapView fiberCount={3} wireDetails={rows} wireColorOverrides={dark} />,
  )
  expect(drawn()).toBe('M1-R3, M2-R0, M3-R1')
  // A fiber keeps its colour on its way.
  expect(colorOf('R3')).toBe(colorOf('M1-R3'))
  // Without a pair both dots of fiber 2 stay grey. The colour given for it goes to its cross and
  // not to its dot.
  expect([colorOf('M2-R0'), colorOf('R2')]).toEqual(['#9c9a9a', '#9c9a9a'])
  // The cross is drawn twice with the same path, white below and coloured above, so one path has
  // this stroke.
  expect(document.querySelectorAll('path[stroke="#f83838"]')).toHaveLength(1)

  // The rows still count as rows but lose their remote fibers, so no pair is left to draw.
  redraw(<MPOWiremapView fiberCount={3} wireDetails={rows} wiremapValid={false} />)
  expect(drawn()).toBe('M1-R0, M2-R0, M3-R0')
})

test('values stand at the ends of their fiber, as far as the user wants to see them', () => {
  const view = <MPOWiremapView showWireDetails wireDetails={rows} fiberCount={3} />
  const redraw = show(view)
  // Commas part the values of one fiber and semicolons the fibers. Losses at the main end come
  // first, then delay and length, then losses at the remote end.
  expect(drawn()).toBe('M1-R3, 0.11, 0.12, 50.00ns, 12.34 m, 0.21, 0.22; M2-R0; M3-R1')
  expect([colorOf('M2-R0'), colorOf('M3-R1')]).toEqual(['#FF0000', '#5b5b5b'])

  // Of the four losses of fiber 1, one wavelength and one direction leave just 0.22. The length
  // depends on neither.
  const config = getWireDetailConfigFromDisplaySettings({
    ...initialWiremapDisplaySettings,
    showDelay: false,
    wavelengths: 'W2',
    direction: 'REMOTE_TO_MAIN',
  })
  redraw(
    <MPOWiremapView showWireDetails wireDetails={rows} wireDetailConfig={config} fiberCount={3} />,
  )
  expect(drawn()).toBe('M1-R3, 12.34 m, 0.22; M2-R0; M3-R1')
})

/**
 * The view keeps neither its size nor its mode, so something has to hold them. With canShowValues
 * false a press reaches the host and changes nothing.
 */
function Host({ canShowValues }: { canShowValues: boolean }) {
  const [hasValues, setValues] = useState(false)
  const [size, setSize] = useState<'S' | 'M' | 'L'>('M')
  return (
    <MPOWiremapView
      fiberCount={3}
      wireDetails={rows}
      size={size}
      onSizeChange={setSize}
      showWireDetails={hasValues}
      onPressShowMoreDetails={() => canShowValues && setValues(!hasValues)}
    />
  )
}

test('its header changes size and mode and lets it fill the screen, from where Back leads out', async () => {
  show(<Host canShowValues />)
  press('segment-S')
  const height = () => Number(screen.getByTestId('WiremapMap').getAttribute('height'))
  // Three fibers at 16 px each and 24 px that do not depend on their number: 72.
  expect(height()).toBe(3 * 16 + 24)
  press('ExpandCollapseButton')
  // Full screen replaces the section that has this test ID; it is not laid over it.
  expect(screen.queryByTestId('MPOWiremapView')).toBeNull()
  press('btnWiremapMode')
  // The mode changes in a transition, which need not be finished when the press returns.
  await wait(0)
  expect(screen.getByRole('dialog').textContent).toContain('W1 1550 nm')
  screen.getByTestId('WiremapValues')
  press('ExpandCollapseButton')
  screen.getByTestId('MPOWiremapView')
})

test('a host that has no values yet leaves the map as it is', async () => {
  show(<Host canShowValues={false} />)
  press('btnWiremapMode')
  await wait(0)
  screen.getByTestId('WiremapMap')
  // The transition has to end even though the host changed no state, or the button would go on
  // ignoring presses.
  expect(screen.getByTestId('btnWiremapMode').getAttribute('aria-disabled')).toBe('false')
})

test('a cable is wired by tapping its ends, or with the keyboard', () => {
  const tell = vi.fn()
  const own: FiberPair[] = [{ main: 1, remote: 1 }]
  const view = (pairs: FiberPair[]) => (
    <MPOWiremapView
      fiberCount={4}
      polarityType="CUSTOM"
      editable
      customMapping={pairs}
      onCustomMappingChange={tell}
    />
  )
  const redraw = show(view(own))
  // A tap on a main position just selects it. The pairs stay the same array, so the host hears
  // nothing.
  press('mainPosition3')
  expect(tell).not.toHaveBeenCalled()
  const remote = screen.getByTestId('remotePosition')
  fireEvent.keyDown(remote, { key: 'ArrowDown' })
  fireEvent.keyDown(remote, { key: 'Enter' })
  expect(tell).toHaveBeenLastCalledWith([...own, { main: 3, remote: 2 }])
  // The host has not passed the new pairs back yet: the drawing shows the edit that the view keeps
  // itself.
  expect(drawn()).toBe('M1-R1, M2-R0, M3-R2, M4-R0')

  // Another array from the host takes the place of that edit.
  redraw(view([{ main: 4, remote: 4 }]))
  expect(drawn()).toBe('M1-R0, M2-R0, M3-R0, M4-R4')
})

/**
 * The layout is a hook and needs a component to run in. With no fibers the height is down to its
 * fixed part.
 */
function Places({ width }: { width: number }) {
  const { leftX, dotRadius, totalHeight } = useWireMapLayout(width, 0)
  return <p>{[leftX, dotRadius, totalHeight].join()}</p>
}

test.each([
  [350, '32,10,24'],
  [300, '27,9,24'],
  [200, '24,6,24'],
])('a map %i px wide has its dots at their place', (width, places) => {
  show(<Places width={width} />)
  screen.getByText(places)
})

// Fiber 33 is one past the 32 colours and gets the first, and 64 gets the last again.
test('of more than 32 fibers the others begin again with the first colour', () => {
  expect([1, 32, 33, 64].map(getFiberColor)).toEqual(['#CFB000', '#809BBB', '#CFB000', '#809BBB'])
})
