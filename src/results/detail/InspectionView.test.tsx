// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { setUpPhone, show } from '../../ui/testFrame'
import { InspectionView } from './InspectionView'

setUpPhone()

test('a zone can be judged more than once, by criteria that nobody has named', () => {
  // React reports duplicate keys through console.error, so two rows titled "Zone A" would be
  // noticed here if the title alone were their key.
  const log = vi.spyOn(console, 'error')
  const zoneTable = [
    { zone: 'A', count: 2, result: 'FAIL' },
    { zone: 'A', count: 0, result: 'PASS' },
  ]
  show(<InspectionView inspection={{ Data_1_1: { details: { zoneTable } } }} />)
  const rows = screen.getAllByRole('row').map(row => row.textContent)
  // The first two rows are the column heads and the overall result.
  expect(rows.slice(2)).toEqual(['Zone A2Fail', 'Zone A0Pass'])
  expect(log).not.toHaveBeenCalled()
})
