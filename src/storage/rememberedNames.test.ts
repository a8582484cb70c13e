/*
 * Checks that remembered names stay right through writes, moves, copies, deletions and whole steps
 * without listing the folder again. The memory platform takes the place of the phone, and a spy on
 * its list call counts how often the disk is asked.
 */
import { expect, test, vi } from 'vitest'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { MarvexFileManager as files } from './fileManager'
import { RememberedNames } from './rememberedNames'
import { inOneStep } from './storageManager'

test('names are right after every kind of change, and the folder is listed once', async () => {
  const phone = useMemoryPlatform()
  const names = new RememberedNames()
  const list = vi.spyOn(phone.files, 'list')
  const look = (folder = 'Job/Results') => names.list(folder, name => name.startsWith('I1'))
  await files.writeText('Job/Results/I1 a', '')
  await files.writeText('Job/Results/F1 a', '')
  // What changes while the folder is being listed counts as well.
  const [before] = await Promise.all([look(), files.writeText('Job/Results/I1 b', '')])
  // Only the older file is sure to be here; whether the new one is depends on timing.
  expect(before).toContain('I1 a')
  expect(await look()).toEqual(['I1 a', 'I1 b'])
  await files.moveFileOrFolder('Job/Results/I1 a', 'Job/Results/I1 c')
  await files.copyFile('Job/Results/I1 c', 'Job/Results/I1 d')
  await files.deleteFileOrFolder('Job/Results/I1 b')
  expect(await look()).toEqual(['I1 c', 'I1 d'])
  await inOneStep(async ({ changer }) => {
    await changer.writeText('Job/Results/I1 e', '')
    await changer.deleteFileOrFolder('Job/Results/I1 c')
    await changer.moveFileOrFolder('Job/Results/I1 d', 'Bin/I1 d')
  })
  expect(await look()).toEqual(['I1 e'])
  // Must stand before the moves below, which make the folder be listed anew.
  expect(list).toHaveBeenCalledOnce()

  // Only "Job" is reported, not the files below it, so the names of "Job/Results" are forgotten
  // and the missing folder then lists as empty.
  await files.moveFileOrFolder('Job', 'Old job')
  expect(await look()).toEqual([])
  expect(await look('Old job/Results')).toEqual(['I1 e'])
  await files.moveFileOrFolder('Old job', 'Job')
  expect(await look()).toEqual(['I1 e'])
})

test('a folder that cannot be listed for once is asked again', async () => {
  const phone = useMemoryPlatform()
  const names = new RememberedNames()
  await files.writeText('Job/I1 a', '')
  vi.spyOn(phone.files, 'list').mockRejectedValueOnce(new Error('EIO'))
  await expect(names.list('Job')).rejects.toThrow('EIO')
  // Had the failed listing been remembered, this would reject as well.
  expect(await names.list('Job')).toEqual(['I1 a'])
})
