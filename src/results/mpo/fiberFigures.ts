// What the record of an MPO result says of each fiber, for the charts of screens and reports.
import { listOf } from '../../core/lists'
import type { MPOFiberEntry, MPOFiberResult, MPOTestResult } from '../../core/records'
import { localizeDecimalString, toDotDecimalString } from '../../i18n/decimals'
import { getFiniteMPONumber, isMpoFail, isMpoPass } from '../../measurement/mpoGrading'

export type Way = 'main' | 'remote'
export type Slot = 'shortData' | 'longData'

/** One fiber. Its values are null where nothing was measured. */
export interface FiberFigures {
  /** Its numbers at both ends; the remote one is 0 where no light arrived. */
  main: number
  remote: number
  isDark: boolean
  losses: Readonly<Record<Way, Readonly<Record<Slot, number | null>>>>
  limits: Readonly<Record<Way, Readonly<Record<Slot, number | null>>>>
  delay: number | null
  /** Metres. */
  length: number | null
  delaySkew: number | null
  /** Its light does not arrive where the job says. */
  isMisled: boolean
  /** It arrives there, and loses no more than it may. */
  isPass: boolean
  /** By direction and wavelength. */
  hasFailed: Readonly<Record<Way, Readonly<Record<Slot, boolean>>>>
}

/** From main to remote, and back. */
export const ways = ['main', 'remote'] as const
export const slots = ['shortData', 'longData'] as const

/** Whether a direction fails. */
export const failsAt = ({ hasFailed }: FiberFigures, slot: Slot): boolean =>
  ways.some(way => hasFailed[way][slot])

/** Whether the cable fails for it. */
export const isBad = (fiber: FiberFigures): boolean =>
  fiber.isMisled || slots.some(slot => failsAt(fiber, slot))

/** The remote fiber for each main one; none where the map of the cable is as it should be. */
function readExpected(result: MPOTestResult): ReadonlyMap<number, number> {
  const pairs = isMpoFail(result.PortMapTestStatus)
    ? listOf(result.ProjectProfileDetail?.wiremapConfiguration)
    : []
  return new Map(pairs.map(({ main, remote }) => [main, remote]))
}

function readFiber(
  fiber: MPOFiberResult,
  index: number,
  expected: ReadonlyMap<number, number>,
): FiberFigures {
  const { lossLimitMarginData: data, mainMeasurement, remoteMeasurement } = fiber
  const main = getFiniteMPONumber(mainMeasurement?.fiberCount) || index + 1
  const arrival = getFiniteMPONumber(remoteMeasurement?.fiberCount)
  const remote = arrival ?? 0
  const isDark = arrival === 0
  // Of an open position the record holds zeros and noise.
  const read = (value: unknown) => (isDark ? null : (getFiniteMPONumber(value) ?? null))
  const each = <Value>(of: (way: Way, slot: Slot) => Value) => {
    const at = (way: Way) => ({ shortData: of(way, 'shortData'), longData: of(way, 'longData') })
    return { main: at('main'), remote: at('remote') }
  }
  const verdictAt = (way: Way, slot: Slot) => data?.[way]?.[slot]?.TestResult
  const verdicts = ways.flatMap(way => slots.map(slot => verdictAt(way, slot)))
  const isMisled = (expected.get(main) ?? remote) !== remote
  return {
    main,
    remote,
    isDark,
    losses: each((way, slot) => read(data?.[way]?.[slot]?.LossData)),
    limits: each((way, slot) => read(data?.[way]?.[slot]?.Limit)),
    delay: read(fiber.delay),
    length: read(mainMeasurement?.LengthMeasurement ?? remoteMeasurement?.LengthMeasurement),
    delaySkew: read(fiber.delaySkew),
    isMisled,
    isPass: !isMisled && !verdicts.some(isMpoFail) && verdicts.some(isMpoPass),
    hasFailed: each((way, slot) => isMpoFail(verdictAt(way, slot))),
  }
}

/** In the order of the record. */
export function readFibers(result: MPOTestResult): FiberFigures[] {
  const expected = readExpected(result)
  return listOf(result.fiberResults).map((fiber, index) => readFiber(fiber, index, expected))
}

/** The first that is a number of a fiber, or of none. */
const getMPOFiberNumber = (...candidates: readonly unknown[]): number =>
  candidates.map(Number).find(number => Number.isFinite(number) && number >= 0) ?? 0

/** What a fiber of an older record may have in place of its measurements. */
type Numbered = MPOFiberResult & {
  [End in 'mainMeasurement' | 'remoteMeasurement']?: { fiber_count?: number }
} & Pick<MPOFiberEntry, 'rawData'>

/** Which main fiber arrived at which remote one; 0 for none. */
export const readPortMap = (result: MPOTestResult) =>
  (listOf(result.fiberResults) as Numbered[])
    .map(({ mainMeasurement: main, remoteMeasurement: remote, rawData }, index) => ({
      main_fiber: getMPOFiberNumber(
        main?.fiberCount,
        main?.fiber_count,
        rawData?.main?.fiber_count,
        index + 1,
      ),
      remote_fiber: getMPOFiberNumber(
        remote?.fiberCount,
        remote?.fiber_count,
        rawData?.remote?.fiber_count,
      ),
    }))
    .filter(({ main_fiber }) => main_fiber !== 0)

/** "1.5", without zeros at its end; empty where there is no value. */
export function formatMpoNumber(value: unknown, decimals = 2): string {
  const number = getFiniteMPONumber(value)
  if (number === undefined) return ''
  const text = toDotDecimalString(number, decimals)
    .replace(/\.00$/, '')
    .replace(/(\.\d)0$/, '$1')
  return localizeDecimalString(text)
}
