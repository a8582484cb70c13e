/*
 * Shows the test record that a copper device brings to the station, and below it the steps it
 * still has to go through. The parts get the same station and each follows station.document.state
 * by itself, so loading, a missing record and a new one show up without values being passed down.
 * The counts appear twice: on the page, and inside the list of all tests that HardwareRows opens.
 */
import { useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Section } from '../../ui/Section'
import { Spinner } from '../../ui/Spinner'
import styles from './CopperView.module.css'
import { HardwareTests } from './HardwareTests'
import { BenchRow, StepRows } from './StepRow'
import type { Station } from './station'
import { copperSteps } from './steps'

interface StationProps {
  station: Station
}

/** Whether the device came to the station with all tests passed. */
function OverallStatus({ station }: StationProps) {
  // There are three outcomes: a spinner while loading, only the title when there is no document,
  // and otherwise a sign with its word. Without a document data-passed is left off as well, so
  // "not known" is not styled as failed.
  const { isLoading, document, isValid } = useLiveValue(station.document.state)
  const { OVERALLTESTSTATUS, PASS, FAIL } = strings.PreProdTestScreen
  const sign = isValid ? IMAGE_CONSTANT.Pass_Circle : IMAGE_CONSTANT.Fail_Circle
  return (
    <header className={styles.status} data-passed={document && isValid}>
      <h2>{OVERALLTESTSTATUS}</h2>
      {isLoading ? (
        <Spinner />
      ) : (
        document && (
          <strong data-testid="OverallStatus">
            <Picture source={sign} size={20} />
            {isValid ? PASS : FAIL}
          </strong>
        )
      )}
    </header>
  )
}

/**
 * These are the keys of the summary, and their order must match the labels in Summary, which are
 * paired with them by index.
 */
const counts = ['passed', 'failed', 'skipped', 'not_run'] as const

function Summary({ station }: StationProps) {
  // A count that is missing reads as 0: a summary with only passed 12 and failed 1 shows 12, 1, 0
  // and 0.
  const summary = useLiveValue(station.document.state, ({ document }) => document?.summary)
  const { TOTALPASSED, TOTALFAILED, TOTALSKIPPED, TOTALNOTRUN } = strings.PreProdTestScreen
  const labels = [TOTALPASSED, TOTALFAILED, TOTALSKIPPED, TOTALNOTRUN]
  return (
    <p className={styles.summary} data-testid="HardwareSummary">
      {counts.map((name, index) => (
        <span key={name} data-count={name}>{`${labels[index]}: ${summary?.[name] ?? 0}`}</span>
      ))}
    </p>
  )
}

function HardwareRows({ station }: StationProps) {
  const [isOpen, setOpen] = useState(false)
  const { isLoading, document, isValid } = useLiveValue(station.document.state)
  // Found by its test name, not by position. If the record has no such test, isPassed stays
  // undefined, which is different from the false of a failed one, and the label falls back to the
  // general text.
  const charger = document?.test_results?.find(({ test }) => test === 'charger_status')
  const { VIEWALLTESTS, CHARGERSTATUS } = strings.PreProdTestScreen
  return (
    <>
      <BenchRow
        label={VIEWALLTESTS}
        isPassed={document && isValid}
        isRunning={isLoading}
        isDisabled={!document}
        onPress={() => setOpen(true)}
        testID="AllTests"
      />
      <BenchRow
        label={charger?.description || CHARGERSTATUS}
        isPassed={charger && charger.pass === true}
        isRunning={isLoading}
        isDisabled
        testID="ChargerStatus"
      />
      {isOpen && document && (
        <HardwareTests
          document={document}
          isPassed={isValid}
          summary={<Summary station={station} />}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  )
}

/** What a copper device has behind it, and what it still goes through. */
export function CopperView({ station }: StationProps) {
  // Without a document the summary would show four zeros, as if tests had been counted, so it is
  // left out.
  const hasDocument = useLiveValue(station.document.state, ({ document }) => Boolean(document))
  return (
    <Section>
      <OverallStatus station={station} />
      {hasDocument && <Summary station={station} />}
      <div className={styles.rows}>
        <HardwareRows station={station} />
        <StepRows station={station} steps={copperSteps} />
      </div>
    </Section>
  )
}
