// Whether the testers of a link, the way they are cabled and the job fit together.
import {
  ConnectionType,
  CopperDeviceType,
  DeviceConfigurationType,
  FiberDeviceType,
  LogCategory,
  ProfileType,
  SelectedSetup,
} from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { isSimpleFiberJob } from '../core/kinds'
import type { LoggerManager } from '../core/logger'
import type { NoxelDeviceDetail, ProjectProfileModel } from '../core/records'
import { strings } from '../i18n/strings'
import { findReference, type ReferencedJob } from './setReference'

interface TesterKind {
  jobs: readonly ProfileType[]
  name: keyof typeof strings.TesterType
}

const fiberTesters: Readonly<Record<FiberDeviceType, TesterKind>> = {
  [FiberDeviceType.MM]: { jobs: [ProfileType.MMF], name: 'MM' },
  [FiberDeviceType.SM]: { jobs: [ProfileType.SMF], name: 'SM' },
  [FiberDeviceType.AT]: { jobs: [ProfileType.ATF], name: 'AT' },
  [FiberDeviceType.MPO]: { jobs: [ProfileType.MPOF], name: 'MPOSM' },
}

const lite: TesterKind = { jobs: [ProfileType.LCU, ProfileType.LPCU], name: 'COPPER' }

const copperTesters: Readonly<Record<CopperDeviceType, TesterKind>> = {
  [CopperDeviceType.COPPER_LITE]: lite,
  [CopperDeviceType.COPPER_LITE_PLUS]: lite,
  [CopperDeviceType.COPPER_POE]: {
    jobs: [ProfileType.LPCU, ProfileType.CUPOE],
    name: 'COPPER_POE',
  },
}

const connections: Partial<Record<DeviceConfigurationType, ConnectionType>> = {
  [DeviceConfigurationType.LL]: ConnectionType.LOCAL_LOOP_CONNECTED,
  [DeviceConfigurationType.DEUD]: ConnectionType.DUAL_END_CONNECTED,
  [DeviceConfigurationType.DEBD]: ConnectionType.DUAL_END_CONNECTED,
}

type Job = Pick<ProjectProfileModel, 'ProfileType' | 'Configuration'>

function connectedKind(): TesterKind | undefined {
  const { FiberDeviceType: fiber, CopperDeviceType: copper } = CurrentDeviceInfo
  if (copper !== undefined && copper in copperTesters) return copperTesters[copper]
  return fiber === undefined ? undefined : fiberTesters[fiber]
}

/** Without a connection type only tester and job are compared. */
export function validateDeviceAndConfig(
  job: Job,
  connectionType?: ConnectionType | null,
  logger?: LoggerManager | null,
): boolean {
  logger?.Info(LogCategory.ACTION, `${Date.now()} | check validate Device And Config`)
  if (!connectedKind()?.jobs.includes(job.ProfileType)) return false
  const required = connections[job.Configuration]
  return (
    connectionType == null ||
    !isSimpleFiberJob(job) ||
    required === undefined ||
    required === connectionType
  )
}

/** Whether tests of the job have a reference: of the connected tester, and for the job's set-up. */
export const checkIfSetrefDone = (job: ReferencedJob): boolean => findReference(job) !== undefined

type TesterVersions = Pick<NoxelDeviceDetail, 'STM_Version' | 'NRF_Version'>

/** Whether the two testers of a link run the same firmware; unknown versions never match. */
export const areNoxelFirmwareVersionsMatching = (
  near: TesterVersions,
  far: TesterVersions,
): boolean =>
  (['STM_Version', 'NRF_Version'] as const).every(part => {
    const version = near[part]?.trim()
    return Boolean(version) && version === far[part]?.trim()
  })

export const hasNoxelFirmwareVersionMismatch = (
  near: TesterVersions,
  far: TesterVersions,
): boolean => !areNoxelFirmwareVersionsMatching(near, far)

/** What does not fit, for the popup; `chosenSetup` is the one of the set reference. */
export function prepareDeviceAndConfigAlertMessage(job: Job, chosenSetup: string): string {
  const { ProfileType: jobType, Configuration: configuration } = job
  const kind = connectedKind()
  const lines = [
    `**${strings.ProjectList_screen.DEVICETYPE}:** ${kind ? strings.TesterType[kind.name] : '-'}`,
    `**${strings.ProjectList_screen.JOBTYPE}:** ${strings.JobType[jobType]}`,
  ]
  if (!isSimpleFiberJob(job)) return lines.join('\n')

  const texts = strings.SetReference
  const { CURRENTSELECTIONIS: selected, PROJECTCONFIGURATIONIS: configured } = texts
  const setup = strings.ConfigurationType[configuration]
  lines.push('', `**${selected}** ${chosenSetup}`, `**${configured}** ${setup}`)
  const isLoopInDualEndedJob =
    chosenSetup === SelectedSetup.LL &&
    connections[configuration] === ConnectionType.DUAL_END_CONNECTED
  if (isLoopInDualEndedJob) {
    const mismatch = `${selected} ${SelectedSetup.LL}. ${configured} ${setup}.`
    lines.push('', `${mismatch} ${texts.CHANGETOLOOPBACK}`)
  }
  return lines.join('\n')
}
