// The levels that tests subtract from: what arrives through the reference cords alone.
import {
  MAX_DUAL_END_REFERENCE_DELAY_NS,
  MAX_LOOPBACK_REFERENCE_DELAY_NS,
  SelectedSetup,
} from '../core/constants'
import { CalibrationDetailInfo, CurrentDeviceInfo, setCalibrationDetailInfo } from '../core/current'
import type { SetRefFarMeasurement, SetRefNearMeasurement, SetRefrenceModel } from '../core/records'
import type { DualEndedData } from '../packets/testData'
import { readBothEnds, referenceFields } from './endPowers'

const identityOf = (data: DualEndedData, end: 'Near' | 'Far') => ({
  HardWare_Version: data[`${end}_HardWare_Version`] ?? undefined,
  STM_Version: data[`${end}_STM_Version`] ?? undefined,
  Serial_Number: data[`${end}_Serial_Number`] ?? undefined,
  NRF_Version: data[`${end}_NRF_Version`] ?? undefined,
})

interface DualEndedReference {
  dualNearMes: SetRefNearMeasurement
  dualFarMes: SetRefFarMeasurement
  /** Nanoseconds. */
  delay: number
  /** Milliseconds since the epoch. */
  timeStamp?: number
}

/** A dual-ended set reference from the tester's data. The tester must be identified before. */
export async function formulaCalFar(data: DualEndedData): Promise<DualEndedReference> {
  setCalibrationDetailInfo({
    ...CalibrationDetailInfo,
    DarkVolADCCountFar: data.FarDarkVoltADC ?? undefined,
  })
  const isMPO = CurrentDeviceInfo.MPOTesterON === true
  const { near, far } = readBothEnds(data, CurrentDeviceInfo, { isMPO })
  return {
    dualNearMes: {
      DateTimeSetRef: new Date().toISOString(),
      ...referenceFields(near),
      ...identityOf(data, 'Near'),
    },
    dualFarMes: { ...referenceFields(far), ...identityOf(data, 'Far') },
    delay: data.delay,
    timeStamp: data.timeStamp,
  }
}

/** Without a chosen set-up the far end tells: only a dual-ended reference has one. */
export function getReferenceSetup(reference?: Partial<SetRefrenceModel> | null): SelectedSetup {
  const chosen = reference?.ReferenceSetup
  if (chosen === SelectedSetup.LL || chosen === SelectedSetup.DE) return chosen
  return Object.keys(reference?.FarMeasurement ?? {}).length > 0
    ? SelectedSetup.DE
    : SelectedSetup.LL
}

export function isReferenceCableTooLong(
  reference?: Partial<SetRefrenceModel> | null,
  setup: SelectedSetup = getReferenceSetup(reference),
): boolean {
  const limit =
    setup === SelectedSetup.DE ? MAX_DUAL_END_REFERENCE_DELAY_NS : MAX_LOOPBACK_REFERENCE_DELAY_NS
  return Number(reference?.Delay ?? 0) > limit
}
