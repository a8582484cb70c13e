// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { FiberDeviceType } from '../../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setSetRefDetailInfo } from '../../core/current'
import { SetRefrenceModel } from '../../core/records'
import { ToastService } from '../../core/toastService'
import { connectCalibrated } from '../../testing/setReference/setReferenceFixture'
import { phone, press, setUpPhone, showScreen, textOf, until } from '../../ui/testFrame'
import CommonDataScreen from './CommonDataScreen'
import { formatDateTime, formatValue, toLabel } from './testerData'
import { toDataCsv } from './testerDataCsv'

setUpPhone()
const { MM, MPO } = FiberDeviceType

// A space goes in where a small letter or digit meets a capital, so "LongWL" is parted and
// "NRFVersion", with capitals on both sides, is not.
test.each([
  ['MacAddress', 'Mac Address'],
  ['Responisvity_SM_LongWL', 'Responisvity SM Long WL'],
  ['Dark_Volt_2', 'Dark Volt 2'],
  ['NRFVersion', 'NRFVersion'],
  ['AA:10', 'AA:10'],
])('%s is called %s', (name, label) => expect(toLabel(name)).toBe(label))

test('values are shown as they are', () => {
  // `false` and 0 are values and not gaps, so they get no dashes.
  expect([null, '', false, 0, 2.5e-7].map(formatValue)).toEqual(['--', '--', 'No', '0', '2.5e-7'])
  // Here 0 does mean that there is no time. Text that is no date comes back as it is, and the 589
  // milliseconds are cut off, not rounded.
  expect([0, 'soon', 1_741_944_413_589].map(formatDateTime)).toEqual([
    '--',
    'soon',
    '2025-03-14 09:26:53 UTC',
  ])
})

test('the table has a line for each field, and no text of a tester does anything in it', () => {
  // The name starts like a formula. The comma in `Model` would open a new cell beginning with "="
  // if the text were not quoted. `Dark_Volt` is a number and must keep its minus sign without an
  // apostrophe.
  const device = {
    Name: '=HYPERLINK("x")',
    Model: 'a,=1+1',
    IsConnected: true,
    Dark_Volt: -0.14,
    PrinterInfo: null,
    CALIBRATION_850: { Offset_Error: -2, rows: [[1], 'B'] },
  }
  // Each level is four spaces further in, and lists count from 1: `[[1], 'B']` gives "1:", below
  // it "1,1", then "2,B". The second item has no fields, so just the empty line that parts the
  // items is left of it.
  expect(toDataCsv([device, {}]).split('\n')).toEqual([
    `Name,"'=HYPERLINK(""x"")"`,
    'Model,"a,=1+1"',
    'IsConnected,true',
    'Dark_Volt,-0.14',
    'PrinterInfo,',
    'CALIBRATION_850:',
    '    Offset_Error,-2',
    '    rows:',
    '        1:',
    '            1,1',
    '        2,B',
    '',
  ])
})

test('a fiber tester shows its calibration and its reference', async () => {
  connectCalibrated(MM)
  setSetRefDetailInfo({ ...new SetRefrenceModel(), NearMeasurement: { Temperature: 31 } })
  await showScreen(CommonDataScreen)
  expect(textOf('SerialNumber')).toBe('Serial NumberM10201')
  expect(textOf('CurrentDeviceInfo')).toContain('CALIBRATION 850Offset Error0.5')
  // Delay and Time Stamp are shown although they are 0, since zero counts as filled; Far
  // Measurement has nothing to show and is left out.
  expect(textOf('SetReferenceDetails')).toBe('Delay0Near MeasurementTemperature31Time Stamp0')
  press('ShareTesterData')
  await until(() => expect(phone.share.shared).toEqual(['data.csv']))
  // The empty line parts tester and reference. The file keeps the field names of the records,
  // where the screen has labels.
  expect(await phone.files.readText('data.csv')).toContain('\n\nDelay,0\nNearMeasurement:\n')
  press('SavePicture')
  await until(() => expect(phone.documents.saved).toHaveLength(1))
  // Unlike the name of the device list, this one keeps the dot before the milliseconds.
  expect(phone.documents.saved[0]!.name).toMatch(/^\d{4}-\d\d-\d\dT[\d-]+\.\d{3}Z\.jpg$/)
  expect(await phone.documents.saved[0]!.text()).toContain('M10201')
})

test('an MPO tester shows its own references, whatever its address is written like', async () => {
  connectCalibrated(MPO)
  // The address differs from the key 'AA:10:FF' in case and separators, so the match depends on
  // `normalizeMacAddress`.
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, MacAddress: 'aa-10-ff' })
  const entry = (Temperature: number) => ({ Delay: 7, NearMeasurement: { Temperature } })
  // One filled entry is enough for the list to count as a reference. The `null` stands for a fiber
  // without one: it keeps its place as number 2 and shows dashes.
  setSetRefDetailInfo({ 'BB:10:FF': [entry(20)], 'AA:10:FF': [entry(30), null as never] })
  await showScreen(CommonDataScreen)
  // `toDeviceData` drops the fields with "calibration" in their name for this kind of tester.
  expect(textOf('CurrentDeviceInfo')).not.toMatch(/calibration/i)
  expect(textOf('SetReference-1')).toMatch(/^Set Reference 1Delay 7Near MeasurementTemp 30/)
  expect(textOf('SetReference-2')).toMatch(/^Set Reference 2Delay --Near MeasurementTemp --/)
  expect(screen.queryByText('BB:10:FF')).toBeNull()
})

test('a user who chooses no place for the picture gets none, and no message', async () => {
  const toasts: string[] = []
  ToastService.setToastRef(text => toasts.push(text))
  connectCalibrated(MM)
  phone.documents.isPlaceChosen = false
  // The spy still calls the real method. It is there to wait for, since neither a message nor a
  // file tells that the choice is over.
  const saveAs = vi.spyOn(phone.documents, 'saveAs')
  await showScreen(CommonDataScreen)
  press('SavePicture')
  await until(() => expect(saveAs).toHaveResolvedWith(false))
  expect([toasts, phone.documents.saved]).toEqual([[], []])
})

test('failures are told', async () => {
  const toasts: string[] = []
  ToastService.setToastRef(text => toasts.push(text))
  connectCalibrated(MM)
  phone.share.outcome = 'failed'
  phone.screenPicture.problem = new Error('no memory')
  await showScreen(CommonDataScreen)
  press('ShareTesterData')
  press('SavePicture')
  await until(() => expect(toasts).toHaveLength(2))
  // Both actions run at the same time and either may fail first, hence the sorting.
  expect(toasts.sort()).toEqual(['Failed to save csv report.', 'Failed to save tester data.'])
})
