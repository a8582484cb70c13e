import { Directory, Encoding } from '@capacitor/filesystem'
import { expect, test } from 'vitest'
import { createPhoneDocuments } from './documents'
import { createFakeFilesystem } from './fakeFilesystem'

const directory = Directory.Documents

/** A phone on which the change of this number fails. */
async function saveWithFailure(failing: number) {
  let count = Number.NEGATIVE_INFINITY
  const plugin = createFakeFilesystem(async kind => {
    if (kind === 'change' && count++ === failing) throw new Error('ENOSPC')
  })
  const file = { path: 'Backup/a.zip', directory: Directory.Data }
  await plugin.writeFile({ ...file, data: 'all of it', encoding: Encoding.UTF8, recursive: true })
  count = 0
  const isSaved = await createPhoneDocuments(plugin)
    .save(file.path)
    .then(
      () => true,
      () => false,
    )
  const { files } = await plugin.readdir({ path: '', directory })
  return { isSaved, names: files.map(({ name }) => name) }
}

test('the shared folder gets a whole file or none, wherever the phone refuses to go on', async () => {
  let failing = 0
  for (; ; failing++) {
    const { isSaved, names } = await saveWithFailure(failing)
    expect(names).toEqual(isSaved ? ['a.zip'] : [])
    if (isSaved) break
  }
  expect(failing).toBeGreaterThan(2)
})

test('a phone without the folder refuses', async () => {
  const plugin = createFakeFilesystem()
  await plugin.writeFile({ path: 'a.zip', directory: Directory.Data, data: '', recursive: true })
  await plugin.rmdir({ path: '', directory, recursive: true })
  await expect(createPhoneDocuments(plugin).save('a.zip')).rejects.toThrow('Missing parent')
})
