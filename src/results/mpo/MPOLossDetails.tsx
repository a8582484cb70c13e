import { useMemo, useState } from 'react'
import { RadioValue, Status } from '../../core/constants'
import type { MPOTestResult, TestDataInfoModel } from '../../core/records'
import { createLossCell, type FiberLossCell } from '../fiberValues'
import { LossTable } from '../LossTable'
import { WavelengthChoice } from '../WavelengthChoice'
import { type FiberFigures, readFibers } from './fiberFigures'
import { MPOFiberNumberSelector } from './MPOFiberNumberSelector'
import { directions, MPOLossGraph } from './MPOLossGraph'
import { useChosenFiber } from './useChosenFiber'

/** "M3 - R5" */
const nameEnds = ({ main, remote }: FiberFigures, index: number): string =>
  `M${main} - R${remote || index + 1}`

/** One fiber in one direction. */
function readCell(detail?: TestDataInfoModel, fiber?: FiberFigures): FiberLossCell {
  if (!detail || !fiber?.isDark) return createLossCell(detail)
  // Without light there is only noise to be compared with the limit.
  const cell = createLossCell({ ...detail, LossData: '-', Margin: '-' })
  // The record leaves the verdict to the map of the cable, which may expect a fiber there.
  return fiber.isMisled ? { ...cell, result: Status.FAIL } : cell
}

/** What one fiber of an MPO cable lost at the chosen wavelength, above the losses of all. */
export function MPOLossDetails({ result }: { result: MPOTestResult }) {
  const [wavelength, setWavelength] = useState<RadioValue>(RadioValue.VALUEONE)
  const slot = wavelength === RadioValue.VALUETWO ? 'longData' : 'shortData'
  const fibers = useMemo(() => readFibers(result), [result])
  const { chosen, choose, chooseInGraph, view } = useChosenFiber(fibers.length)
  const data = result.fiberResults?.[chosen]?.lossLimitMarginData
  return (
    <section ref={view} data-testid="MPOLossDetails">
      <WavelengthChoice result={result} selected={wavelength} onSelect={setWavelength} />
      <LossTable
        title={
          <MPOFiberNumberSelector
            labels={fibers.map(nameEnds)}
            selected={chosen}
            onSelect={choose}
          />
        }
        columns={directions.map(({ way, title }) => ({
          label: title,
          cell: readCell(data?.[way]?.[slot], fibers[chosen]),
        }))}
        unit="dB"
      />
      <MPOLossGraph fibers={fibers} slot={slot} selected={chosen} onSelect={chooseInGraph} />
    </section>
  )
}
