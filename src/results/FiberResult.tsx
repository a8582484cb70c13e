import type { ReactElement } from 'react'
import type { TestResultModel } from '../core/records'
import { strings } from '../i18n/strings'
import { Limit_TRC } from '../measurement/jobLimits'
import { FiberLossDetails } from './FiberLossDetails'
import { FiberSummary } from './FiberSummary'
import { type JudgedNetworks, NetworkChoice } from './NetworkChoice'
import { type ResultTabChoice, ResultViews } from './ResultViews'

interface FiberResultProps extends ResultTabChoice {
  result: TestResultModel
  networks: JudgedNetworks
  /** Of a stored result only those applications are known that it carries, if it carries any. */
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
  const isCord = result.ProjectProfileDetail.Limit?.Name === Limit_TRC
  const hasNetworks = !isCord && (isStored || networks.length > 0)
  const judged = <NetworkChoice networks={networks} onlyPass={isStored} />
  return (
    <ResultViews
      {...choice}
      views={[
        { value: 'summary', label: texts.SUMMARY, view: <FiberSummary result={result} /> },
        { value: 'loss', label: texts.LOSS, view: <FiberLossDetails result={result} /> },
        { value: 'network', label: texts.NETWORK, view: hasNetworks ? judged : undefined },
        { value: 'inspection', label: texts.INSPECTION, view: inspection },
      ]}
    />
  )
}
