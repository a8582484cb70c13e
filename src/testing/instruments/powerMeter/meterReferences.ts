import { PowerMeterSetRefInfo, setPowerMeterSetRefInfo } from '../../../core/current'
import { logInfo, toJson } from '../../../core/log'
import { type Slot, slots } from './wavelengthSlots'

/** By tester and wavelength: the cords of a reference from before the app was closed may be gone. */
const takenSinceStart = new Set<string>()

const keyOf = (tester: string, slot: Slot): string => `${slot} ${tester}`

/** Keeps the power, in dBm, that losses at this wavelength count from. Other testers have their own. */
export function takeMeterReference(tester: string, slot: Slot, power: number): void {
  const { power: powerField, time } = slots[slot]
  const references = {
    ...PowerMeterSetRefInfo,
    [tester]: {
      MACId: tester,
      PMSetRef: {
        ...PowerMeterSetRefInfo[tester]?.PMSetRef,
        [powerField]: power,
        [time]: new Date().toLocaleString(),
        Last_Selected_WL: slot,
      },
    },
  }
  takenSinceStart.add(keyOf(tester, slot))
  setPowerMeterSetRefInfo(references)
  logInfo(`Set On WaveLength ${slot} in setReference.0`)
  logInfo(`Power Meter SetRefInfo as per WaveLength Selection${toJson(references)}`)
}

interface MeterReference {
  /** When it was taken, as the phone writes it. */
  time?: string
  /** dBm; only of a reference that still counts. */
  power?: number
}

export function findMeterReference(tester: string, slot: Slot): MeterReference {
  const reference = PowerMeterSetRefInfo[tester]?.PMSetRef
  const time = reference?.[slots[slot].time]
  return {
    time: time ? String(time) : undefined,
    power: takenSinceStart.has(keyOf(tester, slot)) ? reference?.[slots[slot].power] : undefined,
  }
}
