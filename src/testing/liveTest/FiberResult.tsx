import { useState } from 'react'
import type { NetworkResultRow } from '../../core/networkLimits'
import type { TestResultModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { FiberLossDetails } from '../../results/FiberLossDetails'
import { FiberNetwork, type NetworkResult } from '../../results/FiberNetwork'
import { FiberSummary } from '../../results/FiberSummary'
import { TabbedView } from '../../ui/TabStrip'
import { findTab, type ResultTab, type ResultTabChoice } from './resultViews'

/** Each application once, with its first verdict. */
function distinct(results: readonly NetworkResultRow[]): NetworkResult[] {
  const rows = new Map<string, NetworkResult>()
  for (const { Limit_Name, RESULT } of results) {
    if (Limit_Name && !rows.has(Limit_Name)) rows.set(Limit_Name, { Limit_Name, RESULT })
  }
  return [...rows.values()]
}

interface FiberResultProps extends ResultTabChoice {
  result: TestResultModel
  networks: readonly NetworkResultRow[]
  isCord: boolean
}

/** What was measured on a fiber link. */
export function FiberResult({ result, networks, isCord, tab, onTab }: FiberResultProps) {
  const [filter, setFilter] = useState('All')
  const rows = distinct(networks)
  const texts = strings.SummaryAutoTestScreen
  const tabs: { value: ResultTab; label: string }[] = [
    { value: 'summary', label: texts.SUMMARY },
    { value: 'loss', label: texts.LOSS },
  ]
  if (!isCord && rows.length > 0) tabs.push({ value: 'network', label: texts.NETWORK })
  const selected = findTab(tabs, tab)
  return (
    <TabbedView tabs={tabs} selected={selected} onSelect={onTab}>
      {selected === 'summary' && <FiberSummary result={result} />}
      {selected === 'loss' && <FiberLossDetails result={result} />}
      {selected === 'network' && (
        <FiberNetwork
          filterData={rows.filter(({ RESULT }) => filter === 'All' || RESULT === filter)}
          checkRadioForNetwork={setFilter}
          defaultselected={filter}
        />
      )}
    </TabbedView>
  )
}
