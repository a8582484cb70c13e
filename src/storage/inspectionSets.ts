// The analysed end faces of a cable label, as they stand in a result or in a file of their own.
import { checksumOf, type Envelope } from './envelopes'

interface ZoneRow {
  zone?: string
  criteria?: string
  count?: number
  result?: string
}

interface ParticleRow {
  zone?: string
  particle?: string
  count?: number
}

/** A circle on the picture. Here as in all of a record, lengths are in dots of the picture. */
export interface InspectionCircle {
  /** 'zoneA', 'zoneB' and 'contact' are the borders of zones; others mark what was found. */
  role?: string
  /** #AARRGGBB: other than in stylesheets, the opacity comes first. */
  color?: string
  centerPx?: { x: number; y: number }
  radiusPx?: number
  strokeWidthPx?: number
  dashed?: boolean
  dashOnPx?: number
  dashOffPx?: number
}

/** As the analysis gave it, which may leave out any part; further members are kept. */
export interface InspectionRecord {
  /** Milliseconds since the epoch, or a date text. */
  timestamp?: number | string
  /** The name of the probe's own network. */
  probeSsid?: string
  verdict?: {
    overall?: 'PASS' | 'FAIL' | 'INFO'
    zoneA?: string
    zoneB?: string
    reasons?: string[]
    /** Why there is no verdict. */
    infoReason?: string
  }
  standard?: {
    name?: string
    /** "A.1" to "A.5". */
    table?: string
    limitProfile?: string
  }
  details?: {
    standardLine?: string
    limitLine?: string
    zoneTable?: ZoneRow[]
    additionalInfo?: ParticleRow[]
  }
  overlays?: InspectionCircle[]
  /** The part of the picture to show, and the colour, #AARRGGBB, of what lies beyond the picture. */
  display?: {
    crop?: { left: number; top: number; width: number; height: number; outsideFill?: string }
  }
  /** What the probe saw, in Base64, and the size at which it is drawn. */
  images?: { original?: { data?: string; format?: string; width?: number; height?: number } }
  fiber?: { contactZoneFullyVisible?: boolean }
  /** 1 or 2. */
  FiberNo?: number
  /** 1 or 2. */
  FiberEnd?: number
  [member: string]: unknown
}

type Slot = `Data_${number}_${number}`

export type InspectionSet = {
  /** Where it was saved. */
  job?: { project: string; job: string; label: string }
} & Partial<Record<Slot, InspectionRecord>>

/** Fiber and end. */
export type End = readonly [fiber: number, end: number]
export const fibers: readonly number[] = [1, 2]
export const inspectedEnds: readonly End[] = [
  [1, 1],
  [1, 2],
  [2, 1],
  [2, 2],
]
export const slotOf = ([fiber, end]: End): Slot => `Data_${fiber}_${end}`
export const inspectionSlots = inspectedEnds.map(slotOf)

export const hasRecords = (records: InspectionSet): boolean =>
  inspectionSlots.some(slot => slot in records)

/** Without the end faces of other fibers. */
export function pickFibers(records: InspectionSet, fibers: readonly number[]): InspectionSet {
  const picked = { ...records }
  for (const end of inspectedEnds) if (!fibers.includes(end[0])) delete picked[slotOf(end)]
  return picked
}

/** Older files keep the records among the measurements. */
export function inspectionIn({ Data }: Envelope): Record<string, unknown> {
  const { InspectionData, InspectionProbe } = (Data ?? {}) as Record<string, unknown>
  return {
    ...(InspectionData != null && { InspectionData }),
    ...(InspectionProbe != null && { InspectionProbe }),
  }
}

export function inspectionSetOf(document: Envelope): InspectionSet | undefined {
  const { InspectionData, InspectionProbe } = inspectionIn(document)
  const records = document.InspectionData ?? InspectionData ?? InspectionProbe
  return typeof records === 'object' && records !== null ? records : undefined
}

/** False when the records were changed outside the app. Files without a checksum are trusted. */
export const hasValidInspectionChecksum = (document: Envelope): boolean =>
  document.inspectionChecksum == null ||
  document.inspectionChecksum === checksumOf(inspectionSetOf(document))
