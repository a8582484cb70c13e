import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CloudStorageType } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { ProjectRepo } from '../../repositories/projectRepo'
import { organisationMark } from '../../repositories/projectSettings'
import { inOneStep } from '../../storage/storageManager'
import { listPhoneJobs, listPhoneProjects } from '../phoneFolders'
import { SyncRecords } from '../syncRecords'
import { openCloudResults } from './cloudResults'
import { FakeCloud } from './standIns/fakeCloud'

const { owner } = new FakeCloud()
let cloud: FakeCloud

beforeEach(() => {
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date', 'setTimeout'] })
  cloud = new FakeCloud()
  useMemoryPlatform().http.server = cloud.serve
  setCurrentUser(cloud.member(CloudStorageType.GOOGLE_DRIVE))
})
afterEach(() => {
  vi.useRealTimers()
})

/** A job that the drive has, with results. */
function addJob(job: string, ...results: string[]): void {
  const [projects] = cloud.tree.childrenOf(cloud.folder.id)
  const [tower = cloud.addFolder(projects!, 'Tower')] = cloud.tree.childrenOf(projects!.id)
  const parent = cloud.addFolder(cloud.addFolder(tower, job), 'TestResults').id
  for (const name of results) cloud.tree.add({ name, parent, owner })
}
const list = (job: string) => openCloudResults().getTestResultsByProjectAndProfile('Tower', job)

test('jobs are counted with few questions, and with what was heard last when the drive is silent', async () => {
  for (const job of ['Riser', 'Cellar']) addJob(job, 'F1$&A_U1$&Pass.json')
  const both = () => Promise.all([list('Riser'), list('Cellar'), list('Cellar')])
  const names = ['F1$&A_1$&Pass.json']
  expect(await both()).toEqual([names, names, names])
  const { length } = cloud.requests
  expect(await both()).toEqual([names, names, names])
  expect(cloud.requests).toHaveLength(length)

  vi.setSystemTime(Date.now() + 30_000)
  cloud.disturb = () => 'silent'
  const late = both()
  await vi.advanceTimersByTimeAsync(300)
  expect(await late).toEqual([names, names, names])
})

test('what was relabelled or deleted on the phone does not count as the drive still has it', async () => {
  const job = copyTemplateJob('MMF')!
  await ProjectRepo.createProject({ Name: 'Tower' }, {})
  await ProfileRepo.createProfile({
    ...job,
    ProfileName: 'Riser',
    Project: { ...job.Project, Name: 'Tower' },
  })
  const [tower] = await listPhoneProjects()
  const [riser] = await listPhoneJobs(tower!)
  const records = new SyncRecords(organisationMark()!)
  /** The phone has it, too, and may do with it what it likes. */
  const receive = (name: string) =>
    inOneStep(storage => records.noteResults(riser!.identity, { [name]: 'tag' }, storage))

  const [old, recent, late] = ['A_U1', 'B', 'C'].map(label => `F1$&${label}$&Pass.json`)
  addJob('Riser', old!, recent!, late!)
  await receive(old!)
  expect(await list('Riser')).toEqual([recent, late])
  // The drive is not asked again so soon.
  await receive(recent!)
  expect(await list('Riser')).toEqual([late])
})
