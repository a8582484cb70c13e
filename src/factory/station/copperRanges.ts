// What the maker allows new copper devices, and which tests each type of them takes.

/** In the order in which a device tells of its pairs. The ids are keys of the maker's documents. */
export const copperPairs = ['pair_1_2', 'pair_3_6', 'pair_5_4', 'pair_7_8'] as const
export type CopperPair = (typeof copperPairs)[number]

/** What a metre of each pair holds, in pF. */
export type LengthConstants = Partial<Record<CopperPair, number>>

export interface CopperRange {
  min?: number
  max?: number
}

export interface CopperCableRanges {
  /** Metres. */
  length: Record<CopperPair, CopperRange>
  /** Ohms. */
  resistance: CopperRange
}

export interface CopperRanges {
  /** Counts of the device with resistors of so many ohms. */
  calibration: Record<'0_ohm' | '200_ohm', CopperRange>
  /** The cable of 25 m. */
  auto_test: CopperCableRanges
  /** The cable of 200 m. */
  auto_test_200: CopperCableRanges
}

export type CopperTest = 'calibrationTest' | 'autoTest25m' | 'autoTest200m'

export interface CopperConfiguration {
  /** The type of the device, as the lists of tests name it. */
  key: string
  /** The types that take each test. */
  tests: Partial<Record<CopperTest, readonly string[]>>
  ranges: CopperRanges
}

/** Both bounds are inside; a missing one lets nothing pass. */
export const isWithin = (value: number, { min, max }: CopperRange): boolean =>
  Number(min ?? Number.NaN) <= value && value <= Number(max ?? Number.NaN)

/** As far as it is one: what a server sends may be anything. */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}

function readRange(value: unknown): CopperRange {
  const { min, max } = fieldsOf(value)
  return {
    ...(typeof min === 'number' && { min }),
    ...(typeof max === 'number' && { max }),
  }
}

/** Each pair has bounds of its own, or else those that all have in common. */
export function buildCopperLengthRanges(section: unknown): Record<CopperPair, CopperRange> {
  const common = readRange(section)
  const rangeOf = (pair: CopperPair) => ({ ...common, ...readRange(fieldsOf(section)[pair]) })
  return {
    pair_1_2: rangeOf('pair_1_2'),
    pair_3_6: rangeOf('pair_3_6'),
    pair_5_4: rangeOf('pair_5_4'),
    pair_7_8: rangeOf('pair_7_8'),
  }
}

function readCableRanges(value: unknown): CopperCableRanges {
  const { length, resistance } = fieldsOf(value)
  return { length: buildCopperLengthRanges(length), resistance: readRange(resistance) }
}

const OTHERS = 'Tvk2'

const readList = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : []

/** Nothing when the document has no ranges for copper devices. */
export function readCopperConfiguration(
  document: Record<string, unknown>,
  hardwareVersion = '',
): CopperConfiguration | undefined {
  const { copper_test_ranges: types, DeviceTypeFromHardwareVersion, TestConfigs } = document
  if (!types) return undefined
  const known = fieldsOf(DeviceTypeFromHardwareVersion)[hardwareVersion]
  const key = typeof known === 'string' && known ? known : OTHERS
  const ranges = fieldsOf(fieldsOf(types)[key] ?? fieldsOf(types)[OTHERS])
  const calibration = fieldsOf(ranges.calibration)
  const { calibrationTest, autoTest25m, autoTest200m } = fieldsOf(TestConfigs)
  return {
    key,
    tests: {
      calibrationTest: readList(calibrationTest),
      autoTest25m: readList(autoTest25m),
      autoTest200m: readList(autoTest200m),
    },
    ranges: {
      calibration: {
        '0_ohm': readRange(calibration['0_ohm']),
        '200_ohm': readRange(calibration['200_ohm']),
      },
      auto_test: readCableRanges(ranges.auto_test),
      auto_test_200: readCableRanges(ranges.auto_test_200),
    },
  }
}

export const isTaken = (test: CopperTest, { key, tests }: CopperConfiguration): boolean =>
  tests[test]?.includes(key) === true
