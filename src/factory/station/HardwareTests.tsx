/*
 * Turns the test record of a copper device into a two-column table and shows it in a ResultCard,
 * with the given summary inside; closing and going back do the same.
 */
import type { ReactNode } from 'react'
import { strings } from '../../i18n/strings'
import type { ProductionTests } from './copperDocument'
import { ResultCard } from './ResultCard'

interface HardwareTestsProps {
  document: ProductionTests
  isPassed: boolean
  summary: ReactNode
  onClose: () => void
}

/** All that was tested on a copper device before it came to the station. */
export function HardwareTests({ document, isPassed, summary, onClose }: HardwareTestsProps) {
  const { ALLTESTS, TEST, STATUS } = strings.PreProdTestScreen
  // A record without results gives an empty table. A result counts as passed only if pass is
  // exactly true.
  const rows = (document.test_results ?? []).map(({ test, description, pass }) => [
    { text: test || description || 'Test' },
    { isPassed: pass === true },
  ])
  const card = { title: ALLTESTS, head: [TEST, STATUS], rows }
  return (
    <ResultCard card={card} isPassed={isPassed} onClose={onClose} onBack={onClose}>
      {summary}
    </ResultCard>
  )
}
