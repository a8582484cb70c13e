import type { ReactElement } from 'react'
import type { TestResultModel } from '../core/records'
import { strings } from '../i18n/strings'
import { FiberLossDetails } from './FiberLossDetails'
import { FiberSummary } from './FiberSummary'
import { type JudgedNetworks, showNetworks } from './NetworkChoice'
import { type ResultTabChoice, ResultViews } from './ResultViews'

interface FiberResultProps extends ResultTabChoice {
  result: TestResultModel
  networks: JudgedNetworks
  isStored?: boolean
  /** The end faces, if they were looked at. */
  inspection?: ReactElement
}

/** What was measured on a fiber link. */
export function FiberResult({
  result,
  networks,
  isStored = false,
  inspection,
  ...choice
}: FiberResultProps) {
  const texts = strings.SummaryAutoTestScreen
  const judged = showNetworks(result, networks, isStored)
  return (
    <ResultViews
      {...choice}
      views={[
        { value: 'summary', label: texts.SUMMARY, view: <FiberSummary result={result} /> },
        { value: 'loss', label: texts.LOSS, view: <FiberLossDetails result={result} /> },
        { value: 'network', label: texts.NETWORK, view: judged },
        { value: 'inspection', label: texts.INSPECTION, view: inspection },
      ]}
    />
  )
}
