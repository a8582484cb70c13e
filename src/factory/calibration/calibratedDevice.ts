import { FiberDeviceType } from '../../core/constants'
import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  setCalibrationDetailInfo,
  setCurrentDeviceInfo,
} from '../../core/current'
import { PreProdDeviceInfo, setPreProdDeviceInfo } from '../../core/preProduction'
import type { CalibrationModel, DeviceInfoModel } from '../../core/records'
import { bleFormula } from '../../measurement/formulas'
import { newestCalibration } from '../../tester/fiberStages'

/** By the names that the rows have in a tester. Automotive ones keep 980 and 850 nm in the first two. */
export const wavelengths = ['850', '1300', '1310', '1550'] as const
export type Wavelength = (typeof wavelengths)[number]

/** The tester of everyday work, or the one that is made ready for it. */
export type Bench = 'connected' | 'underTest'

export const recordOf = (bench: Bench): Readonly<DeviceInfoModel> =>
  bench === 'underTest' ? PreProdDeviceInfo : CurrentDeviceInfo

/** Tells one tester from the next; nothing while there is none with a power meter of its own. */
export function identify({ IsConnected, MacAddress, SerialNumber, ...tester }: DeviceInfoModel) {
  const isFiber =
    !tester.CopperTesterON && !tester.MPOTesterON && tester.FiberDeviceType !== FiberDeviceType.MPO
  return IsConnected && isFiber ? MacAddress || SerialNumber || '' : undefined
}

/** The row of a wavelength as the tester keeps it; empty when it has none. */
export function storedRow(tester: DeviceInfoModel, wavelength: Wavelength): CalibrationModel {
  const row = tester[`CALIBRATION_${wavelength}`]
  return row && !Array.isArray(row) ? row : {}
}

/** The tester whose power meter is calibrated, and what the app knows of it. */
export class CalibratedDevice {
  private readonly id: string | undefined

  constructor(readonly bench: Bench) {
    this.id = identify(this.record)
  }

  get record(): Readonly<DeviceInfoModel> {
    return recordOf(this.bench)
  }

  get isThere(): boolean {
    return this.id !== undefined && identify(this.record) === this.id
  }

  /** What was read of a tester that has gone must not reach the next one. */
  private change(changes: Partial<DeviceInfoModel>): void {
    if (!this.isThere) throw new Error('The tester has gone')
    const set = this.bench === 'underTest' ? setPreProdDeviceInfo : setCurrentDeviceInfo
    set({ ...this.record, ...changes })
  }

  /** The date goes with rows that were read: older references count only until then. */
  keepRow(wavelength: Wavelength, row: CalibrationModel | 0): void {
    const { CALIBRATION_850, CALIBRATION_1300, CALIBRATION_1310, CALIBRATION_1550 } = this.record
    const rows = {
      850: CALIBRATION_850 ?? 0,
      1300: CALIBRATION_1300 ?? 0,
      1310: CALIBRATION_1310 ?? 0,
      1550: CALIBRATION_1550 ?? 0,
      [wavelength]: row,
    }
    this.change({
      [`CALIBRATION_${wavelength}`]: row,
      CalibrationDate: newestCalibration(rows),
    })
    setCalibrationDetailInfo({ ...CalibrationDetailInfo, [`Calibration_${wavelength}`]: row })
  }

  /** Counts without light: the second one is for strong amplification. */
  keepDarkCounts({ first, second }: { first?: number; second?: number }): void {
    const { Ref_Voltage = 0 } = this.record
    if (first !== undefined) {
      this.change({ Dark_Volt: bleFormula.darkVoltage(first, Ref_Voltage) })
      setCalibrationDetailInfo({ ...CalibrationDetailInfo, DarkVolADCCount: first })
    }
    if (second !== undefined) {
      this.change({ Dark_Volt_2: bleFormula.darkVoltage_2(second, Ref_Voltage) })
      setCalibrationDetailInfo({ ...CalibrationDetailInfo, DarkVolADCCount_2: second })
    }
  }
}
