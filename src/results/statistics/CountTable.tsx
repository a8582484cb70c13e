import type { ReactNode } from 'react'
import { formatDecimalNumber } from '../../i18n/decimals'
import { strings } from '../../i18n/strings'
import type { Slice } from '../../ui/charts/PieChart'

interface CountTableProps {
  slices: readonly Slice[]
  /** Of the ratios. */
  decimals: number
  /** Stands before the name of a slice and shows its colour. */
  swatch: (slice: Slice) => ReactNode
  className?: string
}

/** The figures of a pie. */
export function CountTable({ slices, decimals, swatch, className }: CountTableProps) {
  const total = slices.reduce((sum, { value = 0 }) => sum + value, 0)
  const ratio = (value: number): string =>
    `${formatDecimalNumber(total > 0 ? (value / total) * 100 : 0, decimals)}%`
  return (
    <table className={className}>
      <thead>
        <tr>
          <td />
          <th scope="col">{strings.PieChartModel.COUNTS}</th>
          <th scope="col">{strings.PieChartModel.RATIO}</th>
        </tr>
      </thead>
      <tbody>
        {slices.map(slice => (
          <tr key={slice.name}>
            <th scope="row">
              {swatch(slice)}
              {slice.name}
            </th>
            <td>{slice.value ?? '-'}</td>
            <td>{slice.value === undefined ? '-' : ratio(slice.value)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}
