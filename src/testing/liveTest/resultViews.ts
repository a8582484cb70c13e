/** The test screen keeps the choice from one result to the next. */
export interface ResultTabChoice {
  tab: ResultTab
  onTab: (tab: ResultTab) => void
}
export type ResultTab = 'summary' | 'loss' | 'network'

/** Another kind of result may not have the chosen tab. */
export const findTab = (tabs: readonly { value: ResultTab }[], chosen: ResultTab): ResultTab =>
  tabs.some(({ value }) => value === chosen) ? chosen : 'summary'
