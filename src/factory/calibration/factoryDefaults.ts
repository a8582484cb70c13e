import { FiberDeviceType } from '../../core/constants'
import type { Wavelength } from './calibratedDevice'

/** What the power meter counted of a light source, and the dBm of that. */
type Calibrated = readonly [count: number, power: number]

/** The count without light that new testers begin with. */
export const DEFAULT_DARK_COUNT = 2979

/** What new testers begin with, by their type. Other types have none. */
export const defaultRows: Partial<Record<number, Record<Wavelength, Calibrated>>> = {
  [FiberDeviceType.MM]: {
    850: [5935, -17.28],
    1300: [7852, -20.64],
    1310: [14278, -17.01],
    1550: [13085, -17.82],
  },
  [FiberDeviceType.SM]: {
    850: [3110, -17.28],
    1300: [3154, -20.64],
    1310: [15135, -1],
    1550: [14761, -1.5],
  },
  [FiberDeviceType.AT]: {
    850: [10477, 1.77],
    1300: [5612, -1],
    1310: [15469, 0.23],
    1550: [14164, -1.41],
  },
}
