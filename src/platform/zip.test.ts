/*
 * Packs folders into zip archives, unpacks them and compares what comes out with what went in. The
 * other library, fflate, stands on the far side: it opens what packZip wrote and makes archives
 * for unpackZip to read. Damaged bytes and forbidden names must end in a DamagedZipError, never in
 * wrong files. The files are made anew before each test, so a test may replace their methods.
 */
import { unzipSync, zipSync } from 'fflate'
import { beforeEach, describe, expect, test } from 'vitest'
import type { Files } from './files'
import { createMemoryFiles } from './standIns/filesMemory'
import { readAll } from './standIns/watchedFiles'
import { listTree, packZip, unpackZip } from './zip'
import { DamagedZipError, readZip } from './zipReader'

let files: Files

beforeEach(() => {
  files = createMemoryFiles()
})

const pack = async (folder: string, name?: string) =>
  packZip(files, await listTree(files, folder, name), 'a.zip')

/** More than is read or written at once. */
const picture = Uint8Array.from({ length: 700_000 }, (_, index) => (index * index) % 251)

test('a folder comes back whole, and other programs can read the archive', async () => {
  await files.write('Tower/Flöör 2/result.json', 'passed')
  await files.write('Tower/picture.jpg', picture)
  await files.write('Tower/empty', '')
  await files.makeFolder('Tower/New/TestResults')
  const shares: number[] = []
  const onProgress = (share: number) => void shares.push(share)
  const sources = await listTree(files, 'Tower', 'Projects/Tower/')
  await packZip(files, sources, 'a.zip', { onProgress })
  // Looks only at the entries named here. An empty folder is an entry without bytes whose name
  // ends in a slash.
  expect(unzipSync(await files.readBytes('a.zip'))).toMatchObject({
    'Projects/Tower/Flöör 2/result.json': new TextEncoder().encode('passed'),
    'Projects/Tower/New/TestResults/': new Uint8Array(),
  })
  await unpackZip(files, 'a.zip', 'B', { onProgress })
  // The paths from readAll begin with the folder it was given, so Tower/empty is expected as
  // B/Projects/Tower/empty.
  expect(await readAll(files, 'B/Projects')).toEqual(
    Object.fromEntries(
      Object.entries(await readAll(files, 'Tower')).map(([path, text]) => [
        `B/Projects/${path}`,
        text,
      ]),
    ),
  )
  const unpacked = await files.readBytes('B/Projects/Tower/picture.jpg')
  expect(Buffer.compare(unpacked, picture)).toBe(0)
  expect(await files.list('B/Projects/Tower/New')).toMatchObject([{ name: 'TestResults' }])
  // Both runs push to the same list, so a share of exactly 1 must turn up twice in all.
  expect(shares.filter(share => share === 1)).toHaveLength(2)
})

test('a long file is packed and unpacked in parts, whichever program has packed it', async () => {
  // Each value is cut to a byte when it is stored: index 200 gives 40000 >> 7 = 312, which is kept
  // as 56.
  const long = new Uint8Array(9_000_000).map((_, index) => (index * index) >> 7)
  await files.write('A/1.json', 'before')
  await files.write('A/Mill.zip', long)
  await files.write('A/2.json', 'after')
  await pack('A')
  const archive = await files.readBytes('a.zip')
  expect(Buffer.compare(unzipSync(archive)['Mill.zip']!, long)).toBe(0)
  await files.write('b.zip', zipSync(unzipSync(archive), { level: 1 }))

  let longest = 0
  // The original is kept for the comparisons of the test itself, which read all 9,000,000 bytes at
  // once and would spoil the measure.
  const { readBytes } = files
  files.readBytes = async (...part) => {
    const bytes = await readBytes(...part)
    longest = Math.max(longest, bytes.length)
    return bytes
  }
  const unpack = async (name: string) => {
    await unpackZip(files, `${name}.zip`, name)
    return Buffer.compare(await readBytes(`${name}/Mill.zip`), long)
  }
  expect([await unpack('a'), await unpack('b')]).toEqual([0, 0])
  // The first packing ran before reads were measured, so this one brings the reads of packing into
  // the limit below.
  await pack('A')
  expect(longest).toBeLessThan(5_000_000)
  expect(await files.readText('b/2.json')).toBe('after')

  // Flips one bit in a copy. The archive must be longer than 5,000,000 bytes, or with() throws a
  // RangeError, so the long file must not pack too well.
  const damaged = archive.with(5_000_000, archive[5_000_000]! ^ 1)
  await files.write('a.zip', damaged)
  await expect(unpackZip(files, 'a.zip', 'C')).rejects.toThrow(DamagedZipError)
})

