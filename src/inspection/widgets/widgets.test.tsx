// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { phone, setUpPhone, show } from '../../ui/testFrame'
import { InspectionNavBar } from './InspectionNavBar'
import { StatusBadge } from './icons'
import { JobHeader } from './JobHeader'

setUpPhone()
const nothing = () => {}

test('only a verdict is shown as one', () => {
  show(
    ['PASS', 'FAIL', 'INFO', 'Pass', undefined].map(it => (
      <StatusBadge key={`${it}`} status={it} />
    )),
  )
  const badges = screen.getAllByRole('img').map(badge => badge.getAttribute('aria-label'))
  expect(badges).toEqual(['PASS', 'FAIL', 'INFO', 'INFO', 'INFO'])
})

test('the header says what is missing', () => {
  show(<JobHeader project="Tower" job="Floor 1" />)
  expect(screen.getByTestId('JobHeader').textContent).toBe('Project: TowerJob: Floor 1Label: —')
})

test('results can be saved only where there are any, and the phone leads back', () => {
  const goBack = vi.fn()
  const draw = show(<InspectionNavBar onBack={goBack} onHome={nothing} showSave={false} />)
  expect([phone.lifecycle.pressBack(), goBack.mock.calls.length]).toEqual([true, 1])
  expect(screen.queryByTestId('InspectionSave')).toBeNull()
  draw(<InspectionNavBar onBack={nothing} onHome={nothing} saveEnabled={false} />)
  expect(screen.getByTestId<HTMLButtonElement>('InspectionSave').disabled).toBe(true)
})
