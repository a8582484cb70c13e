// Within which limits readings and dark voltages are sound. They are kept up outside the app.
import { CloudDatabaseError } from '../../../platform/documentStore'
import { openMakersCloud } from '../../makersCloud'
import type { BenchTexts } from './benchTexts'
import { findField, getDeviceNumber } from './deviceNumber'
import type { CalibrationWavelength, MPOCalibrationRange } from './referenceReadings'

const COLLECTION = 'mpoCalibrationRange'
/**
 * The keys are what `readRange` accepts, the values the document ids in the collection. The ids
 * must match the cloud to the letter, uneven capitals included.
 */
const documents = {
  1310: 'shortWavelength-1310',
  1550: 'longWaveLength-1550',
  dark: 'darkVoltage',
} as const

type RangeTexts = Pick<BenchTexts, 'RANGE_CONFIG_MISSING' | 'RANGE_PERMISSION_DENIED'>

/**
 * Resolves with both limits or rejects, so callers need not handle half a range. A refused read
 * and a missing document get a text for the user; other errors pass through unchanged.
 */
async function readRange(
  of: keyof typeof documents,
  texts: RangeTexts,
  keepsNul = false,
): Promise<MPOCalibrationRange> {
  const id = documents[of]
  const found = await openMakersCloud()
    .read(COLLECTION, id)
    .catch(error => {
      // The code tells a refusal from, say, a lost connection, for which a message about
      // permissions would mislead.
      const isDenied = error instanceof CloudDatabaseError && error.code === 'permission-denied'
      throw isDenied ? new Error(texts.RANGE_PERMISSION_DENIED) : error
    })
  if (!found) throw new Error(texts.RANGE_CONFIG_MISSING)
  // Several spellings of the field are accepted, as the documents are edited by hand outside the
  // app's control. `keepsNul` is passed on to `getDeviceNumber` for both limits alike.
  const minLimit = getDeviceNumber(findField(found, ['min', 'minimum', 'minlimit']), { keepsNul })
  const maxLimit = getDeviceNumber(findField(found, ['max', 'maximum', 'maxlimit']), { keepsNul })
  // Tests for undefined, so a limit of 0 is valid. The id in the message tells which document
  // lacks a limit.
  if (minLimit === undefined || maxLimit === undefined) {
    throw new Error(`${texts.RANGE_CONFIG_MISSING} (${id})`)
  }
  return { minLimit, maxLimit }
}

export type WavelengthRanges = Readonly<Record<CalibrationWavelength, MPOCalibrationRange>>

/** dBm that a golden device may measure. */
export async function fetchMPOCalibrationRanges(texts: RangeTexts): Promise<WavelengthRanges> {
  // Both are read at the same time, and if either fails the whole call rejects: readings of one
  // wavelength are not checked while the other has no range.
  const [short, long] = await Promise.all([readRange(1310, texts), readRange(1550, texts)])
  return { 1310: short, 1550: long }
}

/** Counts of a tester without light. */
export const fetchMPODarkVoltageRange = (
  texts: RangeTexts,
  keepsNul?: boolean,
): Promise<MPOCalibrationRange> => readRange('dark', texts, keepsNul)
