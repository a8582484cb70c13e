import { expect, test } from 'vitest'
import { CurrentDeviceInfo, SetRefDetailInfo } from './current'
import * as bench from './preProduction'
import { DeviceInfoModel, SetRefrenceModel } from './records'

test('the device under test is nobody else, and its record is a copy', () => {
  const device = Object.assign(new DeviceInfoModel(), { Name: 'M1', Dark_Volt: Number.NaN })
  expect(bench.getPreProductionDeviceInfo().IsConnected).toBe(false)
  bench.setPreProdDeviceInfo(device)
  device.Name = 'M2'
  expect(bench.getPreProductionDeviceInfo()).toBe(bench.PreProdDeviceInfo)
  expect(bench.PreProdDeviceInfo).toMatchObject({ Name: 'M1', Dark_Volt: null })
  expect(CurrentDeviceInfo.Name).toBeUndefined()
})

test('its references are kept apart, from each other and from those of tests', () => {
  const { PreProductionSetRefInfo: before } = bench
  expect([before.Delay, before.TestStatus]).toEqual([0, false])
  expect(before.DateTimeSetRef).toBeInstanceOf(Date)
  bench.setPreProductionSetRefInfo({ ...before, ADC_Count_NearLong: 8000, TestStatus: 'Pass' })
  expect(bench.PreProductionSetRefInfo.DateTimeSetRef).toBeTypeOf('string')
  expect(bench.PreProductionSetRefInfo).toMatchObject({ ADC_Count_NearLong: 8000 })
  expect(bench.PreProduction_DualEnd_SetRefInfo).toMatchObject({ TestStatus: false })
  expect(SetRefDetailInfo).toBeInstanceOf(SetRefrenceModel)
})
