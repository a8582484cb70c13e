import { beforeEach, expect } from 'vitest'
import { ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'

/** Before each test of the file: a new multimode job on an empty phone. */
export const beginWithNewJob = (): void =>
  beforeEach(() => {
    useMemoryPlatform()
    setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  })

/** Of the current job, in use and on the disk. */
export async function expectStored(expected: object): Promise<void> {
  const { Project, ProfileName } = CurrentProfile
  const stored = await ProfileRepo.getProjectProfile(Project.Name, ProfileName)
  for (const job of [CurrentProfile, stored]) expect(job).toMatchObject(expected)
}