test('an archive of another program is read', async () => {
  // Made by Python: an empty folder, a stored and a packed file, with more about one than is needed.
  const archive =
    'UEsDBBQAAAgAAO5tl10AAAAAAAAAAAAAAAAHAAAARmzDuG9yL1BLAwQUAAAAAAAAACFYsyROlggAAAAIAAAACgAAAHN0b3JlZC50eHRhcyBpdCBpc1BLAwQUAAAICAAAACFYfRA83wwAAAA/AAAAEQAGAEZsw7hvci9wYWNrZWQudHh0mZkCAGFiK0hMzk5NUSggkwIAUEsBAhQDFAAACAAA7m2XXQAAAAAAAAAAAAAAAAcAAAAAAAAAAAAQAP1BAAAAAEZsw7hvci9QSwECFAMUAAAAAAAAACFYsyROlggAAAAIAAAACgAAAAAAAAAAAAAAgAElAAAAc3RvcmVkLnR4dFBLAQIUAxQAAAgIAAAAIVh9EDzfDAAAAD8AAAARAAYAAAAAAAAAAACAAVUAAABGbMO4b3IvcGFja2VkLnR4dJmZAgBhYlBLBQYAAAAAAwADALIAAACWAAAAAAA='
  await files.write('a.zip', Buffer.from(archive, 'base64'))
  await unpackZip(files, 'a.zip', 'A')
  expect(await readAll(files, 'A')).toEqual({
    'A/Fløor/packed.txt': 'packed '.repeat(9),
    'A/stored.txt': 'as it is',
  })
})

test('more files than the end of an archive can count are all found', async () => {
  // The end record of a zip has two bytes for the count, which hold 65,535 at most. Cut to them,
  // 66,000 would read as 464.
  const names = Array.from({ length: 66_000 }, (_, index) => `${index}.json`)
  const content = new Uint8Array()
  await files.write('a.zip', zipSync(Object.fromEntries(names.map(name => [name, content]))))
  const found: string[] = []
  for await (const { name } of readZip(files, 'a.zip')) found.push(name)
  expect(found).toEqual(names)
})

test('whatever byte is lost or changed, nothing wrong comes out', async () => {
  await files.write('A/1.json', '{"Result":"Pass"}')
  await files.write('A/2.json', '{"Result":"Fail"}')
  await pack('A')
  const sound = await files.readBytes('a.zip')
  // Moved first, so that the expected paths begin with B, where each try unpacks. It is then
  // removed, so that no try finds files that it did not write.
  await files.move('A', 'B')
  const expected = await readAll(files, 'B')
  await files.remove('B')
  // Gives the error back instead of throwing it, so that the loops can look at its type. Both
  // handlers belong to one then(), so a failed expect in the first is not taken for an outcome by
  // the second but fails the test.
  const tryOut = async (bytes: Uint8Array) => {
    await files.write('a.zip', bytes)
    return unpackZip(files, 'a.zip', 'B').then(
      async () => {
        // Only what no file depends on may have changed, such as a time.
        expect(await readAll(files, 'B')).toEqual(expected)
        await files.remove('B')
        return 'sound'
      },
      async error => {
        await files.remove('B')
        return error
      },
    )
  }
  // From an empty file to one that lacks only its last byte.
  for (let length = 0; length < sound.length; length++) {
    expect(await tryOut(sound.subarray(0, length)), `${length} bytes`).toBeInstanceOf(
      DamagedZipError,
    )
  }
  // The exclusive or changes two bits, so the byte is different whatever it was: 0x50 becomes
  // 0x41. Each try starts from the sound bytes, as with() makes a copy.
  for (const index of sound.keys()) {
    const outcome = await tryOut(sound.with(index, sound[index]! ^ 0x11))
    if (outcome !== 'sound') expect(outcome, `byte ${index}`).toBeInstanceOf(DamagedZipError)
  }
})

describe('refuses, before anything is unpacked,', () => {
  // The last name has only 95 characters but 90 × 3 + 5 = 275 bytes in UTF-8, more than the 255
  // that many file systems allow.
  test.each([
    '../out.json',
    'job/../../out.json',
    '/etc/out.json',
    'job//out.json',
    'C:\\out.json',
    './out.json',
    'zero\0.json',
    `${'線'.repeat(90)}.json`,
  ])('the name %j', async name => {
    const text = new TextEncoder().encode('x')
    // The good file comes first, so unpacking that checked each name only on reaching it would
    // leave this one behind.
    await files.write('a.zip', zipSync({ 'good.json': text, [name]: text }))
    await expect(unpackZip(files, 'a.zip', 'A/B')).rejects.toThrow(DamagedZipError)
    // Looks at the folder above the target, where ../out.json would have landed.
    expect(await readAll(files, 'A')).toEqual({})
  })
})

test('an archive that was not written as it should be is told', async () => {
  await files.write('A/1.json', 'passed')
  const { append } = files
  // Changes the byte at index 40 of each piece that is long enough to have one. Nothing is
  // unpacked here, so packing itself must notice.
  files.append = (path, bytes) =>
    append(
      path,
      bytes.map((byte, i) => (i === 40 ? byte + 1 : byte)),
    )
  await expect(pack('A')).rejects.toThrow(DamagedZipError)
})

test('packing and unpacking end when they are cancelled', async () => {
  for (let index = 0; index < 200; index++) await files.write(`A/${index}`, 'x')
  const cancel = new AbortController()
  // The first report of progress cancels the work. The signal stays aborted, so the unpacking
  // below begins with it already set.
  const watch = { signal: cancel.signal, onProgress: () => cancel.abort() }
  await expect(packZip(files, await listTree(files, 'A'), 'a.zip', watch)).rejects.toThrow('abort')
  // Packs again without the signal, so that there is a whole archive to unpack.
  await pack('A')
  await expect(unpackZip(files, 'a.zip', 'B', watch)).rejects.toThrow('abort')
  expect((await files.list('B')).length).toBeLessThan(200)
})
