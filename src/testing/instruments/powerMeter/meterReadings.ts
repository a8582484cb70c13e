// What the power meter of a tester reports by itself, at one wavelength.

import { logInfo } from '../../../core/log'
import { readNumber } from '../../../core/numbers'
import { roundHalfUp } from '../../../core/rounding'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { bleFormula } from '../../../measurement/formulas'
import { Max_ADC_Count } from '../../../measurement/opticalPower'
import type { Step } from '../instrumentRun'

/**
 * After so long without a reading, what is shown is no longer what arrives. Real testers report ten
 * times a second.
 */
export const SILENCE_MS = 5000

/** What the screen shows of a reading. What cannot be told is absent. */
export interface Figures {
  /** Raw, as the tester counts. */
  count?: number
  /** More light than the tester can measure. */
  isOverRange?: boolean
  /** dBm. */
  power?: number
  /** dB below the reference. */
  loss?: number
  /** dB that the fiber may still lose. */
  margin?: number
  /** When the reference was taken. */
  referenceTime?: string
}

interface Comparison {
  /** dBm that losses count from. */
  base: number | undefined
  /** dB that a fiber may lose. */
  limit: string | number | undefined
}

const finite = (value: number): number | undefined => (Number.isFinite(value) ? value : undefined)

export function judgeReading(count: number, level: number, { base, limit }: Comparison): Figures {
  const loss = base === undefined ? undefined : finite(roundHalfUp(base - level))
  const allowed = readNumber(bleFormula.testLimit_LSPM(limit))
  return {
    count,
    isOverRange: count >= Max_ADC_Count,
    power: finite(roundHalfUp(level)),
    loss,
    margin: loss === undefined || allowed === undefined ? undefined : allowed - loss,
  }
}

/** Has the tester measure, and tell what it measures: a silent one would leave the screen empty. */
export async function startReadings(command: number[], step: Step): Promise<void> {
  const tester = DeviceManagerProxy()
  await step(tester.startPowerMeterNotification())
  logInfo('Start Power Meter Notification')
  await step(tester.writePowerMeter(command))
  logInfo(`Write Power Meter Start Command: [${command}]`)
}

export async function stopMeasuring(): Promise<void> {
  void stopReadings()
  await DeviceManagerProxy().writeStopPowerMeter()
  logInfo('Write Power Meter Stop Command: 0')
}

/** The tester goes on measuring. */
export const stopReadings = (): Promise<void> =>
  DeviceManagerProxy()
    .stopPowerMeterNotification()
    .then(
      () => logInfo('Stop Power Meter Notification'),
      // The tester may be gone already.
      () => logInfo('Error While Stop Power Meter Notification'),
    )
