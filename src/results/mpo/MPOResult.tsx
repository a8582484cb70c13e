/*
 * Splits an MPO result into views: a summary, losses, lengths, networks and the inspection. The
 * summary takes its rows from the values read for the whole cable and adds the port map, while the
 * loss and length views read the single fibers from the same record. Which view is shown is left
 * to the choice passed through to the shared views component.
 */
import type { ReactElement } from 'react'
import type { MPOTestResult } from '../../core/records'
import { strings } from '../../i18n/strings'
import { SummaryRow, type SummaryRowProps } from '../../ui/SummaryRow'
import summary from '../../ui/summary.module.css'
import { marginLabels } from '../fiberValues'
import { type JudgedNetworks, showNetworks } from '../NetworkChoice'
import { type ResultTabChoice, ResultViews } from '../ResultViews'
import { MPOLengthDetails } from './MPOLengthDetails'
import { MPOLossDetails } from './MPOLossDetails'
import { readMPOCable } from './mpoValues'
import { PortMap } from './PortMap'

/**
 * Labels and values come from separate readers of the same record, and are paired here by
 * wavelength: short with short, long with long. The length carries its own unit, which goes into
 * the label. The test IDs also serve as React keys in the summary, so each must stay unique.
 */
function rowsOf(result: MPOTestResult): SummaryRowProps[] {
  const texts = strings.SummaryAutoTestScreen
  const margins = marginLabels(result)
  const cable = readMPOCable(result)
  return [
    {
      label: strings.home_Autotest.PORTMAPSTATUS,
      value: cable.polarity,
      testID: 'polarityPortMapTestStatus',
      isQuiet: true,
    },
    {
      label: margins.short,
      value: cable.shortMargin,
      testID: 'mrgSWLSummaryTxt',
    },
    {
      label: margins.long,
      value: cable.longMargin,
      testID: 'mrgLWLSummaryTxt',
    },
    {
      label: `${strings.ProfileDetailsScreen.LENGTH} (${cable.length.unit})`,
      value: cable.length,
      testID: 'lenSummaryTxt',
      isQuiet: true,
    },
    { label: texts.DELAY, value: cable.delay, testID: 'delaySummaryTxt', isQuiet: true },
    {
      label: texts.DELAY_SKEW,
      value: cable.delaySkew,
      testID: 'delaySkewSummaryTxt',
      isQuiet: true,
    },
  ]
}

/**
 * What is inherited from the tab choice is not touched here; it is collected as the rest of the
 * props and spread onto the views.
 */
interface MPOResultProps extends ResultTabChoice {
  result: MPOTestResult
  networks: JudgedNetworks
  isStored?: boolean
  /** The end faces, if they were looked at. */
  inspection?: ReactElement
}

const MPOSummary = ({ result }: { result: MPOTestResult }) => (
  <section className={summary.summary} data-testid="MPOResultSummary">
    <dl className={summary.rows}>
      {rowsOf(result).map(row => (
        <SummaryRow key={row.testID} {...row} />
      ))}
    </dl>
    <PortMap result={result} />
  </section>
)

/** What was measured on an MPO cable, over all its fibers. */
export function MPOResult({
  result,
  networks,
  isStored = false,
  inspection,
  ...choice
}: MPOResultProps) {
  const texts = strings.SummaryAutoTestScreen
  // The network view is built on each render, whichever tab is open, and a result counts as not
  // stored unless the caller says so.
  const judged = showNetworks(result, networks, isStored)
  return (
    <ResultViews
      {...choice}
      views={[
        { value: 'summary', label: texts.SUMMARY, view: <MPOSummary result={result} /> },
        { value: 'loss', label: texts.LOSS, view: <MPOLossDetails result={result} /> },
        { value: 'length', label: texts.LENGTH_TAB, view: <MPOLengthDetails result={result} /> },
        { value: 'network', label: texts.NETWORK, view: judged },
        { value: 'inspection', label: texts.INSPECTION, view: inspection },
      ]}
    />
  )
}
