import { CopperSummary } from '../../copper/CopperSummary'
import { CopperTestDetails } from '../../copper/CopperTestDetails'
import { measuredLengths } from '../../copper/copperGrading'
import { getValidPairIndexes, preparePairCombinations } from '../../core/copperWiremap'
import { convertLengthToFeet } from '../../core/numbers'
import type { CopperTestResult } from '../../core/records'
import { strings } from '../../i18n/strings'
import { findTab, type ResultTab, type ResultTabChoice, TabbedView } from './TabStrip'

const allPairs = [0, 1, 2, 3]

function Details({ result }: { result: CopperTestResult }) {
  const texts = strings.SummaryAutoTestScreen
  const { Limit: limit, Cable: cable } = result.ProjectProfileDetail
  const tested = getValidPairIndexes(String(cable.PairCombinations ?? ''))
  return (
    <CopperTestDetails
      lengthLimit={limit.isLengthEnabled ? Math.round(convertLengthToFeet(limit.Length)) : '-'}
      resistanceLimit={limit.isResistanceEnabled ? (limit.Resistance ?? '-') : '-'}
      pairs={[texts.PAIR_1_2, texts.PAIR_3_6, texts.PAIR_5_4, texts.PAIR_7_8]}
      pairIndexes={tested.length > 0 ? tested : allPairs}
      lengthResults={result.Length ?? []}
      lengthResultStatus={result.Length_TestStatus ?? []}
      resistanceResults={result.Resistance ?? []}
      resistanceResultStatus={result.Resistance_TestStatus ?? []}
      // On a live line no pair was measured: the tester gives volts in place of ohms.
      mainData={result.isHighVoltage ? undefined : result.Main_Data}
    />
  )
}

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
  const { Length: lengths = [] } = result
  const { Cable: cable } = result.ProjectProfileDetail
  return (
    <TabbedView tabs={tabs} selected={selected} onSelect={onTab}>
      {selected === 'loss' ? (
        <Details result={result} />
      ) : (
        <CopperSummary
          summaryInfo={{
            isPatched: result.isPatched,
            isHighVoltage: result.isHighVoltage,
            isMiswire: result.isMiswire,
            isSplit: result.isSplit,
            isShort: result.isShort,
            isOpen: result.isOpen,
            isCrossover: result.isCrossover,
            remoteId: result.remoteId,
            resistance: result.Resistance,
            length: lengths,
            minimumLength: lengths.length > 0 ? Math.min(...measuredLengths(lengths)) : 0,
            main: result.Main_Data,
            remote: result.Remote_Data,
            short: result.Short_Data,
            type: result.Copper_type,
            expectedMain: preparePairCombinations(String(cable.PairCombinations ?? '')),
            shieldInfo: result.Shielded,
            PoEClassInfo: result.PoEData,
          }}
        />
      )}
    </TabbedView>
  )
}
