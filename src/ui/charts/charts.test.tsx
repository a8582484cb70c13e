// @vitest-environment happy-dom
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { countTicks, roundStep } from './axis'
import { BarChart } from './BarChart'
import { PieChart } from './PieChart'

// For 51 in 5 parts the least step is 11, which is 1.1 tens; the next factor is 2, so the step is
// 20. For 12 the least step is 3, which becomes 5. A largest count of 0 is treated as 1, so the
// axis still has a length.
test.each([
  [0, 5, [0, 1, 2, 3, 4, 5]],
  [7, 5, [0, 2, 4, 6, 8, 10]],
  [12, 5, [0, 5, 10, 15, 20, 25]],
  [51, 5, [0, 20, 40, 60, 80, 100]],
  [5000, 5, [0, 1000, 2000, 3000, 4000, 5000]],
  [1, 1, [0, 1]],
])('an axis for %d tests in %d parts', (largest, segments, ticks) => {
  expect(countTicks(largest, segments)).toEqual(ticks)
})

test('a step can be rounded to finer factors', () => {
  // 1.25 lies between the factors 1.2 and 1.5, and is rounded up.
  expect(roundStep(5 / 4, [1, 1.2, 1.5, 2, 10])).toBe(1.5)
})

/**
 * Goes through the static markup, so the tests see what a report would get, with no effects run.
 */
const draw = (element: React.ReactNode): HTMLElement => {
  const box = document.createElement('div')
  box.innerHTML = renderToStaticMarkup(element)
  return box
}

/**
 * In document order. An absent attribute would be read as 0.
 */
const numbers = (box: HTMLElement, tag: string, name: string): number[] =>
  [...box.querySelectorAll(tag)].map(element => Number(element.getAttribute(name)))

test('bars are as high as their counts', () => {
  const look = { width: 0.4, fill: 'green', edge: 'black' }
  const chart = (
    <BarChart
      labels={['0-1', '1-2', '2-3', '3-4', '4-5']}
      counts={[3, 7, 0, 1, 0]}
      title="Length"
      countTitle="Tests"
      look={look}
    />
  )
  const box = draw(chart)
  // The axis ends at 10 and the plot is 150 pixels high, so each count is worth 15: 3 gives 45 and
  // 7 gives 105.
  expect(numbers(box, 'rect', 'height').map(Math.round)).toEqual([45, 105, 0, 15, 0])
  expect(numbers(box, 'rect', 'x')[0]).toBeCloseTo(83.4)
  expect(numbers(box, 'rect', 'width')[0]).toBeCloseTo(31.2)
  expect(box.firstElementChild?.getAttribute('aria-label')).toBe(
    'Length. 0-1: 3, 1-2: 7, 2-3: 0, 3-4: 1, 4-5: 0',
  )
})

const pieOf = (pass: number, fail: number): HTMLElement =>
  draw(
    <PieChart
      slices={[
        { name: 'Pass', value: pass, color: 'green' },
        { name: 'Fail', value: fail, color: 'red' },
      ]}
    />,
  )

// Paths start at 100,0, the right-hand end. As y grows downwards, a clockwise quarter ends at
// 0,100 and three quarters at 0,-100. A full disc needs two half arcs, because one arc cannot end
// where it starts.
test.each([
  ['a quarter begins on the right and goes clockwise', 1, 3, /^M100,0A100,100,0,0,1,0,100L0,0Z$/],
  ['three quarters take the large arc', 3, 1, /^M100,0A100,100,0,1,1,0,-100L0,0Z$/],
  ['all of them are a full disc', 5, 0, /^M100,0A100,100,0,1,1,-100,0A100,100,0,1,1,100,0Z$/],
])('%s', (_, pass, fail, outline) => {
  const paths = pieOf(pass, fail).querySelectorAll('path')
  expect(paths[0]?.getAttribute('d')).toMatch(outline)
  // A slice of 0 is left out rather than drawn with no area.
  expect(paths).toHaveLength(fail > 0 ? 2 : 1)
})

test('a pie of nothing has no slice, and says so', () => {
  const box = pieOf(0, 0)
  expect(box.querySelector('path')).toBeNull()
  // The label is made from all slices, including those that are not drawn.
  expect(box.firstElementChild?.getAttribute('aria-label')).toBe('Pass: 0, Fail: 0')
})
