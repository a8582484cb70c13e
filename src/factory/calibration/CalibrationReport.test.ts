import { expect, test } from 'vitest'
import { FiberDeviceType } from '../../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../../core/current'
import { connectCalibrated } from '../../testing/setReference/setReferenceFixture'
import { toCalibrationReport } from './CalibrationReport'
import { FiberCalibration } from './fiberCalibration'

const cellsOf = (html: string): string[] =>
  [...html.matchAll(/<td[^>]*>(.*?)<\/td>/g)].map(([, text]) => text!)

test('the report shows what the tester holds, and what it says of itself as text', () => {
  connectCalibrated(FiberDeviceType.AT)
  const row = { Reference_Power: -20.9, ADC_Count: 8000, Offset_Error: 0.5 }
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    SerialNumber: '<img src=x onerror=alert(1)>\0\0',
    CALIBRATION_850: row,
    CALIBRATION_1300: 0,
  })
  expect(cellsOf(toCalibrationReport(new FiberCalibration('connected')))).toEqual([
    ...['Dark Voltage', '', '-/-'],
    ...['980', '-20.90', '8000'],
    ...['850', '', '-'],
    ...['1310', '', '-'],
    ...['1550', '', '-'],
    'ADC Count : -',
    'Test Instrument  : Noxel Automotive',
    'Serial Number  : &lt;img src=x onerror=alert(1)&gt;',
    'Calibration Date  : ',
  ])
})
