// The end faces of a result that were inspected.
import {
  type InspectionRecord,
  type InspectionSet,
  inspectedEnds,
  slotOf,
} from '../storage/inspectionSets'

/** One end face with its record. */
export interface InspectionSlot {
  fiber: number
  end: number
  record: InspectionRecord
}

export const inspectionSlots = (inspections: InspectionSet | undefined): InspectionSlot[] =>
  inspectedEnds.flatMap(([fiber, end]) => {
    const record = inspections?.[slotOf([fiber, end])]
    return record ? { fiber, end, record } : []
  })

export const hasInspectionRecords = (inspections: InspectionSet | undefined): boolean =>
  inspectionSlots(inspections).length > 0
