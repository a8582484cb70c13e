// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { FiberDeviceType } from '../../core/constants'
import { DeviceInfoModel } from '../../core/records'
import { normalizeCertificateReportConfig } from '../../core/state/certificateConfig'
import { refreshDecimalSeparator } from '../../i18n/decimals'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { textsOf } from '../../reports/pages/printedPage'
import { toCertificateDocument } from './CertificatePages'
import { identifyTester } from './certificate'

const { AT, MM, SM } = FiberDeviceType

const tester: DeviceInfoModel = Object.assign(new DeviceInfoModel(), {
  SerialNumber: 'M10201',
  FiberDeviceType: MM,
  CalibrationDate: new Date(2025, 2, 7, 14, 5, 9).getTime() / 1000,
  CALIBRATION_850: { Reference_Power: -20.5, Offset_Error: 0.25 },
  CALIBRATION_1300: { Reference_Power: -19, Offset_Error: 1 },
  CALIBRATION_1310: 0,
  CALIBRATION_1550: { Reference_Power: -5 },
})

beforeEach(() => void useMemoryPlatform())

function print(own: Partial<DeviceInfoModel> = {}, texts: object = {}) {
  const described = { ...tester, ...own }
  const html = toCertificateDocument({
    tester: described,
    identity: identifyTester(described),
    config: normalizeCertificateReportConfig(texts),
    light: { shortPower: '-20.10', longPower: '-21.05' },
  })
  return new DOMParser().parseFromString(html, 'text/html')
}
const rowsOf = (page: Document, table: string) =>
  [...page.querySelectorAll(`${table} tr`)].map(row => textsOf(row, 'th, td').join(' | '))

test('it says what the tester is and how it was calibrated', () => {
  const page = print()
  expect(rowsOf(page, '.facts').slice(0, 4)).toEqual([
    'Manufacturer | : | Qorvell Networks Pte Ltd',
    'Model Number | : | Noxel MultiMode',
    'Serial Number | : | M10201',
    'Description | : | MM FIBER TEST KIT',
  ])
  expect(rowsOf(page, '.signature')[0]).toBe('Calibration Date | : | 07/03/2025 14:05:09')
  expect(rowsOf(page, '.power')).toEqual([
    'Wavelength | Noxel MultiMode (dBm)S/N : M10201',
    '850nm | -20.75',
    '1300nm | -20.00',
    '1310nm | -',
    '1550nm | -',
    'Wavelength | Noxel MultiMode (dBm)S/N : M10201',
    '850nm | -20.10',
    '1300nm | -21.05',
  ])
  expect(rowsOf(page, '.equipment')[1]).toBe(
    '1 | Optical Power Meter | KI2600-InGaAs | 37356 | Kingfisher International',
  )
})

test('powers have the decimal separator of the phone', () => {
  const format = vi.spyOn(Intl, 'NumberFormat').mockReturnValue({ format: () => '1,1' } as never)
  refreshDecimalSeparator()
  expect(rowsOf(print(), '.power')).toEqual(
    expect.arrayContaining(['850nm | -20,75', '850nm | -20,10']),
  )
  format.mockRestore()
  refreshDecimalSeparator()
})

test('texts from the cloud and from the tester stay texts', () => {
  const attack = '<img src=x onerror=alert(1)>'
  const page = print({ SerialNumber: attack }, { qualityManagerName: attack })
  expect(page.querySelectorAll('img')).toHaveLength(1)
  expect(page.querySelector('.signer')?.textContent).toContain(attack)
})

test.each<[string | undefined, FiberDeviceType, string, string]>([
  ['M1/2:3\0\0x', MM, 'Noxel MultiMode', 'M1_2_3'],
  ['NoXAT1', MM, 'Noxel Automotive', 'NoXAT1'],
  ['M10201', AT, 'Noxel Automotive', 'M10201'],
  ['S10201', MM, 'Noxel SingleMode', 'S10201'],
  ['10201', SM, 'Noxel SingleMode', '10201'],
  [undefined, MM, 'Noxel MultiMode', '-'],
  ['\0\0', MM, 'Noxel MultiMode', '-'],
])('the serial number %j of type %i belongs to a %s', (SerialNumber, type, model, ending) => {
  const identity = identifyTester({ ...tester, SerialNumber, FiberDeviceType: type })
  expect(identity).toMatchObject({ model, fileName: `Calibration Certificate_${ending}` })
})

test('a tester that tells little leaves nothing open', () => {
  const page = print({ SerialNumber: '', CalibrationDate: 0 })
  expect(rowsOf(page, '.facts')[2]).toBe('Serial Number | : | -')
  expect(rowsOf(page, '.power')[0]).toContain('S/N : MM-')
  expect(rowsOf(page, '.signature')[0]).toBe('Calibration Date | : | As per device')
})
