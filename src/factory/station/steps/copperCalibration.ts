import { logError, toJson } from '../../../core/log'
import { ToastService, ToastTime } from '../../../core/toastService'
import { strings } from '../../../i18n/strings'
import { toCells } from '../card'
import { type CopperRanges, copperPairs, isWithin } from '../copperRanges'
import { nameOfPair } from '../pairNames'
import type { Step, Verdict } from '../station'
import { isCopperTestOffered } from './copperOffer'

/** Four for each of the eight readings. */
const DIGITS = 32

/**
 * Counts of the four pairs, each without a resistor and with one of 200 ohms. The low byte of a reading
 * comes first.
 */
export function parseCalibrationData(text: unknown): number[] | undefined {
  if (typeof text !== 'string' || text.length < DIGITS) return undefined
  const readings = text.slice(0, DIGITS).match(/..../g) ?? []
  return readings.map(digits => Number.parseInt(digits.slice(2) + digits.slice(0, 2), 16))
}

export function judgeCalibration(text: unknown, ranges: CopperRanges['calibration']) {
  const readings = parseCalibrationData(text)
  const pairs = copperPairs.map((pair, index) => {
    const open = readings?.[2 * index] ?? 0
    const loaded = readings?.[2 * index + 1] ?? 0
    return {
      name: nameOfPair(pair),
      '0_ohm': open,
      '200_ohm': loaded,
      '0_ohm_pass': isWithin(open, ranges['0_ohm']),
      '200_ohm_pass': isWithin(loaded, ranges['200_ohm']),
    }
  })
  const isPassed =
    readings !== undefined && pairs.every(pair => pair['0_ohm_pass'] && pair['200_ohm_pass'])
  return { isPassed, pairs, isReadable: readings !== undefined }
}

function toVerdict({ isPassed, pairs, isReadable }: ReturnType<typeof judgeCalibration>): Verdict {
  const { CALIBRATION_DETAILS, OHMS_0, OHMS_200 } = strings.PreProdTestScreen
  const rows = pairs.map(pair => [
    ...toCells([pair.name]),
    ...(isReadable ? toCells([pair['0_ohm']], !pair['0_ohm_pass']) : []),
    ...(isReadable ? toCells([pair['200_ohm']], !pair['200_ohm_pass']) : []),
  ])
  const card = { title: CALIBRATION_DETAILS, head: ['', OHMS_0, OHMS_200], rows }
  return { isPassed, card }
}

/** Compares the calibration that the device keeps with what the maker allows. */
export const copperCalibration: Step = {
  name: 'copperCalibration',
  label: () => strings.PreProdTestScreen.CALIBRATIONTEST,
  isOffered: station => isCopperTestOffered('calibrationTest', station),
  async run({ tester, task, station: { configuration, document } }) {
    const { calibration } = configuration.state.read().copper!.ranges
    try {
      const text = await task.answer(tester.getCalibration())
      const judged = judgeCalibration(text, calibration)
      document.write('calibration_test', {
        status: judged.isPassed ? 'PASS' : 'FAIL',
        performed: true,
        raw_data: text,
        pairs: judged.pairs,
      })
      return toVerdict(judged)
    } catch (error) {
      logError(`The calibration of the device is not read | ${toJson(error)}`)
      const failed = strings.Toast.COPPERTESTDETAILSFAILED
      ToastService.show(failed, 'error', ToastTime.LONG)
      const content = { status: 'FAIL', performed: true, raw_data: null, pairs: [] } as const
      document.write('calibration_test', content)
      return toVerdict(judgeCalibration(undefined, calibration))
    }
  },
}
