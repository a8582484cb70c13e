import { platform } from '../../platform/platform'
import type { ResultPath } from '../../repositories/jobFiles'
import { type InspectionSet, inspectedEnds, slotOf } from '../../storage/inspectionSets'
import { StorageManager } from '../../storage/storageManager'

/** What the phone's own module tells of a result has no pictures; the file of the result has them. */
export async function withImages(
  inspections: InspectionSet,
  path: ResultPath,
): Promise<InspectionSet> {
  if (!platform.inspection) return inspections
  const storage = new StorageManager()
  const stored = storage.parseInspectionData(await storage.readInspectionSource(path))
  const complete = { ...inspections }
  for (const slot of inspectedEnds.map(slotOf)) {
    const record = inspections[slot]
    const images = record?.images?.original?.data ? record.images : stored?.[slot]?.images
    if (record && images) complete[slot] = { ...record, images }
  }
  return complete
}
