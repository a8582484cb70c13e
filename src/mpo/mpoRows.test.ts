/*
 * Turns tester entries into display rows by both converters and compares whole rows, so that
 * rounding, units and left-out fields are all pinned down. The unit is a global setting read
 * during conversion, which is why it is set before each check that depends on it.
 */
import { expect, test } from 'vitest'
import { setCurrentSettingsInfo } from '../core/current'
import type { MPOFiberEntry } from '../core/records'
import { convertMPOLSPMPowerWiremapData, convertMPOWiremapData } from './mpoRows'

/**
 * The far end has no short wavelength loss, which must show as an empty text and not as zero.
 */
const entry = (main: number, remote: number): MPOFiberEntry => ({
  rawData: { main: { fiber_count: main }, remote: { fiber_count: remote } },
  Delay: 100.456,
  NearMeasurement: { Loss_LongWaveLength: 0.111, Loss_ShortWaveLength: 0.2, LengthMeasurement: 10 },
  FarMeasurement: { Loss_LongWaveLength: 0.3 },
})

const loss = (W1: string, W2: string) => [
  { wavelength: 'W1', value: W1 },
  { wavelength: 'W2', value: W2 },
]

test('a fiber is shown with losses, delay and length, a lost one with its numbers only', () => {
  setCurrentSettingsInfo({ unitValue: 'METER' })
  // Delay and length are left out here, since only the first converter adds them.
  const shown = {
    main_fiber: 1,
    remote_fiber: 2,
    mainLoss: loss('0.11', '0.20'),
    remoteLoss: loss('0.30', ''),
  }
  // A null entry becomes an empty row, so the rows keep the positions of the entries.
  const entries = [entry(1, 2), entry(3, 0), null]
  const lost = { main_fiber: 3, remote_fiber: 0 }
  expect(convertMPOWiremapData(entries)).toEqual([
    { ...shown, delay: '100.46ns', length: '10.00 (m)' },
    lost,
    {},
  ])
  setCurrentSettingsInfo({ unitValue: 'FEET' })
  expect(convertMPOWiremapData(entries)[0]?.length).toBe('32.81 (ft)')

  // Light source and power meter list the short wavelength first.
  expect(convertMPOLSPMPowerWiremapData(entries)).toEqual([
    { ...shown, mainLoss: loss('0.20', '0.11'), remoteLoss: loss('', '0.30') },
    lost,
    {},
  ])
  // With no losses in any row the whole result is empty, though above the same lost fiber stayed
  // beside a measured one.
  expect(convertMPOLSPMPowerWiremapData([entry(3, 0)])).toEqual([])
})
