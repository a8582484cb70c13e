import { expect, test } from 'vitest'
import { DeviceInfoModel } from '../core/records'
import { bleFormula } from './formulas'
import { measureLight } from './opticalPower'

const tester = Object.assign(new DeviceInfoModel(), {
  Ref_Voltage: 0.8,
  ADC_Resolution: 14,
  Tia_Gain_RF: 40_200,
})
const darkVoltage = bleFormula.darkVoltage(2979, 0.8)

test.each([
  ['less than in the dark', 2900, 0.8, undefined],
  ['no more than in the dark', 2979, 0.8, undefined],
  ['as much as the dark trembles', 2999, 0.8, undefined],
  ['very little light', 3110, 0.8, -37.014],
  ['light', 12_000, 0.8, -18.634],
  ['light of an unknown responsivity', 12_000, undefined, undefined],
  ['nothing at all', Number.NaN, 0.8, undefined],
])('a calibration is offered %s', (_, count, responsivity, level) => {
  const light = measureLight(tester, { count, gain1: 1, gain2: 1 }, responsivity, { darkVoltage })
  expect(light && Number(light.toFixed(3))).toBe(level)
})
