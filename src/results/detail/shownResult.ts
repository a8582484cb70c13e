// The stored result that is shown. Older versions of the app left out some of its fields, and what
// was damaged may lack any.
import { ProfileType, Status } from '../../core/constants'
import { isCopperJob } from '../../core/kinds'
import { calculateNetworkRows, type NetworkLimitRow } from '../../core/networkLimits'
import {
  type AnyTestResult,
  CabelModel,
  type CopperTestResult,
  isCopperResult,
  LimitModel,
  type MPOTestResult,
  ProfileLimitModel,
  type ProjectProfileModel,
  type TestResultModel,
} from '../../core/records'
import { getNetworkPayload } from '../../measurement/networkLink'
import { listNetworks } from '../mpo/mpoValues'
import type { JudgedNetworks } from '../NetworkChoice'

export type ShownResult =
  | { kind: 'fiber'; result: TestResultModel }
  | { kind: 'mpo'; result: MPOTestResult }
  | { kind: 'copper'; result: CopperTestResult }

const listOf = <T>(value: T[] | null | undefined): T[] | undefined =>
  Array.isArray(value) ? value : undefined

/** Without members that are null: what is missing has its defaults. */
const withoutNulls = <T extends object>(record: T): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null)) as Partial<T>

/** The job as it was at the test. It may have been renamed since, and moved with its results. */
function jobOf(
  stored: Partial<ProjectProfileModel> | null | undefined,
  current: ProjectProfileModel,
): ProjectProfileModel {
  const hasJob = stored && Object.keys(stored).length > 0
  const known = withoutNulls(hasJob ? stored : current)
  return {
    ...(known as ProjectProfileModel),
    ProfileType: known.ProfileType ?? current.ProfileType,
    ProfileName: current.ProfileName,
    Project: current.Project,
    Cable: Object.assign(new CabelModel(), { Name: '-' }, known.Cable),
    Limit: Object.assign(new LimitModel(), { Name: '-' }, known.Limit),
    ProfileLimit: Object.assign(new ProfileLimitModel(), known.ProfileLimit),
  }
}

/** Undefined as long as no result was opened. */
export function readShownResult(
  stored: Partial<AnyTestResult>,
  currentJob: ProjectProfileModel,
): ShownResult | undefined {
  if (Object.keys(stored).length === 0) return undefined
  const job = jobOf(stored.ProjectProfileDetail, currentJob)
  const record = { ...withoutNulls(stored), ProjectProfileDetail: job } as AnyTestResult
  if (job.ProfileType === ProfileType.MPOF) {
    const mpo = record as MPOTestResult
    const fiberResults = listOf(mpo.fiberResults) ?? []
    const Networks = listOf(listNetworks(mpo)) ?? []
    return { kind: 'mpo', result: { ...mpo, fiberResults, Networks } }
  }
  if (isCopperJob(job) || isCopperResult(record)) {
    const copper = record as CopperTestResult
    const result: CopperTestResult = {
      ...copper,
      Main_Data: listOf(copper.Main_Data),
      Remote_Data: listOf(copper.Remote_Data),
      Short_Data: listOf(copper.Short_Data),
      Length: listOf(copper.Length),
      Length_TestStatus: listOf(copper.Length_TestStatus),
      Resistance: listOf(copper.Resistance),
      Resistance_TestStatus: listOf(copper.Resistance_TestStatus),
    }
    return { kind: 'copper', result }
  }
  const fiber = record as TestResultModel
  return { kind: 'fiber', result: { ...fiber, Networks: listOf(fiber.Networks) } }
}

/**
 * The applications that the link carries, as the test has found. Only results that don't say, not even
 * that there are none, are judged now.
 */
export function networksOf(
  result: TestResultModel | MPOTestResult,
  limits: NetworkLimitRow[],
): JudgedNetworks {
  if (result.Networks) {
    return result.Networks.map(Limit_Name => ({ Limit_Name, RESULT: Status.PASS }))
  }
  return calculateNetworkRows(limits, getNetworkPayload([result as TestResultModel]))
}
