// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  CurrentDeviceInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
} from '../../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { pause } from '../../../core/pause'
import { ToastService } from '../../../core/toastService'
import { forgetTester } from '../../../tester/forgetTester'
import { phone, press, setUpPhone, showScreen, textOf, until, wait } from '../../../ui/testFrame'
import MPOCalibrationDataScreen from './MPOCalibrationDataScreen'
import MPODUTCalibrationScreen from './MPODUTCalibrationScreen'
import MPOGoldenDeviceCalibrationScreen from './MPOGoldenDeviceCalibrationScreen'
import { KeepingTester } from './mpoTesterFixture'

setUpPhone()

let tester: KeepingTester
let toasts: string[]
const cloud = () => phone.cloudDatabase.collections
const isOff = (id: string) => screen.getByTestId<HTMLButtonElement>(id).disabled

beforeEach(async () => {
  setCurrentSettingsInfo({ demoMode: false })
  toasts = []
  ToastService.setToastRef(text => toasts.push(text))
  Object.assign(cloud(), {
    mpoCalibrationRange: {
      'shortWavelength-1310': { Min: '-45,50', maxLimit: 0 },
      'longWaveLength-1550': { min: -45, max: 0 },
      darkVoltage: { min: 90, max: 110 },
    },
  })
  tester = new KeepingTester(phone.ble)
  phone.ble.respond('read 180A/7706', [0, 0])
  await tester.connect()
})

const open = async (Screen: () => React.ReactNode) => {
  await showScreen(Screen)
  await wait(100)
}
async function importFile(...lines: string[]): Promise<void> {
  phone.filePicker.file = new File([lines.join('\n')], 'bench.csv', { type: 'text/csv' })
  press('ImportCalibration')
  await until(() => expect(screen.queryByText('Importing...')).toBeNull())
}
/** The newest toast. */
const told = () => toasts.at(-1)

test('a golden device is written from its file, into the tester and the cloud', async () => {
  await open(MPOGoldenDeviceCalibrationScreen)
  expect(isOff('SaveAllMPOCalibration')).toBe(true)
  await importFile('1310,1,-39.5', '1550,1,-39.5', '1310,2,-50')
  expect(told()).toBe('Calibration data imported')
  expect([textOf('PassCount'), textOf('FailCount')]).toEqual(['1', '1'])

  // One reading that is out of range keeps all others from being written.
  press('SaveAllMPOCalibration')
  await wait(0)
  expect(textOf('PopupModal')).toContain('Channel 2, 1310 nm: Reading -50.00, Min -45.50, Max 0.00')
  press('errOkBtn')
  press('SaveMPOCalibration-1-1310')
  await wait(0)
  expect(told()).toBe('Waiting for live ADC count from the connected device.')

  await importFile('1310,1,-39.5', '1550,1,-39.5')
  tester.light(1, 1000)
  await wait(0)
  expect(textOf('ADC-1-1550')).toBe('ADC: 1000')
  press('SaveAllMPOCalibration')
  await wait(5000)
  expect(told()).toBe('All available MPO calibration values written.')
  expect([textOf('WrittenCount'), textOf('UnsuccessfulCount')]).toEqual(['2/2', '0/2'])
  const reading = { powerReading: -39.5, adcCount: 1000, updatedAt: expect.any(Date) }
  const golden = {
    serialNumber: 'MP1',
    deviceMacAddress: 'AA:01',
    readings: [
      { channel: 1, wavelength: 1310, ...reading },
      { channel: 1, wavelength: 1550, ...reading },
    ],
    createdAt: expect.any(Date),
    updatedAt: expect.any(Date),
  }
  expect(cloud().mpoGoldenDevices).toEqual({ MP1: golden })

  // A single reading takes its place among the others.
  tester.light(1, 2000)
  press('SaveMPOCalibration-1-1310')
  await wait(1000)
  const [first, second] = cloud().mpoGoldenDevices!.MP1!.readings as object[]
  expect([first, second]).toMatchObject([{ adcCount: 2000 }, { adcCount: 1000 }])
})

test.each<[string, () => void, string]>([
  ['no readings', () => {}, 'No numeric readings found in column A, B and C.'],
  [
    'a range that is missing',
    () =>
      delete cloud().mpoCalibrationRange!.darkVoltage &&
      delete cloud().mpoCalibrationRange!['longWaveLength-1550'],
    'MPO calibration range is missing in Firestore.',
  ],
  [
    'half a range',
    () => Object.assign(cloud().mpoCalibrationRange!, { 'shortWavelength-1310': { min: 1 } }),
    'MPO calibration range is missing in Firestore. (shortWavelength-1310)',
  ],
  [
    'a cloud that refuses',
    () => {
      phone.cloudDatabase.closed = 'mpoCalibrationRange'
    },
    'Permission denied while reading MPO calibration range from Firestore.',
  ],
])('with %s the file that was imported before stays', async (_, happen, text) => {
  await open(MPOGoldenDeviceCalibrationScreen)
  await importFile('1310,1,-39.5')
  happen()
  await importFile('nothing')
  expect([told(), textOf('ChannelCount')]).toEqual([text, '1'])
})

