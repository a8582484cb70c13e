import { type CopperTestResult, isPortResult } from '../core/records'
import { strings } from '../i18n/strings'
import { CopperSummary } from './CopperSummary'
import { CopperTestDetails } from './CopperTestDetails'
import { type ResultTabChoice, ResultViews } from './ResultViews'

/** What was found on a copper cable, or on a live port. */
export function CopperResult({
  result,
  ...choice
}: { result: CopperTestResult } & ResultTabChoice) {
  const { SUMMARY, DETAILS } = strings.SummaryAutoTestScreen
  const details = isPortResult(result) ? undefined : <CopperTestDetails result={result} />
  return (
    <ResultViews
      {...choice}
      views={[
        { value: 'summary', label: SUMMARY, view: <CopperSummary result={result} /> },
        { value: 'loss', label: DETAILS, view: details },
      ]}
    />
  )
}
