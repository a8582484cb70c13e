/*
 * Chooses the view for a stored result by its kind and keeps the open tab for it. Fiber and MPO
 * views also get the networks and the end faces; a copper view gets neither.
 */
import { type ReactElement, useMemo, useState } from 'react'
import { useAppSelector } from '../../core/store'
import { CopperResult } from '../CopperResult'
import { FiberResult } from '../FiberResult'
import { MPOResult } from '../mpo/MPOResult'
import type { ResultTab } from '../ResultViews'
import { networksOf, type ShownResult } from './shownResult'

interface StoredResultProps {
  shown: ShownResult
  /** The end faces, if they were looked at. */
  inspection?: ReactElement
}

/** The views in which the result was seen when it was measured. */
export function StoredResult({ shown, inspection }: StoredResultProps) {
  const [tab, onTab] = useState<ResultTab>('summary')
  const limits = useAppSelector(state => state.networkMasterAndResultInfo.networkMasterDataList)
  // Hooks must run in the same order on each render, so this stands before the early return for
  // copper and gives it an empty list. The networks are worked out again when the result or the
  // stored limits change.
  const networks = useMemo(
    () => (shown.kind === 'copper' ? [] : networksOf(shown.result, limits)),
    [shown, limits],
  )
  const choice = { tab, onTab }
  if (shown.kind === 'copper') return <CopperResult result={shown.result} {...choice} />
  const views = { networks, inspection, ...choice }
  if (shown.kind === 'mpo') return <MPOResult result={shown.result} isStored {...views} />
  return <FiberResult result={shown.result} isStored {...views} />
}