test('offline nothing is imported, and the way back stays open', async () => {
  phone.network.setOnline(false)
  await open(MPOGoldenDeviceCalibrationScreen)
  expect([isOff('ImportCalibration'), isOff('BackBtnClick')]).toEqual([true, false])
  expect(screen.getByTestId('OfflineNote')).toBeTruthy()
  press('SaveDarkVoltage')
  expect(told()).toBe('Please enable internet to import calibration data.')
})

test('a tester that has gone and come back is calibrated from the beginning', async () => {
  await open(MPOGoldenDeviceCalibrationScreen)
  await importFile('1310,1,-39.5')
  forgetTester()
  await wait(0)
  expect(screen.getByTestId('NoTester')).toBeTruthy()
  await tester.connect()
  await wait(0)
  press('SaveMPOCalibration-1-1310')
  expect(told()).toBe('Device disconnected. Calibration stopped.')
  press('BeginAnew')
  await wait(100)
  expect([textOf('ChannelCount'), screen.queryByTestId('BeginAnew')]).toEqual(['0', null])
})

test('a browser says why it cannot calibrate', async () => {
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber: '' })
  Object.assign(phone.device, { system: 'web' })
  await open(MPOGoldenDeviceCalibrationScreen)
  expect(textOf('SerialFault')).toContain('Browsers hide the serial number')
})

/** Of one golden device: "1-1310" to dBm. */
const goldenOf = (readings: Record<string, unknown>, more = {}) => ({
  ...more,
  readings: Object.entries(readings).map(([place, value]) => {
    const [Fiber, wave] = place.split('-')
    return { Fiber, wave: `${wave} nm`, value, dBm: value }
  }),
})

test('a tester is calibrated by the golden device that was chosen', async () => {
  cloud().mpoGoldenDevices = {
    G1: goldenOf({ '2-1310': -30, '1-1310': '-39,5', '17-1310': -3, '1-850': -3, '3-1310': 25 }),
    G2: goldenOf({ '1-1310': -20 }, { serialNumber: 'Second' }),
    G3: { readings: 'none' },
  }
  cloud().mpoDevices = { MP1: { note: 'kept', readings: [{ channel: 9, wavelength: 1310 }] } }
  await open(MPODUTCalibrationScreen)
  expect(textOf('mpoGoldenDeviceDropdown')).toBe('G1')
  expect([textOf('DutReady'), isOff('saveMPODUTCalibration-1-1310')]).toEqual(['0', true])
  expect(screen.queryByTestId('MPOChannel-3')).toBeNull()

  tester.light(1, 1000)
  await wait(0)
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  press('saveMPODUTCalibrationToDevice')
  await wait(0)
  expect(textOf('PopupModal')).toContain('Please connect the other device with the app.')
  // The one without light lies far below.
  expect(scroll.mock.contexts).toEqual([screen.getByTestId('MPOChannel-2')])
  press('errOkBtn')
  expect(phone.ble.written('6600/6607')).toEqual([])

  press('saveMPODUTCalibration-1-1310')
  await wait(1000)
  const first = {
    channel: 1,
    wavelength: 1310,
    powerReading: -39.5,
    adcCount: 1000,
    offsetError: expect.closeTo(-29.5),
    calculatedPower: expect.closeTo(-10),
    goldenDeviceSerialNumber: 'G1',
    updatedAt: expect.any(Date),
  }
  // One reading joins those that the cloud has.
  expect(cloud().mpoDevices!.MP1).toEqual({
    note: 'kept',
    serialNumber: 'MP1',
    macAddress: 'AA:01',
    readings: [first, { channel: 9, wavelength: 1310 }],
    updatedAt: expect.any(Date),
  })

  tester.light(2, 1000)
  await wait(0)
  press('saveMPODUTCalibrationToDevice')
  await wait(5000)
  expect(textOf('Outcome')).toContain('2 readings written. 0 readings failed.')
  // All of them take the place of those that the cloud has.
  expect(cloud().mpoDevices!.MP1!.readings).toMatchObject([first, { channel: 2 }])

  press('mpoGoldenDeviceDropdown')
  press('mpoGoldenDeviceOption-G2')
  await wait(300)
  expect(textOf('mpoGoldenDeviceDropdown')).toBe('Second')
  expect([textOf('DutWritten'), screen.queryByTestId('Outcome')]).toEqual(['0', null])

  press('mpoGoldenDeviceDropdown')
  press('mpoGoldenDeviceOption-G3')
  await wait(300)
  expect(screen.getByText('Selected golden device has no saved readings.')).toBeTruthy()
  expect(isOff('saveMPODUTCalibrationToDevice')).toBe(true)
})

