// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { describe, expect, test, vi } from 'vitest'
import { DeviceConfigurationType, RadioValue, Status, UnitOptions } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import { press, setUpPhone, show, textOf } from '../ui/testFrame'
import { FiberLossDetails } from './FiberLossDetails'
import { FiberNetwork } from './FiberNetwork'
import { FiberSummary, type FiberSummaryProps } from './FiberSummary'

setUpPhone()

describe('the summary', () => {
  const link: FiberSummaryProps = {
    marginW1: 'Margin 850 nm',
    marginW2: 'Margin 1300 nm',
    marginShortWLVal: -0.004,
    marginLongWLVal: '-',
    lengthValue: 10,
    configuration: DeviceConfigurationType.LL,
    cableType: 'MMF',
  }

  test('tells margins, length and, where measured, delay', () => {
    setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
    const redraw = show(<FiberSummary {...link} />)
    expect(textOf('mrgSWLSummaryTxt')).toBe('0.00')
    expect(textOf('mrgLWLSummaryTxt')).toBe('-')
    expect([textOf('lenSummaryTxtLabel'), textOf('lenSummaryTxt')]).toEqual([
      'Length (ft)',
      '32.81',
    ])
    expect(screen.queryByTestId('delaySummaryTxt')).toBeNull()
    redraw(<FiberSummary {...link} delayValue={0} />)
    expect(textOf('delaySummaryTxt')).toBe('0.00')
  })

  test("shows the set-up, but not for a simplex limit, and the caller's rows", () => {
    const row = { label: 'Loss', value: 1, testID: 'loss', status: Status.FAIL }
    const redraw = show(<FiberSummary {...link} summaryRows={[row]} />)
    expect(screen.queryByTestId('lossFailIcon')).not.toBeNull()
    expect(screen.queryByTestId('lenSummaryTxt')).toBeNull()
    expect(document.querySelector('svg')).not.toBeNull()
    redraw(<FiberSummary {...link} limitName="Simplex" />)
    expect(document.querySelector('svg')).toBeNull()
  })
})

test('the loss table follows the chosen wavelength', () => {
  const cell = (loss: number | string, result: Status) => ({ result, loss, limit: 1.5, margin: '' })
  const choices = [
    { label: '850 nm', value: RadioValue.VALUEONE, testID: 'short' },
    { label: '1300 nm', value: RadioValue.VALUETWO, testID: 'long' },
  ]
  const entries = [
    { label: 'F1', short: cell(0.456, Status.PASS), long: cell('0,45', Status.FAIL_BORDER) },
  ]
  show(<FiberLossDetails radioDataList={choices} fiberLossData={entries} />)
  const column = () => [1, 2, 3, 4].map(row => textOf(`table-value-cell-${row}-1`))
  expect(column()).toEqual(['Pass', '0.46', '1.5', '-'])
  press('long')
  expect(column()).toEqual(['Fail*', '0.45', '1.5', '-'])
})

test('the network applications: all with a choice, or only those that the link carries', () => {
  const choose = vi.fn()
  const rows = [
    { Limit_Name: '10GBASE-SR', RESULT: 'Pass' },
    { Limit_Name: '40GBASE-SR4', RESULT: 'Fail' },
  ]
  const view = { filterData: rows, checkRadioForNetwork: choose, defaultselected: 'All' }
  const redraw = show(<FiberNetwork {...view} />)
  const names = () => screen.getAllByTestId('network-list-item').map(item => item.textContent)
  expect(names()).toEqual(['10GBASE-SR', '40GBASE-SR4'])
  press('ntwkFailRadio')
  expect(choose).toHaveBeenCalledWith('Fail')
  redraw(<FiberNetwork {...view} onlyPass />)
  expect(names()).toEqual(['10GBASE-SR'])
  expect(screen.getAllByRole('radio')).toHaveLength(1)
})
