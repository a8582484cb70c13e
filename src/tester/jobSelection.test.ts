/*
 * Checks which job becomes current for a tester of a given type, against projects and jobs kept in
 * an in-memory platform. Each test starts from the same two projects with an SMF job current, then
 * compares the current job with the expected one. The last tests alter a job in the middle of the
 * search.
 */
import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import type { ProjectProfileModel } from '../core/records'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { changeCurrentlyActiveProjectAndProfile, saveCurrentJob } from '../projects/currentJob'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { selectJobForTester } from './jobSelection'

const { MMF, SMF, LCU, LPCU } = ProfileType

/**
 * Keeps the profile from load time, as CurrentProfile itself is replaced during the tests.
 */
const template = CurrentProfile
const jobOf = (
  project: string,
  ProfileName: string,
  ProfileType: ProfileType,
): ProjectProfileModel => ({ ...template, ProfileName, ProfileType, Project: { Name: project } })

/**
 * Also records the job as last used with its kind, which the cases below build on.
 */
const use = (job: ProjectProfileModel) =>
  changeCurrentlyActiveProjectAndProfile(store.dispatch, job.Project.Name, job)
const current = () => `${CurrentProfile.Project.Name}/${CurrentProfile.ProfileName}`

let phone: MemoryPlatform

beforeEach(async () => {
  phone = useMemoryPlatform()
  for (const [project, jobs] of Object.entries({
    'Site A': { Hall: MMF, Cellar: LCU, Roof: SMF },
    'Site B': { Hall: MMF, Cellar: LPCU },
  })) {
    await ProjectRepo.createProject({ Name: project })
    for (const [name, type] of Object.entries(jobs)) {
      await ProfileRepo.createProfile(jobOf(project, name, type))
    }
  }
  // Neither multimode nor copper, so a switch to either shows.
  setCurrentProfile(jobOf('Site A', 'Roof', SMF))
})

// The first job by order would be Site A/Hall for MMF and Site B/Cellar for LPCU. The first two
// rows expect another one, so they pass only if the last use counts; the other two fall back to
// that order.
test.each([
  ['was last used with its kind', MMF, jobOf('Site B', 'Hall', MMF), 'Site B/Hall'],
  ['was last used, of an older copper type', LPCU, jobOf('Site A', 'Cellar', LCU), 'Site A/Cellar'],
  [
    'comes first, when the last used project is gone',
    MMF,
    jobOf('Site C', 'Hall', MMF),
    'Site A/Hall',
  ],
  [
    'comes first, when the last used name is another job’s',
    LPCU,
    jobOf('Site A', 'Hall', LPCU),
    'Site B/Cellar',
  ],
])('a tester gets the job that %s', async (_, type, lastUsed, expected) => {
  await use(lastUsed)
  // Moves away from the job again without touching the record of its last use.
  setCurrentProfile(jobOf('Site A', 'Roof', SMF))
  expect(await selectJobForTester(type)).toBe(true)
  expect(current()).toBe(expected)
  expect(store.getState().profileInfo).toMatchObject({
    projectProfileId: expected.split('/')[0],
    currentProfileId: expected.split('/')[1],
  })
})

test('the job stays when it fits already, and when none does', async () => {
  expect(await selectJobForTester(SMF)).toBe(false)
  expect(await selectJobForTester(ProfileType.ATF)).toBe(false)
  expect(current()).toBe('Site A/Roof')
})

test.each([
  ['changed', 'Hall', () => saveCurrentJob({ Operator: 'Ann' })],
  ['renamed', 'Lobby', () => ProfileRepo.update_ProfileName('Lobby', 'Hall', 'Site B')],
])('a job that is %s while it is looked for comes as it is now', async (_, name, change) => {
  await use(await ProfileRepo.getProjectProfile('Site B', 'Hall'))
  const { files } = phone
  // Hands out the old text after the job has changed. The original files are put back first, so
  // the change happens once and its own reads are not caught.
  const readText = async (path: string) => {
    const text = await files.readText(path)
    if (path.endsWith('Site B/Hall/jobsettings.json')) {
      phone.files = files
      await change()
    }
    return text
  }
  phone.files = { ...files, readText }
  await selectJobForTester(MMF)
  expect(current()).toBe(`Site B/${name}`)
  // Compares the whole job, since a stale copy could still bear the right name.
  expect(CurrentProfile).toEqual(await ProfileRepo.getProjectProfile('Site B', name))
})