test('golden devices are fetched when the network comes, but never in the middle of a run', async () => {
  phone.network.setOnline(false)
  cloud().mpoGoldenDevices = { G1: goldenOf({ '1-1310': -39.5 }), G2: goldenOf({ '1-1310': -30 }) }
  await open(MPODUTCalibrationScreen)
  expect(screen.getByText('Please enable internet to fetch golden devices.')).toBeTruthy()
  phone.network.setOnline(true)
  await wait(0)
  press('mpoGoldenDeviceDropdown')
  press('mpoGoldenDeviceOption-G2')
  tester.light(1, 1000)
  await wait(300)
  expect(textOf('mpoGoldenDeviceDropdown')).toBe('G2')

  press('saveMPODUTCalibrationToDevice')
  await wait(100)
  phone.network.setOnline(false)
  await wait(0)
  phone.network.setOnline(true)
  cloud().mpoGoldenDevices!.G3 = goldenOf({})
  await wait(0)
  expect(isOff('mpoGoldenDeviceDropdown')).toBe(true)
  await wait(5000)
  // A user who was at work sees what became of it.
  expect(textOf('Outcome')).toContain('Calibration saved successfully')
  press('mpoGoldenDeviceDropdown')
  expect(screen.getByTestId('mpoGoldenDeviceOption-G3')).toBeTruthy()
  press('closeGoldenDeviceModal')

  phone.network.setOnline(false)
  await wait(0)
  phone.network.setOnline(true)
  await wait(0)
  expect([textOf('mpoGoldenDeviceDropdown'), textOf('DutWritten')]).toEqual(['G2', '0'])
  expect(screen.getByText(/^-30\.00/)).toBeTruthy()

  // Only one that has gone is replaced.
  delete cloud().mpoGoldenDevices!.G2
  phone.network.setOnline(false)
  await wait(0)
  phone.network.setOnline(true)
  await wait(0)
  expect(textOf('mpoGoldenDeviceDropdown')).toBe('G1')
})

test('a list of golden devices that comes late waits for the reading that is being written', async () => {
  cloud().mpoGoldenDevices = { G1: goldenOf({ '1-1310': -39.5 }) }
  await open(MPODUTCalibrationScreen)
  tester.light(1, 1000)
  await wait(0)
  const { list } = phone.cloudDatabase
  phone.cloudDatabase.list = async collection => {
    await pause(500)
    return list.call(phone.cloudDatabase, collection)
  }
  phone.network.setOnline(false)
  await wait(0)
  phone.network.setOnline(true)
  await wait(0)
  tester.fate = 'keptInSilence'
  press('saveMPODUTCalibration-1-1310')
  await wait(1000)
  expect(screen.getAllByText('Writing')).not.toEqual([])
  await wait(3000)
  expect([told(), textOf('DutWritten')]).toEqual(['MPO DUT calibration written to device.', '0'])
})

test('without golden devices there is nothing to calibrate by', async () => {
  await open(MPODUTCalibrationScreen)
  expect(textOf('mpoGoldenDeviceDropdown')).toBe('No golden device available')
  expect(screen.getByText('No golden devices found in Firestore.')).toBeTruthy()
  expect(isOff('mpoGoldenDeviceDropdown')).toBe(true)
})

test('the data sheet lists what the tester holds for the channels of the job', async () => {
  const seconds = 1_750_000_000
  const date = new Date(seconds * 1000).toLocaleString()
  const rows = [
    { Reference_Power: 0, Offset_Error: 0, Calibration_Timestamp: 0, ADC_Count: 0 },
    { Reference_Power: -3.456, Calibration_Timestamp: seconds, ADC_Count: 0 },
    { Offset_Error: 1, Calibration_Timestamp: seconds * 1000, ADC_Count: 900 },
    { Reference_Power: 1 },
  ]
  setCurrentProfile({ ...CurrentProfile, adapterType: 3 })
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    CALIBRATION_1310: rows,
    CALIBRATION_1550: rows.slice(0, 1),
    Dark_Volt: undefined,
  })
  await open(MPOCalibrationDataScreen)
  expect(screen.getAllByTestId('CalibrationRow').map(row => row.textContent)).toEqual([
    `CH 2ADC Count-Reference Power-3.46 dBmCalibrated: ${date}`,
    `CH 3ADC Count900Reference Power- dBmCalibrated: ${date}`,
  ])
  expect(textOf('SheetDarkVoltage')).toBe('--')
  press('ResultTab-1550')
  expect(screen.getByText(/^No saved 1550 nm calibration rows/)).toBeTruthy()
})
