import { expect, test } from 'vitest'
import { CloudTree } from './cloudTree'
import { MemoryCloud } from './standIns/memoryCloud'

test('what a drive has told of is not missed because a listing lacks it', async () => {
  let lag = 0
  const cloud = new MemoryCloud({ lag: () => lag })
  const colleague = cloud.connect()
  const job = await colleague.makeFolder(cloud.root, 'Riser')
  const tree = new CloudTree(cloud.connect())
  await tree.refresh()
  await tree.list(cloud.root)

  lag = 1000
  const told = await colleague.write(job.id, '1.json', 'first')
  await tree.refresh()
  // Listed for the first time, then anew.
  expect((await tree.list(job.id)).map(({ name }) => name)).toEqual(['1.json'])
  expect((await tree.listAfresh(job.id)).map(({ name }) => name)).toEqual(['1.json'])

  await colleague.remove(told.id)
  await tree.refresh()
  expect(await tree.listAfresh(job.id)).toEqual([])
})
