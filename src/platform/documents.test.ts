/*
 * Saves and hands over a file on a fake file system, to show that the shared folder ends up with
 * the whole file or nothing, and that the copy in the cache is gone after each outcome. Failures
 * are placed at one change after another, and a cancel falls between two pieces.
 */
import { Directory } from '@capacitor/filesystem'
import { expect, test, vi } from 'vitest'
import { createPhoneDocuments } from './documents'
import type { HandedOver } from './phonePlugin'
import { createFakeFilesystem } from './standIns/fakeFilesystem'

const directory = Directory.Documents
/** Of more than one piece. */
const backup = new File(['all of it'.repeat(200_000)], 'a.zip')

/** A phone on which the change of this number fails. */
async function saveWithFailure(failing: number) {
  // Adding one to minus infinity changes nothing, so no change can match `failing` until the count
  // is set to 0 below.
  let count = Number.NEGATIVE_INFINITY
  const plugin = createFakeFilesystem(async kind => {
    if (kind === 'change' && count++ === failing) throw new Error('ENOSPC')
  })
  await plugin.readdir({ path: '', directory })
  count = 0
  const isSaved = await createPhoneDocuments(plugin)
    .save(backup)
    .then(
      () => true,
      () => false,
    )
  const { files } = await plugin.readdir({ path: '', directory })
  return { isSaved, found: files.map(({ name, size }) => [name, size]) }
}

test('the shared folder gets a whole file or none, wherever the phone refuses to go on', async () => {
  // Each round lets one more change succeed, until the failure lies past the last one and the save
  // goes through.
  let failing = 0
  for (; ; failing++) {
    const { isSaved, found } = await saveWithFailure(failing)
    expect(found).toEqual(isSaved ? [[backup.name, backup.size]] : [])
    if (isSaved) break
  }
  // Shows that the loop did not end early: the 1,800,000 bytes take one writeFile, two appends and
  // a rename.
  expect(failing).toBeGreaterThan(2)
})

test('a file that is cancelled half way leaves nothing there', async () => {
  const cancel = new AbortController()
  const plugin = createFakeFilesystem()
  const append = plugin.appendFile
  // Cancels during the first append, which still goes through. The check before the second piece
  // then throws, and the part file must be removed.
  plugin.appendFile = async piece => {
    cancel.abort()
    return append(piece)
  }
  const saving = createPhoneDocuments(plugin).save(backup, cancel.signal)
  await expect(saving).rejects.toThrow('abort')
  expect((await plugin.readdir({ path: '', directory })).files).toEqual([])
})

test('a phone without the folder refuses', async () => {
  const plugin = createFakeFilesystem()
  await plugin.rmdir({ path: '', directory, recursive: true })
  await expect(createPhoneDocuments(plugin).save(backup)).rejects.toThrow('Missing parent')
})

test.each<[string, boolean | Error]>([
  ['is saved', true],
  ['is cancelled', false],
  ['fails', new Error('No room')],
])(
  'a picture whose place is asked for is handed over whole, and %s without a trace',
  async (_, outcome) => {
    const filesystem = createFakeFilesystem()
    const inCache = async () =>
      (await filesystem.readdir({ path: '', directory: Directory.Cache })).files
    const saveAs = vi.fn(async (picture: HandedOver) => {
      // Looked at while the phone is being asked, the only time at which the copy must exist, and
      // in full size.
      expect(await inCache()).toMatchObject([{ name: picture.path, size: backup.size }])
      if (outcome instanceof Error) throw outcome
      return { isSaved: outcome }
    })
    const documents = createPhoneDocuments(filesystem, { saveAs, download: async () => {} })
    // A rejection becomes a plain value here, so one comparison fits all three outcomes.
    const told = await documents.saveAs(backup).catch(error => error)
    expect(told).toBe(outcome)
    expect(saveAs.mock.lastCall![0]).toMatchObject({ name: 'a.zip', type: backup.type })
    expect(await inCache()).toEqual([])
  },
)
