// Whether a tested fiber device is a good one, by the ranges of its maker alone.
import type { TestDataInfoModel, TestResultModel } from '../../../core/records'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import type { Side } from '../../../measurement/formulas'
import type { DeviceUnderTest } from '../../deviceUnderTest'
import { type Card, toCells, type ValueCell } from '../card'
import { describeRange, isSingleMode, isTestWithin, type RangeGroup, rangeOf } from '../fiberRanges'
import { link, loop } from './cabling'
import { subtitleOf, wavelengthTexts } from './fiberCards'
import { lossOf } from './testRecord'

interface Judged {
  isPassed: boolean
  card: Card
}

/**
 * The far counts may stay unset, as for a loop. Counts are only shown: the verdict does not depend
 * on them.
 */
interface Counts {
  ADC_Count_NearLong?: number
  ADC_Count_NearShort?: number
  ADC_Count_FarLong?: number
  ADC_Count_FarShort?: number
}

const sides = ['short', 'long'] as const

/** Loss and count of a wavelength, as the device names it. */
function namesOf(device: DeviceUnderTest, side: Side): { loss: string; count: string } {
  const texts = strings.PreProdTestScreen
  if (isSingleMode(device)) {
    return side === 'short'
      ? { loss: texts.LOSS1310, count: texts.ADC_COUNT1310 }
      : { loss: texts.LOSS1550, count: texts.ADC_COUNT1550 }
  }
  // These texts have a placeholder that takes the device's own wavelength text, unlike the
  // single-mode names above, which are used as they are.
  const [loss, count] =
    side === 'short' ? [texts.LOSS850, texts.ADC_COUNT850] : [texts.LOSS1300, texts.ADC_COUNT1300]
  const wavelength = wavelengthTexts(device)[side]
  return { loss: formatString(loss, wavelength), count: formatString(count, wavelength) }
}

/**
 * A loss that is no finite number shows as a dash. Otherwise LossData is shown as recorded, and a
 * loss of 0 stays 0.
 */
const lossText = (detail: TestDataInfoModel | undefined): string | number =>
  Number.isFinite(lossOf(detail)) ? (detail?.LossData ?? '-') : '-'

/** All that a card says of a test: a row, a cell for each end, and the range. */
function judge(
  device: DeviceUnderTest,
  result: TestResultModel,
  counts: Counts,
  ranges: Record<'length' | 'loss', RangeGroup>,
  hasFarEnd: boolean,
): { isPassed: boolean; rows: ValueCell[][] } {
  const texts = strings.PreProdTestScreen
  let isPassed = true
  // Returns the opposite of the range test: true means outside, which is what marks a cell. It
  // also lowers `isPassed`, which `&&=` never raises again: within, outside, within leaves true,
  // false, false.
  const check = (value: number, group: RangeGroup, side: Side): boolean => {
    const isWithin = isTestWithin(value, rangeOf(group, side, device))
    isPassed &&= isWithin
    return !isWithin
  }
  // Drops the cells of the far end where there is none, so that each row has as many cells as the
  // head: three for a cord, four for a link.
  const far = (...cells: ValueCell[]) => (hasFarEnd ? cells : [])

  // Length does not depend on the wavelength, so it is checked once, with the range stored under
  // the short one.
  const isLengthOut = check(Number(result.Length), ranges.length, 'short')
  const lengthRange = describeRange(rangeOf(ranges.length, 'short', device))
  const lengthRow = [
    ...toCells([texts.LENGTH, result.Length], isLengthOut),
    ...far({ text: '-' }),
    ...toCells([lengthRange], isLengthOut),
  ]
  // The delay is shown for information: it has no range and does not go through `check`.
  const delayRow = [
    ...toCells([texts.DELAY, result.Delay]),
    ...far({ text: '-' }),
    ...toCells(['N/A']),
  ]

  // The losses are checked while the rows are built, so this map is part of the verdict and not
  // only of the display.
  const lossRows = sides.map(side => {
    const [nearDetail, farDetail] =
      side === 'short'
        ? [result.F2Short_RM_TestDetail, result.F1Short_MR_TestDetail]
        : [result.F2Long_RM_TestDetail, result.F1Long_MR_TestDetail]
    // The near end reads the F2 details and the far end the F1 details. Swapping them would leave
    // the verdict alike but put the losses in the wrong columns.
    const isNearOut = check(lossOf(nearDetail), ranges.loss, side)
    // Without a far end `check` is not called at all, so a detail that does not exist cannot fail
    // the test.
    const isFarOut = hasFarEnd && check(lossOf(farDetail), ranges.loss, side)
    const isAnyOut = isNearOut || isFarOut
    return [
      ...toCells([namesOf(device, side).loss], isAnyOut),
      ...toCells([lossText(nearDetail)], isNearOut),
      ...far(...toCells([lossText(farDetail)], isFarOut)),
      ...toCells([describeRange(rangeOf(ranges.loss, side, device))], isAnyOut),
    ]
  })
  // Nothing is checked here; the last cell is empty because counts have no expected range, but it
  // keeps the row as wide as the head.
  const countRows = sides.map(side => {
    const [near, distant] =
      side === 'short'
        ? [counts.ADC_Count_NearShort, counts.ADC_Count_FarShort]
        : [counts.ADC_Count_NearLong, counts.ADC_Count_FarLong]
    const cells = [namesOf(device, side).count, near ?? '']
    return [...toCells(cells), ...far({ text: distant ?? '' }), ...toCells([''])]
  })
  // `isPassed` is final only now, after the length and all losses have gone through `check`.
  return { isPassed, rows: [lengthRow, delayRow, ...lossRows, ...countRows] }
}

/** The cord of 2 m, through a loop or as a single fiber. */
export function judgeShortCable(
  device: DeviceUnderTest,
  result: TestResultModel,
  counts: Counts,
  title: string,
): Judged {
  // `as const` keeps the names as literals, so that they fit RangeGroup.
  const ranges = { length: 'AutotestShortlenconfig', loss: 'AutotestShortLossconfig' } as const
  const { isPassed, rows } = judge(device, result, counts, ranges, false)
  const { RESULT_MAIN, EXPECTED_RANGE } = strings.PreProdTestScreen
  const head = ['', RESULT_MAIN, EXPECTED_RANGE]
  return { isPassed, card: { title, subtitle: subtitleOf(loop), head, rows } }
}

/** The cable of 200 m to another tester. */
export function judgeLongCable(
  device: DeviceUnderTest,
  result: TestResultModel,
  counts: Counts,
): Judged {
  const ranges = { length: 'AutotestLonglenconfig', loss: 'AutotestLongLossconfig' } as const
  const { isPassed, rows } = judge(device, result, counts, ranges, true)
  const { RESULT_MAIN, RESULT_REMOTE, EXPECTED_RANGE, AUTOTEST_DETAILS } = strings.PreProdTestScreen
  // The order of the columns must match the cells that `judge` builds: name, near, far, range.
  const head = ['', RESULT_MAIN, RESULT_REMOTE, EXPECTED_RANGE]
  const card = { title: AUTOTEST_DETAILS, subtitle: subtitleOf(link), head, rows }
  return { isPassed, card }
}
