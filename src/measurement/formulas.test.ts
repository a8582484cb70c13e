import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileLimit_Type } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import { LoggerManager } from '../core/logger'
import { roundExact, roundHalfUp } from '../core/rounding'
import { bleFormula } from './formulas'

const { Certification, LossBudget, AppCertification } = ProfileLimit_Type

beforeEach(() => setCurrentSettingsInfo({}))

test.each([
  [0.125, 0.13, 0.13],
  [-0.125, -0.12, -0.13],
  [1.005, 1, 1],
  [2.675, 2.68, 2.67],
])('%s is rounded to %s half up and to %s exactly', (value, halfUp, exact) => {
  expect(roundHalfUp(value)).toBe(halfUp)
  expect(roundExact(value)).toBe(exact)
})

test('a count becomes volts, amperes, watts and dBm', () => {
  const voltage = bleFormula.Voltage(8192, 3.3, 14, 10, 10, 0.01)
  const current = bleFormula.current(voltage, 100_000)
  const power = bleFormula.power(current, 0.5349)
  expect(voltage).toBeCloseTo(0.0164, 12)
  expect(current).toBeCloseTo(1.64e-7, 18)
  // The responsivity counts as 0.53.
  expect(power).toBeCloseTo(3.0943396e-7, 14)
  expect(bleFormula.lossMeasurement(power)).toBeCloseTo(-35.09432, 5)
  expect(bleFormula.lossMeasurement(-power)).toBeCloseTo(-35.09432, 5)
})

test('gains that equal the dark voltage do not divide by zero', () => {
  expect(bleFormula.Voltage(16384, 3.3, 14, 1, 1, 1)).toBeCloseTo(2.3 / 0.999999, 9)
})

test.each([
  ['multimode', 'short', true, -20.126],
  ['multimode', 'long', true, -19.723],
  ['single-mode', 'short', false, -19.6],
  ['single-mode', 'long', false, -19.13],
] as const)('40 degrees drift on %s, %s wavelength', (_, side, isMM, expected) => {
  const level = (temperature: number) =>
    bleFormula.applyError_Offset(-20.5, 0.5, temperature, isMM, side)
  expect(level(40)).toBeCloseTo(expected, 9)
  expect(level(0)).toBe(-20)
  setCurrentSettingsInfo({ isPowerUsingTemperature: false })
  expect(level(40)).toBe(-20)
})

test.each([
  [-0.05, 0],
  [0, 0],
  [-0.1, -0.1],
  [-0.125, -0.12],
  [0.125, 0.13],
  [-0.3, -0.3],
])('a loss of %s dB counts as %s', (loss, expected) =>
  expect(bleFormula.actualCableLoss(loss)).toBe(expected),
)

test.each([
  // 1.75 dB of fiber, 1.5 of end connectors, 0.5 of an adapter, 0.9 of splices.
  ['grows with the link', '3.5', 500, Certification, 4.65],
  ['is that of the link for an unknown kind', 3.5, '500', undefined, 4.65],
  ['is flat in a loss budget', '3.5', 500, LossBudget, 3.5],
  ['is flat for an application', 2.9, 500, AppCertification, 2.9],
  ['leaves a wavelength open', '-', 500, AppCertification, '-'],
] as const)('a limit %s', (_, loss, length, type, expected) =>
  expect(bleFormula.testLimit(loss, length, 0.75, 2, 0.5, 1, 0.3, 3, type)).toBe(expected),
)

test('a margin is not rounded, and open where the limit is', () => {
  expect(bleFormula.actulaMargin(0.3, 0.2)).toBe(0.3 - 0.2)
  expect(bleFormula.actulaMargin('-', 2)).toBe('-')
})

test('a lossy link is shorter than its delay says', () => {
  expect(bleFormula.lengthMeasurement(1000, 1.492537313)).toBeCloseTo(200.86095, 4)
  expect(bleFormula.lengthTemp(100, 2, true)).toBeCloseTo(100 - 1.186554, 9)
  expect(bleFormula.lengthTemp(100, 2, false)).toBeCloseTo(100 - 3.41888, 9)
  expect(bleFormula.lengthTemp(1, 2, true)).toBe(0)
  // At 0.5 dB the multimode error is negative.
  expect(bleFormula.lengthTemp(100, 0.5, true)).toBe(100)
  setCurrentSettingsInfo({ lengthEquationCorrectionDebug: false })
  expect(bleFormula.lengthTemp(100, 2, true)).toBe(100)
})

test.each([
  ['2.3', -199.5],
  ['2-10', -199.5],
  ['3-0', -199.5],
  ['2.2', 10000],
  ['1.9', 10000],
  [undefined, 10000],
])('an MPO tester of version %s counts its temperature its own way', (version, expected) =>
  expect(bleFormula.getMPOTemperatureForPower(40000, version, true)).toBe(expected),
)

test('a tester without temperature is no reason to warn, a broken count is', () => {
  const warning = vi.spyOn(LoggerManager.prototype, 'Warning')
  expect(bleFormula.temperatureForPower('')).toBe(0)
  expect(warning).not.toHaveBeenCalled()
  expect(bleFormula.temperatureForPower(undefined)).toBe(0)
  expect(bleFormula.getMPOTemperatureForPower('x')).toBe(0)
  expect(warning).toHaveBeenCalledTimes(2)
})

test('dark voltage and temperature for display', () => {
  expect(bleFormula.darkVoltage(1000, 3.3)).toBeCloseTo(0.201416, 6)
  expect(bleFormula.temperature(3733.6)).toBeCloseTo(30.00273, 5)
})
