import { expect, test } from 'vitest'
import { ActionFileType } from '../../core/constants'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { ProfileRepo } from '../../repositories/profileRepo'
import { recycleResults } from '../../repositories/recycling'
import { StorageManager } from '../../storage/storageManager'
import { copyTemplateJob } from '../templateJobs'
import { restore } from './binList'

test('a result comes back with a job like its own when that was renamed without it', async () => {
  useMemoryPlatform()
  const job = copyTemplateJob('MMF')!
  job.LabelScheme.End = 'A-0002'
  await ProfileRepo.createProfile(job)
  const path = { ProjectName: job.Project.Name, ProfileName: job.ProfileName }
  const ID = 'F1$&A-0001$&Pass$&3$&5$&1000'
  const result = { ID, ProjectProfileDetail: job }
  await new StorageManager().writeFile(result, ActionFileType.TESTRESULT, path)
  await recycleResults(path, [ID])
  // As older copies of the app do it.
  await new StorageManager().renameFileOrFolder(ActionFileType.JOBSETTING, path, 'Renamed')

  expect(await restore(path, [ID], () => {})).toEqual([])
  const jobs = await ProfileRepo.getDataWithProjectID_ex(path.ProjectName)
  expect(jobs.map(({ ProfileName }) => ProfileName)).toEqual([path.ProfileName, 'Renamed'])
  expect(jobs[0]!.Limit).toEqual(job.Limit)
  expect(jobs[0]!.Id).not.toBe(jobs[1]!.Id)
})
