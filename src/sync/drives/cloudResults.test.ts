import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CloudStorageType } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { useMemoryPlatform } from '../../platform/standIns/memory'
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

test('jobs are counted with few questions, and with what was heard last when the drive is silent', async () => {
  const [projects] = cloud.tree.childrenOf(cloud.folder.id)
  const tower = cloud.addFolder(projects!, 'Tower')
  for (const job of ['Riser', 'Cellar']) {
    const parent = cloud.addFolder(cloud.addFolder(tower, job), 'TestResults').id
    cloud.tree.add({ name: 'F1$&A_U1$&Pass.json', parent, owner })
  }
  const list = (job: string) => openCloudResults().getTestResultsByProjectAndProfile('Tower', job)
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
