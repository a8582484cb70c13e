import { isCopperResult, isMPOResult } from '../../core/records'
import { FiberInspectionResult } from '../../inspection/endFaces/FiberInspectionResult'
import { CopperResult } from '../../results/CopperResult'
import { FiberResult } from '../../results/FiberResult'
import { MPOResult } from '../../results/mpo/MPOResult'
import type { ResultTabChoice } from '../../results/ResultViews'
import { ResultTabs } from './ResultTabs'
import type { Outcome } from './testOutcome'

interface OutcomeViewProps extends ResultTabChoice {
  outcome: Outcome
  /** Shows another one of the results. */
  onSelect: (index: number) => void
}

/** What a test has found. */
export function OutcomeView({ outcome, onSelect, ...choice }: OutcomeViewProps) {
  const record = outcome.records[outcome.shown]
  const inspection = outcome.inspections[outcome.shown]
  if (!record) return null
  const views = {
    ...choice,
    networks: outcome.networks,
    inspection: inspection && <FiberInspectionResult key={record.ID} inspectionData={inspection} />,
  }
  return (
    <>
      <ResultTabs outcome={outcome} onSelect={onSelect} />
      {isCopperResult(record) ? (
        <CopperResult result={record} {...choice} />
      ) : isMPOResult(record) ? (
        <MPOResult result={record} {...views} />
      ) : (
        <FiberResult result={record} {...views} />
      )}
    </>
  )
}
