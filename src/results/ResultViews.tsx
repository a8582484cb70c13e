import type { ReactElement } from 'react'
import { TabbedView } from '../ui/TabStrip'

/** The screen keeps the choice from one result to the next. */
export interface ResultTabChoice {
  tab: ResultTab
  onTab: (tab: ResultTab) => void
}
export type ResultTab = 'summary' | 'loss' | 'length' | 'network' | 'inspection'

interface ResultView {
  value: ResultTab
  label: string
  /** Undefined for what the result does not have. */
  view: ReactElement | undefined
}

/** The same result in several views. Another kind of result may not have the chosen one. */
export function ResultViews({
  views,
  tab,
  onTab,
}: ResultTabChoice & { views: readonly ResultView[] }) {
  const shown = views.filter(({ view }) => view !== undefined)
  const selected = shown.find(({ value }) => value === tab) ?? shown[0]
  return (
    selected && (
      <TabbedView tabs={shown} selected={selected.value} onSelect={onTab}>
        {selected.view}
      </TabbedView>
    )
  )
}
