// What the recycle bin holds at one level: projects, the jobs of one, or the results of a job.
import { strings } from '../../i18n/strings'
import type { Progress } from '../../repositories/inGroups'
import { listJobs } from '../../repositories/jobFiles'
import { listRecycled, type Place, restoreRecycled } from '../../repositories/recycleBin'
import { parseFileName, type TestResultFileFormat } from '../../repositories/resultNames'
import { RowList } from '../../ui/frames/rowList'
import { restoreJob } from '../restoreJob'

export interface BinRow {
  name: string
  /** What a result's name tells of it. */
  result?: TestResultFileFormat
}

export const titleOf = ({ name, result }: BinRow): string => result?.LabelName ?? name

export const createBinList = (place: Place): RowList<BinRow> =>
  new RowList<BinRow>({
    keyOf: ({ name }) => name,
    nameOf: titleOf,
    load: async () => {
      const names = await listRecycled(place)
      if (!place.ProfileName) return names.map(name => ({ name }))
      return names.flatMap(name => parseFileName([name]).map(result => ({ name, result })))
    },
    actions: [],
    log: {
      search: 'Filter the recycle bin.',
      sort: 'Sorting the recycle bin.',
      select: 'Long press and select project name.',
      notLoaded: 'ERROR IN LISTING THE RECYCLE BIN',
    },
  })

/** The texts of each level. */
export function textsOf({ ProjectName, ProfileName }: Place) {
  const texts = strings.RecycleBin_Screen
  if (ProfileName) {
    const search = strings.LabelModal.SEARCHLABEL
    return { title: texts.SELECTTESTRESULT, search, count: texts.TESTRESULTS }
  }
  if (ProjectName) {
    const search = strings.ProfileListScreen.SEARCHPLACEHOLDER
    return { title: texts.SELECTJOB, search, count: texts.JOBS }
  }
  const search = strings.ProjectList_screen.SearchPlaceHolder
  return { title: texts.SELECTPROJECT, search, count: texts.PROJECTS }
}

/**
 * Answers the names whose places are taken, and then has moved nothing. A job of which only results
 * were thrown away may be gone meanwhile: it is made anew from them.
 */
export async function restore(
  place: Place,
  names: readonly string[],
  onProgress: Progress,
): Promise<string[]> {
  const taken = await restoreRecycled(place, names, onProgress)
  if (taken.length > 0) return taken
  const { ProjectName, ProfileName } = place
  const jobs = ProfileName ? [ProfileName] : names
  const paths = ProjectName
    ? jobs.map(job => ({ ProjectName, ProfileName: job }))
    : (await Promise.all(names.map(listJobs))).flat()
  await Promise.all(paths.map(path => restoreJob(path)))
  return []
}
