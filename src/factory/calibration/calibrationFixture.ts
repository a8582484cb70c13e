import { fiberAnswers } from '../../ble/scriptedFiberTester'
import { encode, uint16 } from '../../packets/frame'
import { powerMeterReadingFrame } from '../../packets/instruments'
import type { ScriptedCentral } from '../../platform/standIns/bleScripted'

export const toCount = (count: number): number[] => encode({ count: uint16(0) }, { count })

/** For tests: what the characteristics hold to which a tester's calibration is written. */
export const darkCounts = { '180A/7706': toCount(2979), '180A/7708': toCount(320) }

/** A tester that keeps what it is given, as real ones do. */
export function keepCalibration(central: ScriptedCentral): void {
  for (const [target, answer] of Object.entries({ ...fiberAnswers, ...darkCounts })) {
    central.respond(`read ${target}`, answer)
  }
  central.respond('write 180A/7706', count => {
    central.respond('read 180A/7706', count)
    return undefined
  })
  central.respond('write 6600/6607', row => {
    central.respond(`read 180A/775${row.at(-1)! + 1}`, row)
    return undefined
  })
}

export const shine = (central: ScriptedCentral, count: number, gain = 1): void =>
  central.notify(
    '6600',
    '6606',
    powerMeterReadingFrame.encode({
      powerMeter_Status: 1,
      opam_Gain1: gain,
      opam_Gain2: 1,
      adc_Count: count,
    }),
  )
