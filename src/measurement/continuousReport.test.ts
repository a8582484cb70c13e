import { beforeEach, expect, test } from 'vitest'
import { setAutomatedAutoTestInfo } from '../core/current'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import {
  appendContinuousAutoTestCsvRow,
  type ReportedEnd,
  resetContinuousAutoTestCsvReport,
  shareContinuousAutoTestCsvReport,
} from './continuousReport'

const end = (level: number): ReportedEnd => ({
  set_ref_temperature: 25,
  set_ref_long_with_temp: -20.5,
  set_ref_short_with_temp: -20,
  set_ref_long_without_temp: -20.4,
  set_ref_short_without_temp: -20.1,
  temperature_during_test: 26,
  power_before_calibration_offset_LongWL: -21,
  power_before_calibration_offset_ShortWL: -22,
  corrected_power_before_temp_LongWL: -21.5,
  corrected_power_before_temp_ShortWL: -22.5,
  corrected_power_after_temp_LongWL: level,
  corrected_power_after_temp_ShortWL: -22.75,
  calculated_loss_after_temp_LongWL: 1.25,
  calculated_loss_after_temp_ShortWL: Number.NaN,
})
const time = '1/2/2025, 10:00:00 AM'

let phone: MemoryPlatform

beforeEach(async () => {
  phone = useMemoryPlatform()
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true })
  await resetContinuousAutoTestCsvReport()
})

test('the rows of a series are shared once, with a column for every value', async () => {
  appendContinuousAutoTestCsvRow({ time, near: end(-21.625) })
  appendContinuousAutoTestCsvRow({ time, near: end(Number.NEGATIVE_INFINITY) })
  await shareContinuousAutoTestCsvReport()
  await shareContinuousAutoTestCsvReport()
  expect(phone.share.shared).toEqual(['loopbackTest.csv'])
  const [header, row, ...rest] = (await phone.files.readText('loopbackTest.csv')).split('\n')
  expect(header!.split(',')).toHaveLength(29)
  expect(header).toMatch(/^time,set_ref_temperature,.*,calculated_loss_after_temp_ShortWL_Far$/)
  expect(row).toBe(
    `"${time}",25,-20.5,-20,-20.4,-20.1,26,-21,-22,-21.5,-22.5,-21.625,-22.75,1.25,-${',-'.repeat(14)}`,
  )
  expect(rest).toEqual([''])
})

test('a dual-ended row needs light at both ends and names the file', async () => {
  appendContinuousAutoTestCsvRow({ time, near: end(-21), far: end(Number.NaN) })
  await shareContinuousAutoTestCsvReport()
  expect(phone.share.shared).toEqual([])
  appendContinuousAutoTestCsvRow({ time, near: end(-21), far: end(-22) })
  await shareContinuousAutoTestCsvReport()
  expect(phone.share.shared).toEqual(['dualEndTest.csv'])
  await resetContinuousAutoTestCsvReport()
  expect(await phone.files.exists('dualEndTest.csv')).toBe(false)
})

test('single tests leave no rows', async () => {
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  appendContinuousAutoTestCsvRow({ time, near: end(-21) })
  await shareContinuousAutoTestCsvReport()
  expect(phone.share.shared).toEqual([])
})
