// @vitest-environment happy-dom
import { fireEvent, screen, within } from '@testing-library/react'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { makeResults } from '../../../e2e/storedResults'
import { Status, UnitOptions } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import type { MPOTestResult } from '../../core/records'
import { press, setUpPhone, show } from '../../ui/testFrame'
import { ResultVerdict } from '../ResultVerdict'
import { MPOLengthDetails } from './MPOLengthDetails'
import { MPOLossDetails } from './MPOLossDetails'
import { PortMap } from './PortMap'

setUpPhone()
beforeEach(() => setCurrentSettingsInfo({ unitValue: UnitOptions.METER }))

let good: MPOTestResult
beforeAll(async () => {
  good = (await makeResults({ kinds: ['mpo'], count: 1 }))[0] as MPOTestResult
})

/** Fiber 3 is weak from the far end at 1550 nm, 6 is dark, 8 and 9 are crossed, and 12 is not used. */
function makeTrunk(): MPOTestResult {
  const trunk = structuredClone(good)
  trunk.PortMapTestStatus = Status.FAIL
  trunk.fiberResults.length = 12
  trunk.ProjectProfileDetail.wiremapConfiguration!.length = 11
  const [, , weak, , , dark, , one, other, , , open] = trunk.fiberResults
  weak!.lossLimitMarginData.remote.longData = {
    TestResult: Status.FAIL,
    LossData: 2.5,
    Limit: 1.7,
    Margin: -0.8,
  }
  one!.remoteMeasurement.fiberCount = 9
  other!.remoteMeasurement.fiberCount = 8
  const info = { TestResult: Status.INFO, LossData: 72.92, Limit: 1.7, Margin: -71.22 }
  for (const fiber of [dark!, open!]) {
    fiber.remoteMeasurement.fiberCount = 0
    const end = { shortData: info, longData: info }
    fiber.lossLimitMarginData = { main: end, remote: end }
  }
  return trunk
}

const rows = () => within(screen.getByTestId('FiberBars')).getAllByRole('option')
const labels = () => rows().map(row => row.getAttribute('aria-label'))
const names = () => rows().map(row => row.textContent)
const failed = () => names().filter((_, index) => /Fail$/.test(labels()[index]!))
const cells = () => [...document.querySelectorAll('td')].map(cell => cell.textContent)

test('the bad fibers of a trunk stand out, and a tap shows why', () => {
  show(<MPOLossDetails result={makeTrunk()} />)
  expect(failed()).toEqual(['66', '88', '99'])
  press('longWLRadioBtn')
  expect(failed()).toEqual(['33', '66', '88', '99'])

  const [farFirst] = screen.getAllByTestId('SortFibers')
  fireEvent.click(farFirst!)
  fireEvent.click(farFirst!)
  expect([names()[0], ...names().slice(-2)]).toEqual(['33', '66', '1212'])
  fireEvent.click(rows()[0]!)
  expect(screen.getByTestId('MPOFiberNumberSelector').textContent).toBe('M3 - R3')
  expect(cells().slice(0, 3)).toEqual(['Fail', 'Pass', '2.50'])

  press('MPOFiberNumberSelector')
  const options = screen.getAllByTestId('FiberOption')
  expect(options[7]!.textContent).toBe('M8 - R9Fiber 8')
  fireEvent.click(options[5]!)
  expect(cells().slice(0, 4)).toEqual(['Fail', 'Fail', '-', '-'])
})

test('the verdict names the fibers for which a trunk fails', () => {
  const redraw = show(<ResultVerdict result={makeTrunk()} />)
  expect(screen.getByTestId('VerdictCause').textContent).toBe('Fiber 3, 6, 8, 9')
  const dark = makeTrunk()
  for (const fiber of dark.fiberResults) fiber.remoteMeasurement.fiberCount = 0
  redraw(<ResultVerdict result={dark} />)
  expect(screen.getByTestId('VerdictCause').textContent).toBe('Fiber 1–11')
  redraw(<ResultVerdict result={good} />)
  expect(screen.queryByTestId('VerdictCause')).toBeNull()
})

test('another cable with fewer fibers begins with its first one', () => {
  const redraw = show(<MPOLossDetails result={good} />)
  fireEvent.click(rows()[7]!)
  const shorten = (count: number) => ({ ...good, fiberResults: good.fiberResults.slice(0, count) })
  const chosen = () => screen.getByTestId('MPOFiberNumberSelector').textContent
  redraw(<MPOLossDetails result={shorten(8)} />)
  expect(chosen()).toBe('M8 - R8')
  redraw(<MPOLossDetails result={shorten(4)} />)
  expect(chosen()).toBe('M1 - R1')
  redraw(<MPOLossDetails result={shorten(0)} />)
  expect(chosen()).toBe('Fiber -')
  screen.getByText('No MPO loss data')
})

test('lengths are in the unit of the user, delays in ns, and a failed fiber is red in all of them', () => {
  const trunk = makeTrunk()
  trunk.fiberResults[0]!.mainMeasurement.LengthMeasurement = 100
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  show(<MPOLengthDetails result={trunk} />)
  expect(cells()).toEqual(['328.08', '199.2', '0'])
  expect(labels()[0]).toBe('M1 - R1, 328.08 ft')
  press('segment-delaySkew')
  expect(labels()[1]).toBe('M2 - R2, 0.10 ns')
  expect(failed()).toEqual(['33', '66', '89', '98'])
})

test('the map of a result shows where each fiber arrived, and the bad ones in red', () => {
  show(<PortMap result={makeTrunk()} />)
  expect(screen.getByTestId('WiremapMap').getAttribute('aria-label')).toContain(
    'M6-R0, M7-R7, M8-R9, M9-R8',
  )
  expect(document.querySelectorAll('line[stroke="#f83838"]')).toHaveLength(3)
  expect(document.querySelectorAll('path[stroke="#f83838"]')).toHaveLength(1)
})
