// Which network applications a tested link would carry.
import { Status } from './constants'
import { readNumber } from './numbers'
import type { DecimalValue, MPOFiberResult, ProjectProfileModel } from './records'

export interface NetworkLimitRow {
  fn_Id?: DecimalValue
  Standard?: string
  Fiber_Grade?: string
  Speed_Grade?: string
  Limit_Name?: string
  /** Allowed dB at the job's short wavelength. */
  Limit_Fiber_Network_850_1310?: DecimalValue
  /** Allowed dB at the job's long wavelength. */
  Limit_Fiber_Network_1300_1550?: DecimalValue
  /** Allowed metres. */
  Length?: DecimalValue
}

export interface MPONetworkLimitRow {
  mpo_Id?: DecimalValue
  Standard?: string
  Source?: string
  SpeedGrade?: string
  LimitName?: string
  /** Separated by "|". */
  FiberGrades?: string
  RequiredFibers?: DecimalValue
  MaxChannelLossDb?: DecimalValue
  ReachMeters?: DecimalValue
  WavelengthNm?: DecimalValue
}

type Verdict = { RESULT: typeof Status.PASS | typeof Status.FAIL }
export type NetworkResultRow = NetworkLimitRow & Verdict
export type MPONetworkResultRow = MPONetworkLimitRow &
  Verdict & { Limit_Name: string; PassingFibers: number }

/** The measured link. */
export interface NetworkPayload {
  /** Fiber grade, such as "OM4", or the beginning of several, such as "OM". */
  networkType: string
  lossShortWaveLength?: DecimalValue | null
  lossLongWaveLength?: DecimalValue | null
  length?: DecimalValue | null
}

export interface MPONetworkPayload {
  fiberResults?: MPOFiberResult[] | null
  profileDetail?: Pick<ProjectProfileModel, 'Cable'> | null
}

const verdict = (isPassed: boolean): Verdict => ({ RESULT: isPassed ? Status.PASS : Status.FAIL })

/** A value that is missing meets no limit. */
const isWithin = (value: unknown, limit: number | undefined): boolean => {
  const measured = readNumber(value)
  return measured !== undefined && limit !== undefined && measured <= limit
}

function carries(row: NetworkLimitRow, link: NetworkPayload): boolean {
  const lengthLimit = row.Length === '' ? 0 : readNumber(row.Length)
  const losses = [
    { measured: link.lossShortWaveLength, limit: readNumber(row.Limit_Fiber_Network_850_1310) },
    { measured: link.lossLongWaveLength, limit: readNumber(row.Limit_Fiber_Network_1300_1550) },
  ].filter(({ limit }) => limit !== undefined)
  return (
    isWithin(link.length, lengthLimit) &&
    losses.length > 0 &&
    losses.every(({ measured, limit }) => isWithin(measured, limit))
  )
}

/** The limits of the link's fiber grade, each with its verdict, in table order. */
export const calculateNetworkRows = (
  rows: NetworkLimitRow[],
  link: NetworkPayload,
): NetworkResultRow[] =>
  rows
    .filter(row => row.Fiber_Grade?.includes(link.networkType))
    .map(row => ({ ...row, ...verdict(carries(row, link)) }))

/** The fiber's loss in the worse direction and its length, as far as both are known. */
function readFiber({ mainMeasurement: main, remoteMeasurement: remote }: MPOFiberResult) {
  const [mainLoss, remoteLoss] = [main, remote].map(
    end => readNumber(end?.ActualLoss_ShortWaveLength) ?? readNumber(end?.Loss_ShortWaveLength),
  )
  const lengths = [main, remote].flatMap(end => readNumber(end?.LengthMeasurement) ?? [])
  const isComplete = mainLoss !== undefined && remoteLoss !== undefined
  return {
    loss: isComplete ? Math.max(mainLoss, remoteLoss) : undefined,
    length: Math.max(0, ...lengths),
  }
}

/** The limits of the job's cable grade, each with its verdict over enough passing fibers. */
export function calculateMPONetworkRows(
  rows: MPONetworkLimitRow[],
  { fiberResults, profileDetail }: MPONetworkPayload,
): MPONetworkResultRow[] {
  const grade = String(profileDetail?.Cable?.PerformanceGrade ?? '').trim()
  const fibers = (Array.isArray(fiberResults) ? fiberResults : []).map(readFiber)
  const isForGrade = (row: MPONetworkLimitRow): boolean =>
    grade !== '' && (row.FiberGrades ?? '').split('|').some(part => part.trim() === grade)

  return (Array.isArray(rows) ? rows : []).flatMap(row => {
    if (!row.LimitName || !isForGrade(row)) return []
    const required = readNumber(row.RequiredFibers) ?? 0
    const maximumLoss = readNumber(row.MaxChannelLossDb)
    const reach = readNumber(row.ReachMeters)
    const passing = fibers.filter(
      fiber =>
        fiber.length > 0 && isWithin(fiber.length, reach) && isWithin(fiber.loss, maximumLoss),
    ).length
    return {
      ...row,
      Limit_Name: row.LimitName,
      PassingFibers: passing,
      ...verdict(required > 0 && passing >= required),
    }
  })
}

/** Names of the applications with a passing row, each once, in table order. */
export const getPassedNetworkNames = (
  rows: readonly (Verdict & { Limit_Name?: string })[],
): string[] => [
  ...new Set(rows.flatMap(row => (row.RESULT === Status.PASS && row.Limit_Name) || [])),
]

export const getPassedMPONetworkNames: (rows: readonly MPONetworkResultRow[]) => string[] =
  getPassedNetworkNames
