// Which charts an MPO result has, and what each of them shows.
import { formatDecimalNumber } from '../../i18n/decimals'
import { strings } from '../../i18n/strings'
import { failsAt } from '../../results/mpo/fiberFigures'
import { type ChartRow, type ChartSide, type ChartSvgOptions, MpoChartPalette } from './chart'
import type { MpoFiber, MpoReportStatistics } from './figures'

const { barColor, pass, sectionBlue } = MpoChartPalette

/** The first fiber is the lowest row. */
const fromTop = <T>(fibers: readonly MpoFiber[], read: (fiber: MpoFiber) => T): T[] =>
  fibers.map(read).reverse()

/** A fiber with a fault has a red name. */
const rowsOf = (
  fibers: readonly MpoFiber[],
  hasFailed: (fiber: MpoFiber) => boolean = () => false,
): ChartRow[] =>
  fromTop(fibers, fiber => ({
    names: fiber.names,
    isFail: fiber.isMisled || hasFailed(fiber),
  }))

/**
 * No limit gives undefined, not an empty label, so the chart draws no legend and frameHeight keeps
 * no space for one. The test is for null, so a limit of 0 is still written out.
 */
const limitText = (limit: number | null, unit: string): string | undefined =>
  limit === null
    ? undefined
    : `${strings.PDFHEADERS.MPO_LimitLabel}${formatDecimalNumber(limit, 2)} ${unit}`

/**
 * Rows and values both go through fromTop, because the chart matches them by index alone.
 * Reversing just one would put the bars beside the wrong fibers.
 */
export function lossChart(
  { fibers, limits }: MpoReportStatistics,
  slot: 'shortData' | 'longData',
): ChartSvgOptions {
  const { MPO_LossUnit, WL1310, WL1550, WLUnit } = strings.PDFHEADERS
  // One limit serves both sides: the largest that readMpoStatistics found for this slot over all
  // fibers and both ways.
  const limit = limits[slot]
  const side = (title: string, way: 'main' | 'remote'): ChartSide => ({
    values: fromTop(fibers, ({ losses }) => losses[way][slot]),
    title,
    titleColor: sectionBlue,
    color: pass,
    unit: 'dB',
    decimals: 2,
    limit,
  })
  // A name turns red by failsAt or a misled fiber, while a bar turns red by comparing its value
  // with the limit of its side.
  return {
    rows: rowsOf(fibers, fiber => failsAt(fiber, slot)),
    title: `${slot === 'shortData' ? WL1310 : WL1550} ${WLUnit}`,
    axisTitle: MPO_LossUnit,
    left: side('M ← R', 'remote'),
    right: side('M → R', 'main'),
    limitText: limitText(limit, 'dB'),
  }
}

/**
 * Each side has its own unit and scale. Either limit may be missing: the legend then names the
 * other, and with neither it is left out.
 */
export function lengthDelayChart({
  fibers,
  lengthLimit,
  delayLimit,
}: MpoReportStatistics): ChartSvgOptions {
  const { MPO_DelayUnit, MPO_LengthUnit } = strings.PDFHEADERS
  // No fault test is passed here, so a bar beyond its limit turns red but its fiber's name does
  // not, unless the fiber is misled.
  return {
    rows: rowsOf(fibers),
    left: {
      values: fromTop(fibers, ({ delay }) => delay),
      title: MPO_DelayUnit,
      titleColor: barColor,
      color: barColor,
      unit: 'ns',
      decimals: 1,
      limit: delayLimit,
    },
    right: {
      values: fromTop(fibers, ({ length }) => length),
      title: MPO_LengthUnit,
      titleColor: pass,
      color: pass,
      unit: 'm',
      decimals: 1,
      limit: lengthLimit,
    },
    limitText:
      [limitText(delayLimit, 'ns'), limitText(lengthLimit, 'm')].filter(Boolean).join(', ') ||
      undefined,
  }
}

export function delaySkewChart({ fibers, worstDelaySkew }: MpoReportStatistics): ChartSvgOptions {
  const { limit } = worstDelaySkew
  // Without a right side the bars start at the left edge and have the whole width.
  return {
    rows: rowsOf(fibers),
    left: {
      values: fromTop(fibers, ({ delaySkew }) => delaySkew),
      title: strings.PDFHEADERS.MPO_DelaySkewUnit,
      titleColor: pass,
      color: pass,
      unit: 'ns',
      decimals: 2,
      limit,
    },
    limitText: limitText(limit, 'ns'),
  }
}
