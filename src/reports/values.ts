import type { AnyTestResult, DecimalValue, LocationDetailInfo } from '../core/records'
import { readDecimal } from '../i18n/decimals'
import { getFiniteMPONumber } from '../measurement/mpoGrading'
import { formatMpoNumber } from '../results/mpo/fiberFigures'

/** A list cut into pieces of at most `length`. */
export const chunkArray = <T>(list: readonly T[] | undefined, length: number): T[][] =>
  Array.from({ length: Math.ceil((list?.length ?? 0) / length) }, (_, index) =>
    list!.slice(index * length, (index + 1) * length),
  )

/** Where a phone does not know its position, the record has zeros, which lie in the sea. */
export const positionOf = ({
  LocationDetail: place,
}: Pick<AnyTestResult, 'LocationDetail'>): LocationDetailInfo | undefined =>
  place?.Latitude || place?.Longitude ? place : undefined

/** In dBm. An end without a reference has a zero in the record, which would be a strong light. */
export const referencePower = (stored: DecimalValue | undefined): DecimalValue | undefined =>
  readDecimal(stored) === 0 ? '-' : stored

/** A stored value of an MPO result; null for "-", an empty and an unreadable one. */
export const toFiniteMpoNumber = (value: unknown): number | null =>
  getFiniteMPONumber(value) ?? null

/** "1.5 dB"; "- dB" where there is no value. */
export const formatMpoDb = (value: unknown, decimals = 2): string =>
  `${formatMpoNumber(value, decimals) || '-'} dB`
