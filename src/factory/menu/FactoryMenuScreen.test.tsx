// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { FiberDeviceType, Password } from '../../core/constants'
import {
  CurrentDeviceInfo,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
} from '../../core/current'
import { forgetTester } from '../../tester/forgetTester'
import { connectCalibrated } from '../../testing/setReference/setReferenceFixture'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { type RouteTable, StackView } from '../../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import FactoryMenuScreen from './FactoryMenuScreen'

setUpPhone()
const { MM, MPO } = FiberDeviceType

/**
 * The order matters: the first seven are rows of the menu, the last three are tiles that show only
 * once the MPO row is unfolded. The cases below cut with slice(0, 7), and their expected lists
 * must keep this order because they are compared with a filtered copy of it.
 */
const tools = [
  'AutomatedAutoTestScreen',
  'CalibrationScreen',
  'CommonDataScreen',
  'PreProdBleScanScreen',
  'PreProdCSVExportScreen',
  'UpdateFirmwareScreen',
  'FiberTechnicalParameters',
  'MPOGoldenDeviceCalibrationScreen',
  'MPODUTCalibrationScreen',
  'MPOCalibrationData',
]

/**
 * Registers a blank screen for each given name, so that the menu finds a route for it and shows
 * the tool. A name left out stands for a screen that is still to come. The wait lets the loaded
 * menu appear before anything is looked up.
 */
async function open(names = tools): Promise<void> {
  const empty = { load: async () => ({ default: () => null }) }
  const routes = {
    FactoryMenuScreen: { load: async () => ({ default: FactoryMenuScreen }) },
    ...Object.fromEntries(names.map(name => [name, empty])),
  } as RouteTable
  show(<StackView routes={routes} initialRouteName="FactoryMenuScreen" />)
  await wait(0)
}

/**
 * getByTestId throws when there is no such element, so a tool that is missing fails the test
 * instead of counting as switched off.
 */
const isOn = (name: string) => !screen.getByTestId<HTMLButtonElement>(`tool-${name}`).disabled

interface Situation {
  tester?: FiberDeviceType
  demoMode?: boolean
  isTesting?: boolean
}

test.each<[string, Situation, string[]]>([
  ['no tester', {}, ['PreProdBleScanScreen', 'PreProdCSVExportScreen']],
  ['a fiber tester', { tester: MM }, tools.slice(0, 7)],
  [
    'a simulated tester',
    { tester: MM, demoMode: true },
    ['AutomatedAutoTestScreen', 'CalibrationScreen', 'CommonDataScreen'],
  ],
  [
    'a continuous test',
    { tester: MM, isTesting: true },
    tools.slice(0, 7).filter(name => !['CalibrationScreen', 'CommonDataScreen'].includes(name)),
  ],
  ['an MPO tester', { tester: MPO }, tools],
])('with %s those tools open that can work', async (_, situation, expected) => {
  const { tester, demoMode = false, isTesting = false } = situation
  setCurrentSettingsInfo({ demoMode })
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: isTesting })
  if (tester === undefined) forgetTester()
  else connectCalibrated(tester)
  await open()
  // The tiles exist only while this row is open; without the press, isOn would throw at the first
  // MPO name.
  press('MPOCalibration')
  expect(tools.filter(isOn)).toEqual(expected)
})

test('the rows follow a tester that goes', async () => {
  setCurrentSettingsInfo({})
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  connectCalibrated(MM)
  await open()
  expect(isOn('CalibrationScreen')).toBe(true)
  forgetTester()
  // The menu is already on the screen when the tester goes, so it needs a turn to draw itself
  // again.
  await wait(0)
  expect(isOn('CalibrationScreen')).toBe(false)
  expect(screen.queryByTestId('NoTester')).not.toBeNull()
})

// Zero characters after the serial number must not reach the label, and a blank serial number must
// give way to the general wording.
test.each([
  ['M104\0\0', 'Calibration data for M104'],
  [' ', 'Calibration data for connected MPO device'],
])('the stored calibration names the tester %j', async (SerialNumber, label) => {
  connectCalibrated(MPO)
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber })
  await open()
  press('MPOCalibration')
  expect(textOf('tool-MPOCalibrationData')).toBe(label)
})

test('a tool behind a code of its own opens with that only', async () => {
  setCurrentSettingsInfo({})
  forgetTester()
  await open()
  // Without a value the field stays as it is and only OK is pressed.
  const answer = (value?: string) => {
    if (value !== undefined) {
      fireEvent.change(screen.getByTestId('generalModalTextInput1'), { target: { value } })
    }
    press('generalOkBtn')
  }
  press('tool-PreProdBleScanScreen')
  // Three wrong answers: nothing typed, the code of another tool, and the right code with a space
  // behind it. The last shows that the input is compared as typed, without trimming.
  for (const wrong of [undefined, Password.CSV_PreProd, `${Password.Device_Configure} `]) {
    answer(wrong)
    expect(textOf('popupErrMsg')).toBe('Please enter the correct password')
  }
  answer(Password.Device_Configure)
  await wait(0)
  expect(getActiveRouteName()).toBe('PreProdBleScanScreen')
})

test('an update is forced, and tools whose screens are still to come are not offered', async () => {
  setCurrentSettingsInfo({})
  connectCalibrated(MM)
  // With a single route registered, one row remains, and the MPO row goes too because none of its
  // tools has a screen.
  await open(['UpdateFirmwareScreen'])
  expect(tools.filter(name => screen.queryByTestId(`tool-${name}`))).toEqual([
    'UpdateFirmwareScreen',
  ])
  expect(screen.queryByTestId('MPOCalibration')).toBeNull()
  press('tool-UpdateFirmwareScreen')
  await wait(0)
  expect(navigationRef.getCurrentRoute()?.params).toEqual({ forceFWUpdate: true })
})
