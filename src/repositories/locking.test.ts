/*
 * Locks are set on a project "Tower" with two jobs, and the result is read from the files
 * themselves, not through the repositories. `readLocks` gathers the locks and the queued cloud
 * changes, so that a test sees whether both were written together. Some tests let storage
 * operations fail to show that a step is done whole or not at all.
 */
import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { failAtEachOperation, readAll } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { lockJobs, lockProject } from './locking'
import { ProfileRepo } from './profileRepo'
import { ProjectRepo } from './projectRepo'

let phone: MemoryPlatform

async function createJobs(...names: string[]): Promise<void> {
  for (const ProfileName of names) {
    const job = copyTemplateJob(ProfileType.LPCU)!
    const Project = { ...job.Project, Name: 'Tower' }
    await ProfileRepo.createProfile({ ...job, ProfileName, Project })
  }
}

/** What the files of the project say of its lock, and of what the cloud hears. */
async function readLocks() {
  const files = await readAll(phone.files, 'Marvex')
  const records = Object.entries(files).map(([path, text]) => ({ path, ...JSON.parse(text).Data }))
  // The folder above a file names its owner: ".../Tower/Floor 1/jobsettings.json" gives "Floor 1",
  // the project's own settings give "Tower". Files without `IsLock`, such as queue entries, drop
  // out here.
  const locks = records.filter(({ IsLock }) => IsLock !== undefined)
  const queue = records.filter(({ path }) => path.includes('QueueLogs'))
  return {
    locks: locks.map(({ path, IsLock }) => `${path.split('/').at(-2)} ${IsLock}`),
    queue: queue.map(({ Type, Action, UserAction, Path }) =>
      [Type, Action, UserAction, Path].join(' '),
    ),
  }
}

beforeEach(async () => {
  phone = useMemoryPlatform()
  await ProjectRepo.createProject({ Name: 'Tower' })
  await createJobs('Floor 1', 'Floor 2')
})

test('a project is locked with all its jobs, the one in use as well, and the cloud follows', async () => {
  // With "Floor 1" in use, `writeLocks` must also hand the lock to `CurrentProfile`, which happens
  // after the files are written.
  setCurrentProfile(await ProfileRepo.getProjectProfile('Tower', 'Floor 1'))
  await lockProject('Tower', true)
  expect(CurrentProfile.IsLock).toBe(true)
  expect(await readLocks()).toEqual({
    locks: ['Floor 1 true', 'Floor 2 true', 'Tower true'],
    queue: [
      'File Modified EDIT_CLOUD_PROJECT Projects/Tower/projectsettings.json',
      'File Modified EDIT_CLOUD_JOB Projects/Tower/Floor 1/jobsettings.json',
      'File Modified EDIT_CLOUD_JOB Projects/Tower/Floor 2/jobsettings.json',
    ],
  })
  await lockProject('Tower', false)
  expect((await readLocks()).locks.join()).not.toContain('true')
})

test('jobs are locked and unlocked together, or none of them is', async () => {
  const job = (ProfileName: string, IsLock: boolean) => ({
    ProjectName: 'Tower',
    ProfileName,
    IsLock,
  })
  // "Floor 1" begins locked, so the turn below unlocks one job and locks the other. A turn done by
  // half would leave both locked or both open.
  await lockJobs([job('Floor 1', true)])
  const turn = () => lockJobs([job('Floor 1', false), job('Floor 2', true)])
  expect(await failAtEachOperation(phone, turn)).toBeGreaterThan(1)
  const { locks, queue } = await readLocks()
  // `lockJobs` leaves the project's own lock alone.
  expect(locks).toEqual(['Floor 1 false', 'Floor 2 true', 'Tower false'])
  expect(queue.slice(-2)).toEqual([
    'File Modified EDIT_CLOUD_JOB Projects/Tower/Floor 1/jobsettings.json',
    'File Modified EDIT_CLOUD_JOB Projects/Tower/Floor 2/jobsettings.json',
  ])
})

test('a project is never half locked, and one that is gone does not come back', async () => {
  expect(await failAtEachOperation(phone, () => lockProject('Tower', true))).toBeGreaterThan(1)
  // `lockProject` reads the settings before it writes, so a missing project rejects and no new
  // folder appears.
  await expect(lockProject('Gone', true)).rejects.toThrow('no project "Gone"')
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['Tower'])
})

test('a job that has lost its record does not keep the others open', async () => {
  // One record is gone and the next is no JSON. `writeLocks` skips both and still reaches "Floor
  // 3".
  await phone.files.remove('Marvex/Projects/Tower/Floor 1/jobsettings.json')
  await phone.files.write('Marvex/Projects/Tower/Floor 2/jobsettings.json', '{')
  await createJobs('Floor 3')
  await lockProject('Tower', true)
  const job = await ProfileRepo.getProjectProfile('Tower', 'Floor 3')
  expect(job.IsLock).toBe(true)
})
