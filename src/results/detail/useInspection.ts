import { useEffect, useState } from 'react'
import { logError, toJson } from '../../core/log'
import type { InspectionSet } from '../../storage/inspectionSets'

/** Undefined until they are read, and null when there are none to be read. */
export type Inspection = InspectionSet | null | undefined

/** The end faces that `read` finds; without it there are none. */
export function useInspection(
  read: (() => Promise<InspectionSet | null | undefined>) | undefined,
): Inspection {
  const [inspection, setInspection] = useState<Inspection>()
  useEffect(() => {
    setInspection(undefined)
    if (!read) return
    let isWanted = true
    const show = (found: Inspection) => {
      if (isWanted) setInspection(found ?? null)
    }
    read().then(show, error => {
      logError(`error reading inspection data | ${toJson(error)}`)
      show(null)
    })
    return () => {
      isWanted = false
    }
  }, [read])
  return inspection
}
