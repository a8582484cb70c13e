/*
 * Runs moveInto against a cloud kept in memory whose listings can lag behind. Folders are made
 * through the plain store, while moveInto gets a context whose tree lists through a wrapper that
 * holds back chosen items. What is left in the cloud is then compared as a nested tree.
 */
import { expect, test } from 'vitest'
import { CloudTree } from './cloudTree'
import type { CloudStore } from './drives/cloudStore'
import { MemoryCloud, type StoredItem } from './standIns/memoryCloud'
import type { SyncContext } from './syncContext'
import { SyncRecords } from './syncRecords'
import { moveInto } from './tidyTwins'

const cloud = new MemoryCloud()
const store = cloud.connect()

/** Missing from the next listing. */
const late = new Set<string>()
const lateStore: CloudStore = {
  ...store,
  // Set.delete answers true only for an id still in the set, so an item is held back from one
  // listing and appears in the next.
  list: async (...what) => (await store.list(...what)).filter(({ id }) => !late.delete(id)),
}
const context = { tree: new CloudTree(lateStore), records: new SyncRecords('org') } as SyncContext

/**
 * The result's name is its content too; without one, `file` is undefined and TestResults stays
 * empty.
 */
async function makeJob(parent: string, name: string, Id: string, result?: string) {
  const job = await store.makeFolder(parent, name)
  const results = await store.makeFolder(job.id, 'TestResults')
  const settings = await store.write(job.id, 'jobsettings.json', JSON.stringify({ Data: { Id } }))
  const file = result && (await store.write(results.id, result, result))
  return { job, settings, file }
}
/**
 * A folder becomes { name: [...] }, even when empty, and a file just its name. The order of the
 * entries counts in toEqual.
 */
const describe = ({ name, inside }: StoredItem): unknown =>
  inside ? { [name]: inside.map(describe) } : name

test('a result that a listing lacks stays with its job when two folders of it become one', async () => {
  const project = await store.makeFolder(cloud.root, 'Tower')
  const to = await makeJob(project.id, 'Riser', 'one')
  const from = await makeJob(project.id, 'Riser 2', 'one', '1.json')
  const merger = { identity: 'tower', from: from.job, to: to.job, isSource: false }
  late.add(to.settings.id).add((from.file as { id: string }).id)
  await moveInto(context, merger)
  // Asks the plain store, so this look uses up nothing in `late`.
  const [left] = (await store.list(from.job.id)).filter(({ folder }) => !folder)
  expect(left?.name).toBe('jobsettings.json')
  // Now 1.json is listed and moves over; the old folder holds nothing but settings and can go.
  await moveInto(context, merger)
  expect(cloud.read(project.id).map(describe)).toEqual([
    { Riser: [{ TestResults: ['1.json'] }, 'jobsettings.json'] },
  ])
})

test('two jobs whose settings are not listed yet do not become one with their projects', async () => {
  const [to, from] = [
    await store.makeFolder(cloud.root, 'Mall'),
    await store.makeFolder(cloud.root, 'Mall 2'),
  ]
  const jobs = [
    await makeJob(to.id, 'Riser', 'one', '1.json'),
    await makeJob(from.id, 'Riser', 'two', '2.json'),
  ]
  // With both identities unknown, a bare comparison would find undefined equal to undefined and
  // merge the jobs.
  for (const { settings } of jobs) late.add(settings.id)
  await moveInto(context, { identity: 'mall', from, to, isSource: false })
  expect(cloud.read(to.id).map(describe)).toEqual([
    { Riser: [{ TestResults: ['1.json'] }, 'jobsettings.json'] },
    { 'Riser (2)': [{ TestResults: ['2.json'] }, 'jobsettings.json'] },
  ])
})
