// How far the tests of a project have come.
import { LabelSchemeType } from '../core/constants'
import { reportFailure } from '../core/log'
import { inGroups } from './inGroups'
import { type JobPath, type ListedJob, readListedJobs } from './jobFiles'
import { readLabels } from './labelFiles'
import { findTestedLabels, type ListResults, listResultFiles } from './resultCounts'
import { isCableTest, parseFileName } from './resultNames'

interface JobLabelScheme extends JobPath {
  labelSchemeType?: LabelSchemeType
}

export interface ProjectLabelSchemeInfo {
  allJobs: JobLabelScheme[]
  adhocJobs: JobLabelScheme[]
  /** The jobs that know their labels in advance. */
  countableJobs: JobLabelScheme[]
  isAllAdhoc: boolean
  hasAdhoc: boolean
  hasCountableJobs: boolean
}

/** A job that has lost its record still counts: only ad hoc jobs have no labels. */
async function typeOfLabels({ record, ...path }: ListedJob): Promise<LabelSchemeType | undefined> {
  if (record) return record.LabelScheme?.LabelSchmeType
  const labels = await readLabels(path).catch(() => undefined)
  if (!labels) return undefined
  return labels.length > 0 ? LabelSchemeType.IMPORTLABEL : LabelSchemeType.ADHOCLABEL
}

async function readSchemes(projectName: string): Promise<ProjectLabelSchemeInfo> {
  const jobs = await readListedJobs(projectName)
  const types = await Promise.all(jobs.map(typeOfLabels))
  const allJobs = jobs.map(({ ProjectName, ProfileName }, i) => ({
    ProjectName,
    ProfileName,
    labelSchemeType: types[i],
  }))
  const ofType = (...types: LabelSchemeType[]) =>
    allJobs.filter(({ labelSchemeType: type }) => type && types.includes(type))
  const adhocJobs = ofType(LabelSchemeType.ADHOCLABEL)
  const countableJobs = ofType(LabelSchemeType.SIMPLELABEL, LabelSchemeType.IMPORTLABEL)
  return {
    allJobs,
    adhocJobs,
    countableJobs,
    isAllAdhoc: allJobs.length > 0 && adhocJobs.length === allJobs.length,
    hasAdhoc: adhocJobs.length > 0,
    hasCountableJobs: countableJobs.length > 0,
  }
}

export const getProjectLabelSchemeInfo = (projectName: string): Promise<ProjectLabelSchemeInfo> =>
  reportFailure('ERROR IN getProjectLabelSchemeInfo::::', readSchemes(projectName))

/** How many jobs are counted at once: what the user opens meanwhile must not wait for all of them. */
const GROUP = 5

const sum = (numbers: readonly number[]): number => numbers.reduce((left, right) => left + right, 0)

/** One that is repeated counts once. */
const countLabelsOf = async (job: JobPath): Promise<number> => new Set(await readLabels(job)).size

async function countLabels(projectName: string): Promise<number | null> {
  const { isAllAdhoc, countableJobs } = await getProjectLabelSchemeInfo(projectName)
  if (isAllAdhoc) return null
  return sum(await inGroups(countableJobs, GROUP, countLabelsOf))
}

/** The labels to be tested; null when every job makes up its labels on the way. */
export const getTotalTestResultCountForProject = (projectName: string): Promise<number | null> =>
  reportFailure('ERROR IN getTotalTestResultCountForProject::::', countLabels(projectName))

async function countTested(job: JobLabelScheme, list: ListResults): Promise<number> {
  const results = parseFileName(await list(job.ProjectName, job.ProfileName))
  if (job.labelSchemeType === LabelSchemeType.ADHOCLABEL) return results.filter(isCableTest).length
  return results.length > 0 ? findTestedLabels(results, await readLabels(job)).size : 0
}

/**
 * How many labels of a project are tested; where all jobs make up their labels on the way, how many tests
 * there are. `list` answers the names of the results that count, which may lie on other phones too.
 */
export async function getAllTestedCount(
  projectName: string,
  list: ListResults = listResultFiles,
): Promise<number> {
  const { isAllAdhoc, allJobs, countableJobs } = await getProjectLabelSchemeInfo(projectName)
  const jobs = isAllAdhoc ? allJobs : countableJobs
  // A job whose files cannot be read counts as untested.
  return sum(await inGroups(jobs, GROUP, job => countTested(job, list).catch(() => 0)))
}
