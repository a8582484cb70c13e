/*
 * Turns the saved records of a label into tabs and shows the chosen end face with its verdict,
 * limit, picture and details. endFacesOf() builds the list anew on each render, while the
 * component keeps only an index into it. That index is resolved against the current list, so
 * records may come and go without the state being reset. Hiding the overlays is one state, which
 * the button and the picture both switch.
 */
import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { type InspectionSet, inspectedEnds, slotOf } from '../../storage/inspectionSets'
import { Notice } from '../../ui/Notice'
import { T } from '../../ui/theme'
import { StatusBadge } from '../widgets/icons'
import { PillButton } from '../widgets/PillButton'
import { EndFaceVerdict } from './EndFaceVerdict'
import styles from './FiberInspectionResult.module.css'
import { InspectionDetailsDialog } from './InspectionDetailsDialog'
import { InspectionImage } from './InspectionImage'

/**
 * The order of the tabs is that of inspectedEnds, whatever the order in the saved set. An end
 * without a record adds an empty array, which flatMap drops, and a missing set gives an empty
 * list.
 */
const endFacesOf = (inspection: InspectionSet | null | undefined) =>
  inspectedEnds.flatMap(end => {
    const record = inspection?.[slotOf(end)]
    if (!record) return []
    const [fiber, side] = end
    // There are only two outcomes here: INFO, or a record without a verdict, counts as FAIL.
    const status: 'PASS' | 'FAIL' = record.verdict?.overall === 'PASS' ? 'PASS' : 'FAIL'
    return {
      key: slotOf(end),
      fiber: record.FiberNo ?? fiber,
      end: record.FiberEnd ?? side,
      status,
      record,
    }
  })

type EndFace = ReturnType<typeof endFacesOf>[number]

interface EndFaceTabsProps {
  endFaces: readonly EndFace[]
  /**
   * Must be an element of endFaces itself, because the selected tab is found by identity and an
   * equal copy would match none.
   */
  shown: EndFace
  /**
   * Gets the position in endFaces, not the number of the fiber.
   */
  onChoose: (index: number) => void
}

const EndFaceTabs = ({ endFaces, shown, onChoose }: EndFaceTabsProps) => {
  const texts = strings.SummaryAutoTestScreen
  return (
    <div role="tablist" className={styles.tabs}>
      {endFaces.map((endFace, index) => (
        <button
          key={endFace.key}
          type="button"
          role="tab"
          aria-selected={endFace === shown}
          onClick={() => onChoose(index)}
          data-testid="EndFaceTab"
        >
          <StatusBadge status={endFace.status} size={16} />
          <span>{`${texts.INSPECTION_FIBER} ${endFace.fiber}`}</span>
          <span>{`${texts.INSPECTION_END} ${endFace.end}`}</span>
        </button>
      ))}
    </div>
  )
}

interface FiberInspectionResultProps {
  inspectionData: InspectionSet | null | undefined
  /** The records are still being read. */
  loading?: boolean
}

/** The end faces of a label as they were saved, one at a time. */
export function FiberInspectionResult({
  inspectionData,
  loading = false,
}: FiberInspectionResultProps) {
  // An index, not a record, since the end faces are new objects on each render.
  const [chosen, setChosen] = useState(0)
  const [showOverlays, setShowOverlays] = useState(true)
  const [hasDetails, setDetails] = useState(false)
  // Stays below the calls of useState, which React needs in the same order on each render.
  if (loading) return <Notice isBusy text={strings.TestResults.LOADING} />
  const endFaces = endFacesOf(inspectionData)
  // With index 1 chosen and one end face left, endFaces[1] is undefined and the last one is taken.
  // Only an empty list leaves nothing to show.
  const shown = endFaces[chosen] ?? endFaces.at(-1)
  if (!shown) return null
  const { INSPECTION_PROBE, INSPECTION_LIMIT, INSPECTION_DETAILS, INSPECTION_OVERLAY } =
    strings.SummaryAutoTestScreen
  const { record, status } = shown
  const limit = record.standard?.limitProfile
  // Shared by the button and the picture, so both act on the same state.
  const toggleOverlays = () => setShowOverlays(!showOverlays)
  return (
    <section className={styles.inspection} data-testid="FiberInspectionResult">
      <EndFaceTabs endFaces={endFaces} shown={shown} onChoose={setChosen} />
      {record.probeSsid && <p style={T.small}>{`${INSPECTION_PROBE}: ${record.probeSsid}`}</p>}
      <EndFaceVerdict
        record={record}
        status={status}
        word={status === 'PASS' ? strings.TestResults.PASS : strings.TestResults.FAIL}
        hasContactZone={record.fiber?.contactZoneFullyVisible === true}
      />
      {limit && (
        <p style={T.body}>
          <b>{INSPECTION_LIMIT}</b> {limit}
        </p>
      )}
      <div className={styles.buttons}>
        <PillButton
          label={INSPECTION_DETAILS}
          onPress={() => setDetails(true)}
          disabled={!record.details}
          testID="InspectionDetails"
        />
        <PillButton
          label={INSPECTION_OVERLAY}
          onPress={toggleOverlays}
          inactive={!showOverlays}
          testID="InspectionOverlay"
        />
      </div>
      <InspectionImage record={record} showOverlays={showOverlays} onPress={toggleOverlays} />
      <InspectionDetailsDialog
        details={record.details}
        overall={record.verdict?.overall}
        visible={hasDetails}
        onClose={() => setDetails(false)}
      />
    </section>
  )
}
