import { useState } from 'react'
import type { TestResultModel } from '../../core/records'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { getMeasuredConnection } from '../../results/ConnectionPicture'
import { FiberLossDetails } from '../../results/FiberLossDetails'
import { FiberNetwork } from '../../results/FiberNetwork'
import { FiberSummary } from '../../results/FiberSummary'
import { buildFiberLossRows, smallestMargin } from '../../results/fiberLossRows'
import { getWavelengthTexts, isMultimodeJob } from './fiberWavelengths'
import { findTab, type ResultTab, type ResultTabChoice, TabbedView } from './TabStrip'

/** Each application once, with its first verdict. */
function useNetworkRows() {
  const results = useAppSelector(state => state.networkMasterAndResultInfo.networkResultList)
  const rows = new Map<string, { Limit_Name: string; RESULT: string }>()
  for (const { Limit_Name, RESULT } of results) {
    if (Limit_Name && !rows.has(Limit_Name)) rows.set(Limit_Name, { Limit_Name, RESULT })
  }
  return [...rows.values()]
}

interface FiberResultProps extends ResultTabChoice {
  result: TestResultModel
  isCord: boolean
}

/** What was measured on a fiber link. */
export function FiberResult({ result, isCord, tab, onTab }: FiberResultProps) {
  const [filter, setFilter] = useState('All')
  const networks = useNetworkRows()
  const texts = strings.SummaryAutoTestScreen
  const job = result.ProjectProfileDetail
  const { margins, choices } = getWavelengthTexts(job)
  const rows = buildFiberLossRows(result, job.Configuration, job.TestOption)
  const tabs: { value: ResultTab; label: string }[] = [
    { value: 'summary', label: texts.SUMMARY },
    { value: 'loss', label: texts.LOSS },
  ]
  if (!isCord && networks.length > 0) tabs.push({ value: 'network', label: texts.NETWORK })
  const selected = findTab(tabs, tab)
  return (
    <TabbedView tabs={tabs} selected={selected} onSelect={onTab}>
      {selected === 'summary' && (
        <FiberSummary
          marginW1={margins[0]}
          marginW2={margins[1]}
          marginShortWLVal={smallestMargin(rows, 'short')}
          marginLongWLVal={smallestMargin(rows, 'long')}
          lengthValue={result.Length ?? 0}
          delayValue={result.Delay ?? 0}
          configuration={job.Configuration}
          cableType={job.Cable?.CableType ?? ''}
          limitName={job.Limit?.Name ?? ''}
        />
      )}
      {selected === 'loss' && (
        <FiberLossDetails
          radioDataList={choices}
          fiberLossData={rows}
          connectionStatus={getMeasuredConnection({
            configuration: job.Configuration,
            isMultimode: isMultimodeJob(job),
          })}
        />
      )}
      {selected === 'network' && (
        <FiberNetwork
          filterData={networks.filter(({ RESULT }) => filter === 'All' || RESULT === filter)}
          checkRadioForNetwork={setFilter}
          defaultselected={filter}
        />
      )}
    </TabbedView>
  )
}
