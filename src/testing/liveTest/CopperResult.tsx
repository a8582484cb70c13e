import { CopperSummary } from '../../copper/CopperSummary'
import { CopperTestDetails } from '../../copper/CopperTestDetails'
import type { CopperTestResult } from '../../core/records'
import { strings } from '../../i18n/strings'
import { TabbedView } from '../../ui/TabStrip'
import { findTab, type ResultTab, type ResultTabChoice } from './resultViews'

/** What was found on a copper cable, or on a live port. */
export function CopperResult({
  result,
  tab,
  onTab,
}: { result: CopperTestResult } & ResultTabChoice) {
  const texts = strings.SummaryAutoTestScreen
  const tabs: { value: ResultTab; label: string }[] = [{ value: 'summary', label: texts.SUMMARY }]
  if (!result.PoEData) tabs.push({ value: 'loss', label: texts.DETAILS })
  const selected = findTab(tabs, tab)
  return (
    <TabbedView tabs={tabs} selected={selected} onSelect={onTab}>
      {selected === 'loss' ? (
        <CopperTestDetails result={result} />
      ) : (
        <CopperSummary result={result} />
      )}
    </TabbedView>
  )
}
