// The pictures of a cable's ends are in one file at first and in another one later. What has gone from the
// cloud may have all of its own in results that stay.
import { labelsBeside, timeOf } from '../repositories/inspectionFiles'
import { inspectedLabelsOf } from '../repositories/pairLabels'
import { parseFileName } from '../repositories/resultNames'
import { checksumOf, type Envelope, readStoredJob } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { restoreSanitizedFileName } from '../storage/fileNames'
import {
  hasValidInspectionChecksum,
  inspectionSetOf,
  inspectionSlots,
} from '../storage/inspectionSets'
import { hasInspectionPrefix } from '../storage/paths'

/** What tells a picture from others of the same end, without the picture itself. */
interface EndFace {
  /** The label under which it was looked at. */
  cable: string
  time: number
  mark: string
}

type EndFaces = ReadonlyMap<string, EndFace>

const parse = (file: string) => parseFileName([restoreSanitizedFileName(file)])[0]

/** The result of a fiber may be called like the next pair. */
function cableOf(name: string, file: Envelope): string {
  const { InspectionOnly, LabelName = '' } = parse(name) ?? {}
  const label = LabelName.trim()
  return InspectionOnly ? label : inspectedLabelsOf(label, readStoredJob(file))[0]!.label
}

/** Rejects a text that is no file. */
function endFacesOf(name: string, text: string, isTrusted = true): EndFaces {
  const file: Envelope = JSON.parse(text)
  const cable = cableOf(name, file)
  const records = isTrusted || hasValidInspectionChecksum(file) ? inspectionSetOf(file) : undefined
  return new Map(
    inspectionSlots.flatMap(slot => {
      const record = records?.[slot]
      if (!record) return []
      const mark = String(record.timestamp ?? checksumOf(record))
      return [[slot, { cable, time: timeOf(record), mark }] as const]
    }),
  )
}

export const hasEndFaces = (name: string, text: string): boolean => endFacesOf(name, text).size > 0

export type EndFaceSearch = (name: string, readText: () => Promise<string>) => Promise<boolean>

/**
 * Answers whether the results that stay in a folder show all end faces of another one: they may have gone to
 * the test of its label, to those of its fibers, or with the test to another label. Only such files are read,
 * and each once. What cannot be read shows nothing.
 */
export function searchEndFaces(folder: string, staying: readonly string[]): EndFaceSearch {
  const files = new Map<string, Set<string>>()
  for (const file of staying.filter(hasInspectionPrefix)) {
    const { LabelName = '', TimeStamp = '' } = parse(file) ?? {}
    for (const key of [LabelName.trim(), TimeStamp]) {
      files.set(key, (files.get(key) ?? new Set()).add(file))
    }
  }
  const known = new Map<string, EndFaces>()
  const read = async (file: string): Promise<EndFaces> => {
    const faces =
      known.get(file) ??
      endFacesOf(file, await MarvexFileManager.readFile(`${folder}/${file}`), false)
    known.set(file, faces)
    return faces
  }
  return async (name, readText) => {
    const { LabelName = '', TimeStamp = '' } = parse(name) ?? {}
    const keys = [...labelsBeside(LabelName), TimeStamp]
    const near = new Set(keys.flatMap(key => [...(files.get(key) ?? [])]))
    if (near.size === 0) return false
    try {
      const left = new Map(endFacesOf(name, await readText()))
      for (const file of near) {
        if (left.size === 0) break
        const shown = await read(file).catch((): EndFaces => new Map())
        for (const [slot, { cable, time, mark }] of left) {
          const other = shown.get(slot)
          // Of an end that was looked at again the last picture counts.
          const isNewer = other && other.time > time && other.cable === cable
          if (other?.mark === mark || isNewer) left.delete(slot)
        }
      }
      return left.size === 0
    } catch {
      return false
    }
  }
}
