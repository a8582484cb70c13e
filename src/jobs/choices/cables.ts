// Which cables a job can take.
import { ProfileLimit_Type, ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob } from '../../core/kinds'
import type { CabelModel, ProjectProfileModel } from '../../core/records'
import { CablesRepo } from '../../repositories/cablesRepo'
import { findForJob, sortMakers } from './choices'

const reload = (family: ProfileType) =>
  isCopperJob({ ProfileType: family }) ? CablesRepo.loadCopperCable() : CablesRepo.loadCable()

/** An MPO job takes cables of every fiber type, whichever it has now. */
const cableTypeFor = (family: ProfileType): string =>
  family === ProfileType.MPOF ? family : CurrentProfile.Cable.CableType

/** The makers of cables for the current job, with those of no maker in particular first. */
export async function findCableMakers(): Promise<readonly string[]> {
  const makers = await findForJob({
    find: family => CablesRepo.getAllName(cableTypeFor(family), family),
    reload,
    log: { found: 'Get all cables name.', notFound: 'The cables are not found' },
  })
  return sortMakers(
    makers.map(maker => maker.Manufacturer_Name),
    /^generic/i,
  )
}

export const findCables = (maker: string): Promise<readonly CabelModel[]> =>
  findForJob({
    find: family => CablesRepo.getAllValue(maker, cableTypeFor(family), family),
    reload,
    log: {
      found: `The cable type is displayed according to the cable selected. | ${maker}`,
      notFound: 'The cables of the maker are not found',
    },
  })

/** The job's own cable has a label besides, and may have values that were corrected since. */
const identity = ['Manufacture', 'Name', 'PerformanceGrade'] as const

export const isSameCable = (left: CabelModel, right: CabelModel): boolean =>
  identity.every(field => left[field] === right[field])

const gradeOf = (text: unknown): string =>
  String(text ?? '')
    .trim()
    .toUpperCase()

/** A certification limit is made for cables of one grade. */
export function needsOtherLimit(
  { ProfileLimit, Limit }: Pick<ProjectProfileModel, 'ProfileLimit' | 'Limit'>,
  cable: Pick<CabelModel, 'PerformanceGrade'>,
): boolean {
  const [limitGrade, cableGrade] = [gradeOf(Limit?.Type), gradeOf(cable.PerformanceGrade)]
  return (
    ProfileLimit?.Type === ProfileLimit_Type.Certification &&
    Boolean(limitGrade && cableGrade) &&
    limitGrade !== cableGrade
  )
}
