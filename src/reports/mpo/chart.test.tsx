// @vitest-environment happy-dom
import { renderToStaticMarkup } from 'react-dom/server'
import { beforeEach, expect, test } from 'vitest'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { type ChartSide, chartTicks, generateChartSvg, MpoChartPalette } from './chart'

// `void` hides the return value from vitest, which would take a returned function for a cleanup
// step.
beforeEach(() => void useMemoryPlatform())

// A null counts as 0, and the axis reaches at least 1, so [null] and [0.3, null] share the ticks
// up to 1. Above 4 the step is rounded up to a listed one: 5 / 4 = 1.25 becomes 1.5, and the axis
// ends at 6.
test.each([
  ['nothing', [null], [0, 0.25, 0.5, 0.75, 1]],
  ['all zero', [0, 0], [0, 0.25, 0.5, 0.75, 1]],
  ['a small value', [0.3, null], [0, 0.25, 0.5, 0.75, 1]],
  ['an odd one', [3.14], [0, 0.785, 1.57, 2.355, 3.14]],
  ['more than a hundredth has', [1.001], [0, 0.2525, 0.505, 0.7575, 1.01]],
  ['more than four', [5, 2], [0, 1.5, 3, 4.5, 6]],
  ['tens', [9.3], [0, 2.5, 5, 7.5, 10]],
  ['more tens', [47.3], [0, 12, 24, 36, 48]],
  ['thousands', [4000], [0, 1000, 2000, 3000, 4000]],
])('an axis for %s', (_, values, ticks) => {
  const found = chartTicks(values)
  // The loop below goes through the expected ticks only, so a surplus tick would pass unnoticed
  // without this check.
  expect(found).toHaveLength(5)
  for (const [index, tick] of ticks.entries()) expect(found[index]).toBeCloseTo(tick, 9)
})

const side = (values: (number | null)[], limit: number | null = null): ChartSide => ({
  values,
  limit,
  title: 'Loss',
  titleColor: 'blue',
  color: 'green',
  unit: 'dB',
  decimals: 2,
})

/** Each bar from its axis to its end, with its colour; the limit lines; and the values in words. */
function draw(left: ChartSide, right?: ChartSide) {
  const rows = left.values.map((_, index) => ({ names: [`F${index}`, ''] as const }))
  const box = document.createElement('div')
  box.innerHTML = renderToStaticMarkup(generateChartSvg({ rows, left, right }, 10))
  const numberOf = (element: Element, name: string) => Number(element.getAttribute(name))
  // The first rectangle is the background of the chart, not a bar.
  const [, ...bars] = [...box.querySelectorAll('rect')]
  return {
    bars: bars.map(bar => [
      Math.round(numberOf(bar, 'x')),
      Math.round(numberOf(bar, 'x') + numberOf(bar, 'width')),
      bar.getAttribute('fill'),
    ]),
    limits: [...box.querySelectorAll('.limit')].map(line => Math.round(numberOf(line, 'x1'))),
    values: [...box.querySelectorAll('text')]
      .map(({ textContent }) => textContent)
      .filter(text => text?.endsWith(' dB')),
  }
}

test('bars grow from the middle to both sides, each by its own scale', () => {
  // Both sides begin at 160 and have 90 units. On the left 0.5 of 1 ends at 160 - 45 = 115; on the
  // right 5 of 10 ends at 205.
  const { bars, limits } = draw(side([0.5, 1], 0.75), side([5, 10], 5))
  expect(bars).toEqual([
    [115, 160, 'green'],
    [70, 160, MpoChartPalette.fail],
    [160, 205, 'green'],
    [160, 250, MpoChartPalette.fail],
  ])
  expect(limits).toEqual([93, 205])
})

test('a value at its limit passes, a missing one has no bar, and one below zero only its number', () => {
  // The axis runs from 30 to 250 for 0 to 1, so 0.75 ends at 30 + 165 = 195. The value below zero
  // keeps a rectangle of no width.
  const { bars, limits, values } = draw(side([0.75, 0.7501, null, -0.05], 0.75))
  expect(bars).toEqual([
    [30, 195, 'green'],
    [30, 195, MpoChartPalette.fail],
    [30, 30, 'green'],
  ])
  expect(limits).toEqual([195])
  expect(values).toEqual(['0.75 dB', '0.75 dB', '-0.05 dB'])
})

test('one value far beyond the limit leaves the others and the limit on the chart', () => {
  // 31.25 / 4 is rounded up to a step of 8, so the axis ends at 32 and the limit stands at 30 +
  // 220 * 0.75 / 32, about 35.
  const { bars, limits } = draw(side([0.5, 31.25], 0.75))
  expect(bars).toEqual([
    [30, 33, 'green'],
    [30, 245, MpoChartPalette.fail],
  ])
  expect(limits).toEqual([35])
})
