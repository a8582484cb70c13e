// @vitest-environment happy-dom
import { cleanup, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import {
  DeviceConfigurationType,
  ProfileType,
  Status,
  TestOptionType,
  UnitOptions,
} from '../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, TestResultModel } from '../core/records'
import { press, setUpPhone, show, textOf } from '../ui/testFrame'
import { FiberLossDetails } from './FiberLossDetails'
import { FiberNetwork } from './FiberNetwork'
import { FiberSummary } from './FiberSummary'

setUpPhone()

/**
 * The limit is fixed at 1.50, and the margins passed in fit it: 1.50 less 0.456 is 1.044, and 1.50
 * less 1.55 is -0.05.
 */
const lossOf = (LossData: number | string, TestResult: Status, Margin: number | string) => ({
  LossData,
  TestResult,
  Limit: '1.50',
  Margin,
})

/** A loop of one multimode fiber. */
const result: TestResultModel = Object.assign(new TestResultModel(), {
  ProjectProfileDetail: {
    ...CurrentProfile,
    ProfileType: ProfileType.MMF,
    Configuration: DeviceConfigurationType.LL,
    TestOption: TestOptionType.SINGLEFIBER,
  },
  Length: 10,
  Delay: 0,
  F1Short_MR_TestDetail: lossOf(0.456, Status.PASS, 1.044),
  F1Long_MR_TestDetail: lossOf('1.55', Status.FAIL_BORDER, '-0.05'),
})

// Renders the summary in feet, so 10 m has to read 32.81 with the unit in its label. The delay of
// 0 must show as "0.00" and not as missing.
test('the summary tells margins, length and delay, marks what failed and shows the set-up', () => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  // Connected meanwhile.
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { FiberDeviceType: 3 }))
  const redraw = show(<FiberSummary result={result} />)
  const rows = ['mrgSWL', 'mrgLWL', 'len', 'delay'].map(name =>
    [`${name}SummaryTxtLabel`, `${name}SummaryTxt`].map(textOf),
  )
  expect(rows).toEqual([
    ['Margin 850 nm', '1.04'],
    ['Margin 1300 nm', '-0.05'],
    ['Length (ft)', '32.81'],
    ['Delay (ns)', '0.00'],
  ])
  // Only the long wavelength has a negative margin, so it alone gets the icon.
  expect(screen.queryByTestId('mrgSWLSummaryTxtFailIcon')).toBeNull()
  expect(screen.queryByTestId('mrgLWLSummaryTxtFailIcon')).not.toBeNull()
  expect(document.querySelector('svg')).not.toBeNull()

  const { ProjectProfileDetail: job } = result
  const simplex = { ...job, Limit: { ...job.Limit, Name: 'Simplex' } }
  // The same result with a simplex limit is drawn without the picture of the set-up.
  redraw(<FiberSummary result={{ ...result, ProjectProfileDetail: simplex }} />)
  expect(document.querySelector('svg')).toBeNull()
})

// For each stored configuration the summary is drawn once under every possible current profile.
// All drawings must be identical, which a set of size 1 proves; a configuration without a picture
// passes too, as undefined each time.
test.each(Object.values(DeviceConfigurationType))(
  'the set-up of a result is that of its own job: %s',
  Configuration => {
    const { ProjectProfileDetail: job } = result
    const stored = { ...result, ProjectProfileDetail: { ...job, Configuration } }
    const pictures = Object.values(DeviceConfigurationType).map(current => {
      setCurrentProfile({ ...job, Configuration: current })
      show(<FiberSummary result={stored} />)
      const picture = document.querySelector('svg')?.outerHTML
      // Without this the earlier summary would stay in the document, and querySelector would find
      // its picture first again, so that the comparison could not fail.
      cleanup()
      return picture
    })
    expect(new Set(pictures).size).toBe(1)
  },
)

test('the loss table follows the chosen wavelength', () => {
  show(<FiberLossDetails result={result} />)
  // Reads the value column from top to bottom: verdict, loss, limit and margin.
  const column = () => [1, 2, 3, 4].map(row => textOf(`table-value-cell-${row}-1`))
  expect(textOf('longWLRadioBtn')).toBe('1300 nm')
  // The short wavelength is shown before anything is pressed. The column is read afresh after the
  // press, which is why it is a function.
  expect(column()).toEqual(['Pass', '0.46', '1.50', '1.04'])
  press('longWLRadioBtn')
  // FAIL_BORDER shows as "Fail*", and the limit stays at 1.50 for both wavelengths.
  expect(column()).toEqual(['Fail*', '1.55', '1.50', '-0.05'])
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
  // Pressing a radio button only reports the chosen verdict through the callback; which choice is
  // selected comes in as a property.
  expect(choose).toHaveBeenCalledWith('Fail')
  redraw(<FiberNetwork {...view} onlyPass />)
  // With onlyPass the failed application disappears although the rows passed in are the same, and
  // a single radio button remains.
  expect(names()).toEqual(['10GBASE-SR'])
  expect(screen.getAllByRole('radio')).toHaveLength(1)
})
