// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { GuidedTourProvider, TourZone, useGuidedTour } from './GuidedTour'
import { setUpPhone, show } from './testFrame'

setUpPhone()

const save = vi.fn()
// The mock is shared by all tests here, so its calls are cleared before each one.
beforeEach(() => save.mockClear())

/** "Save" appears where "Test" was. */
function Steps() {
  const [isTested, setTested] = useState(false)
  // Both steps use the same button element, so a second tap meant for "Test" would land on "Save".
  const press = isTested ? save : () => setTested(true)
  return (
    <button type="button" onClick={press}>
      {isTested ? 'Save' : 'Test'}
    </button>
  )
}

interface Tap {
  time: number
  clientY?: number
  /** How many clicks the browser has counted; none for a key. */
  detail?: number
  pointerType?: string
}

/**
 * Sends a click with a chosen time and pointer type. Both are defined on the event itself, because
 * the constructor does not take them.
 */
function tap(
  { time, clientY = 700, detail = 1, pointerType = 'touch' }: Tap,
  control = screen.getByRole('button'),
): void {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, clientY, detail })
  Object.defineProperties(event, {
    timeStamp: { value: time },
    pointerType: { value: pointerType },
  })
  fireEvent(control, event)
}

// Times are in milliseconds, after a first tap at 1000. A tap 200 later is ignored, one 600 later
// counts. In the row of three, 1800 is well after the first tap but only 400 after the second, so
// an ignored tap prolongs the wait.
test.each<[string, Tap[], number]>([
  ['a double tap', [{ time: 1200 }], 0],
  ['three quick taps', [{ time: 1400 }, { time: 1800 }], 0],
  ['a double click', [{ time: 1200, detail: 2, pointerType: 'mouse' }], 0],
  ['two taps', [{ time: 1600 }], 1],
  ['two taps in different places', [{ time: 1200, clientY: 500 }], 1],
  ['two clicks', [{ time: 1200, pointerType: 'mouse' }], 1],
  ['a tap and a key', [{ time: 1200, detail: 0 }], 1],
])('what appears in the place of a pressed button, after %s', (_, taps, times) => {
  show(<Steps />)
  tap({ time: 1000 })
  for (const next of taps) tap(next)
  expect(save).toHaveBeenCalledTimes(times)
})

test('a button that stays takes every tap', () => {
  show(
    <button type="button" onClick={save}>
      Next
    </button>,
  )
  // Close in time and place, yet all count, as the button does not change.
  for (const time of [1000, 1100, 1200]) tap({ time })
  expect(save).toHaveBeenCalledTimes(3)
})

test('a control beside one that stays is tapped on purpose, however quickly', () => {
  show(
    <>
      <button type="button">First</button>
      <button type="button" onClick={save}>
        Second
      </button>
    </>,
  )
  const [first, second] = screen.getAllByRole('button')
  // Without layout the document cannot tell what lies at a point. This answer says that the first
  // button is still where it was tapped.
  vi.spyOn(document, 'elementFromPoint').mockReturnValue(first!)
  tap({ time: 1000, clientY: 680 }, first)
  // Only 40 pixels and 200 milliseconds from the first tap, so it counts because the first button
  // stayed.
  tap({ time: 1200, clientY: 720 }, second)
  expect(save).toHaveBeenCalledOnce()
})

function Tour() {
  const tour = useGuidedTour()
  return (
    <>
      <button type="button" onClick={tour.start}>
        Start
      </button>
      {(['TESTERCONNECT', 'PROJECTZONE', 'LOGINTOPHEADER'] as const).map(step => (
        <TourZone key={step} step={step}>
          {step}
        </TourZone>
      ))}
    </>
  )
}

test('the guided tour goes on as quickly as it is tapped', () => {
  show(
    <GuidedTourProvider>
      <Tour />
    </GuidedTourProvider>,
  )
  fireEvent.click(screen.getByText('Start'))
  // Both taps must count, 300 milliseconds apart, for the tour to show the text expected below.
  for (const time of [1000, 1300]) tap({ time }, screen.getByTestId('TourNext'))
  expect(screen.getByRole('status').textContent).toBe('Click here to login.')
})
