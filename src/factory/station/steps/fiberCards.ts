// What the operator reads of a fiber device.
import { getResolvedFiberDeviceType } from '../../../core/kinds'
import { readNumber } from '../../../core/numbers'
import type { PreProductionSetRef } from '../../../core/preProduction'
import type { EndMeasurement } from '../../../core/records'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import type { Side } from '../../../measurement/formulas'
import type { DeviceUnderTest } from '../../deviceUnderTest'
import { type Card, toCells } from '../card'
import { describeRange, isSingleMode, rangeOf } from '../fiberRanges'
import { link, type Setup } from './cabling'

/** As the device tells its wavelengths, in nanometres. */
export function wavelengthTexts(device: DeviceUnderTest): Record<Side, string> {
  const texts = strings.PreProdTestScreen
  if (isSingleMode(device)) {
    return { short: texts.SHORT_WAVELENGTH_SM, long: texts.LONG_WAVELENGTH_SM }
  }
  // The first entry of the resolved pair is taken as the short wavelength and the second as the
  // long one; each fills the placeholder of its text.
  const [short, long] = getResolvedFiberDeviceType({ deviceType: device.FiberDeviceType })
  return {
    short: formatString(texts.SHORT_WAVELENGTH_MM, short),
    long: formatString(texts.LONG_WAVELENGTH_MM, long),
  }
}

/**
 * Compares names, so a copy of the link still reads as dual ended; any other setup reads as
 * loopback.
 */
export const subtitleOf = ({ name }: Setup): string => {
  const { LOOPBACK, DUALENDED } = strings.PreProdTestScreen
  return name === link.name ? DUALENDED : LOOPBACK
}

/**
 * Two decimals, so 0 gives "0.00". A level that cannot be read skips `toFixed` and leaves the cell
 * empty.
 */
const levelOf = (end: EndMeasurement | undefined, side: Side): string =>
  readNumber(side === 'short' ? end?.Loss_ShortWaveLength : end?.Loss_LongWaveLength)?.toFixed(2) ??
  ''

/** The levels that lie outside, by end and wavelength. */
export type OutOfRange = Readonly<Record<'near' | 'far', Readonly<Record<Side, boolean>>>>

/** A column for each wavelength. */
export function toReferenceCard(
  device: DeviceUnderTest,
  setup: Setup,
  reference: PreProductionSetRef,
  out: OutOfRange,
): Card {
  const texts = strings.PreProdTestScreen
  const { near, far } = out
  // The wavelength and its range belong to both ends, so they are marked as soon as one end is
  // out: near.short false and far.short true give any.short true.
  const any = { short: near.short || far.short, long: near.long || far.long }
  // `value` is called once for each wavelength. Rows without `isOut`, such as the counts, mark
  // nothing.
  const row = (
    name: string,
    value: (side: Side) => string | number,
    isOut?: OutOfRange['near'],
  ) => [
    ...toCells([name]),
    ...toCells([value('short')], isOut?.short),
    ...toCells([value('long')], isOut?.long),
  ]
  // Identity decides here, not the name: callers must pass the `link` object itself, since a copy
  // would get no rows for the far end.
  const hasFarEnd = setup === link
  const wavelengths = wavelengthTexts(device)
  const range = (side: Side) => describeRange(rangeOf('SetRefLossconfig', side, device))
  // Takes the two counts first and the side later, as `row` asks for it. Only a missing count
  // becomes empty; a count of 0 is shown.
  const count = (short?: number, long?: number) => (side: Side) =>
    (side === 'short' ? short : long) ?? ''
  const { NearMeasurement, FarMeasurement } = reference
  return {
    title: texts.SET_REFERNCE_DETAILS,
    subtitle: subtitleOf(setup),
    rows: [
      row(texts.WAVELENGTH, side => wavelengths[side], any),
      row(texts.RESULT_MAIN, side => levelOf(NearMeasurement, side), near),
      ...(hasFarEnd ? [row(texts.RESULT_REMOTE, side => levelOf(FarMeasurement, side), far)] : []),
      row(texts.EXPECTED_RANGE, range, any),
      row(texts.ADC_COUNT_MAIN, count(reference.ADC_Count_NearShort, reference.ADC_Count_NearLong)),
      ...(hasFarEnd
        ? [
            row(
              texts.ADC_COUNT_REMOTE,
              count(reference.ADC_Count_FarShort, reference.ADC_Count_FarLong),
            ),
          ]
        : []),
    ],
  }
}
