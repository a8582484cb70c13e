/*
 * Holds three implementations of Files to the same behaviour: the one in memory, the SQLite tree
 * behind a message channel, and the Capacitor one on a fake plugin. Each shared test calls create
 * for an empty store of its own, so no state passes from one test to another. A second group,
 * without the phone, checks that apply makes all of its changes or none. The last tests reach into
 * the database itself to count rows and pages, to make a write fail and to fill the disk.
 */
import { describe, expect, onTestFinished, test } from 'vitest'
import type { FileChange, Files } from './files'
import { createBrowserFiles } from './filesBrowser'
import { createCapacitorFiles } from './filesCapacitor'
import { FileTree } from './fileTree'
import { loadSqlite } from './sqlite'
import { createFakeFilesystem } from './standIns/fakeFilesystem'
import { createMemoryFiles } from './standIns/filesMemory'
import { answerCalls, WorkerCalls } from './workerCalls'

/**
 * Loaded once for the whole module, so that createSqliteFiles can open a database without waiting.
 */
const sqlite = await loadSqlite()

/** As in the browser, but in memory and without a thread of its own. */
function createSqliteFiles() {
  const database = new sqlite.oo1.DB(':memory:')
  const tree = new FileTree(database)
  const { port1, port2 } = new MessageChannel()
  // Registers with the running test, so createSqliteFiles has to be called inside one. Closing one
  // port ends the channel for both.
  onTestFinished(() => port1.close())
  port1.start()
  port2.start()
  // The tree answers at one port and the calls leave by the other. Both ends share this thread,
  // yet arguments and results still travel as messages.
  answerCalls<{ files: FileTree }>({ files: async () => tree }, port2)
  const calls = new WorkerCalls<{ files: FileTree }>(() => port1 as unknown as Worker)
  return { database, files: createBrowserFiles(calls.to('files')) }
}

/**
 * These are functions and not finished stores, as each test needs a new one.
 */
const implementations: [string, () => Files][] = [
  ['memory', createMemoryFiles],
  ['the browser', () => createSqliteFiles().files],
  [
    'the phone',
    () => {
      // One plugin serves as both arguments, so all calls see the same stored files.
      const plugin = createFakeFilesystem()
      return createCapacitorFiles(plugin, plugin)
    },
  ],
]

const names = async (files: Files, path: string) =>
  (await files.list(path)).map(entry => entry.name)

describe.each(implementations)('files in %s', (_, create) => {
  test('a text and bytes come back as they were written', async () => {
    const files = create()
    // The byte order mark has to survive, though a TextDecoder drops it by default. Letters
    // outside ASCII make the size in bytes differ from the length of the text.
    const text = '\uFEFF{"Léngth":"12 µm"}\r\n'
    // Values wrap at 256: index 37 gives 259, stored as 3.
    const bytes = Uint8Array.from({ length: 30_000 }, (_, index) => index * 7)
    // The longer first text would show through if an overwrite left its tail. The leading and the
    // double slash name the same file as the plain path below.
    await files.write('/Projects//A/job.json', 'old and longer than the new one')
    await files.write('Projects/A/job.json', text)
    // A view into a larger buffer: 29,995 bytes must be stored, not the 30,000 behind it.
    await files.write('picture.jpg', bytes.subarray(5))
    expect(await files.readText('Projects/A/job.json')).toBe(text)
    expect(await files.readBytes('picture.jpg')).toEqual(bytes.slice(5))
    expect(await files.list('Projects/A')).toEqual([
      {
        name: 'job.json',
        path: 'Projects/A/job.json',
        size: new TextEncoder().encode(text).length,
        modifiedAt: expect.any(Number),
        isFolder: false,
      },
    ])
  })

  test('work that needs the files for itself waits for changes, and others wait for it', async () => {
    const files = create()
    // Not awaited, so that the listing inside alone finds "old" only if alone waits for earlier
    // changes.
    const before = files.write('A/old', 'old')
    const log: string[] = []
    const work = files.alone(async own => {
      log.push(...(await names(files, 'A')))
      // Started here but handed out unawaited: they wait for this work to end, so awaiting them
      // inside would block both for good.
      const others = [
        () => files.write('A/late', 'late'),
        () => files.apply([{ remove: 'A/old' }]),
        () => files.makeFolder('A/folder'),
      ].map(change => change())
      await own.write('A/own', 'own')
      // Called on own, a nested alone must run at once and not queue behind the work that it is
      // part of.
      await own.alone(inner => inner.move('A/own', 'A/moved'))
      log.push(...(await names(files, 'A')))
      return others
    })
    await Promise.all([before, ...(await work)])
    // The second listing still has "old" and has neither "late" nor "folder": the three outside
    // changes have not run yet.
    expect(log).toEqual(['old', 'moved', 'old'])
    expect(await names(files, 'A')).toEqual(['folder', 'late', 'moved'])

    // Work that fails passes its error on and must also let go of the files, or the removal after
    // it would wait forever.
    await expect(files.alone(() => Promise.reject(new Error('EIO')))).rejects.toThrow('EIO')
    await files.remove('A')
  })

  test('a file grows by pieces and is read by parts', async () => {
    const files = create()
    const bytes = Uint8Array.from({ length: 9000 }, (_, index) => index * 7)
    const piece = (index: number) => bytes.subarray(index * 3000, (index + 1) * 3000)
    await files.write('A/long.zip', piece(0))
    // In FileTree an empty piece is stored under start 3000, the same key that the next piece
    // needs, so that one has to replace it.
    await files.append('A/long.zip', new Uint8Array())
    for (const index of [1, 2]) await files.append('A/long.zip', piece(index))
    expect(await files.list('A')).toMatchObject([{ size: 9000 }])
    await files.move('A', 'B')
    await files.copy('B', 'C')
    // Overwriting must also drop the appended pieces of B, and must leave those of the copy C
    // alone.
    await files.write('B/long.zip', 'short')
    expect(await files.readText('B/long.zip')).toBe('short')
    await files.remove('B')
    expect(await files.readBytes('C/long.zip')).toEqual(bytes)
    // In turn: one byte on each side of a seam, a part that touches all three pieces, exactly the
    // middle piece, a length cut to the last 10 bytes, a start at the end, and a length of zero.
    for (const [start, length] of [
      [2999, 2],
      [100, 8000],
      [3000, 3000],
      [8990, 100],
      [9000, 10],
      [5, 0],
    ] as const) {
      const part = await files.readBytes('C/long.zip', start, length)
      expect(part, `${length} from ${start}`).toEqual(bytes.slice(start, start + length))
    }
    // Appending makes no file: it has to exist already.
    await expect(files.append('C/none.zip', bytes)).rejects.toThrow('ENOENT')
    await expect(files.append('C', bytes)).rejects.toThrow('EISDIR')
  })

  test('folders are made with every level, listed by name and deleted with all in them', async () => {
    const files = create()
    expect(await files.list('')).toEqual([])
    await files.makeFolder('b/c')
    // Making a folder that is already there is no error.
    await files.makeFolder('b')
    await files.write('a.txt', '')
    await files.write('b/c/deep.txt', 'x')
    // Both "/" and the empty path list the root. The folder's size must be 0, although the fake
    // plugin reports 4096 for it.
    expect(await files.list('/')).toMatchObject([
      { name: 'a.txt', isFolder: false },
      { name: 'b', path: 'b', size: 0, isFolder: true },
    ])
    await files.remove('b')
    expect(await files.exists('b/c/deep.txt')).toBe(false)
    expect(await names(files, '')).toEqual(['a.txt'])
  })

  test('what is missing is told as such', async () => {
    const files = create()
    await files.write('file', 'x')
    // A path below a file, as in readBytes, counts as missing too and not as a wrong kind of
    // entry.
    const attempts = {
      readText: files.readText('no/such.txt'),
      readBytes: files.readBytes('file/below'),
      list: files.list('no'),
      move: files.move('no', 'new'),
      copy: files.copy('no', 'new'),
      remove: files.remove('no'),
    }
    for (const [name, attempt] of Object.entries(attempts)) {
      await expect(attempt, name).rejects.toThrow('ENOENT')
    }
    expect(await files.exists('no')).toBe(false)
    // The failed move and copy must not leave a "new" behind.
    expect(await names(files, '')).toEqual(['file'])
  })

  test('a move takes all along, and never replaces anything', async () => {
    const files = create()
    await files.write('A/results/1.json', 'one')
    await files.write('B/results/2.json', 'two')
    await expect(files.move('A', 'B')).rejects.toThrow('EEXIST')
    await expect(files.move('A/results/1.json', 'B/results/2.json')).rejects.toThrow('EEXIST')
    // Only the refusal is compared here, as no message is named.
    await expect(files.move('A', 'A/inner')).rejects.toThrow()
    // The missing parent RecycleBin is made by the move.
    await files.move('A', 'RecycleBin/A')
    expect(await names(files, '')).toEqual(['B', 'RecycleBin'])
    expect(await files.readText('RecycleBin/A/results/1.json')).toBe('one')
    expect(await files.readText('B/results/2.json')).toBe('two')
  })

  test('of two that go to the same place at once, one stays where it was', async () => {
    const files = create()
    await files.write('1.json', 'one')
    await files.write('2.json', 'two')
    // Both start before either is awaited, and both need the folder A, which does not exist yet.
    const moves = [files.move('1.json', 'A/new.json'), files.move('2.json', 'A/new.json')]
    const outcomes = (await Promise.allSettled(moves)).map(({ status }) => status)
    // Sorted, because it does not matter which of the two wins.
    expect(outcomes.sort()).toEqual(['fulfilled', 'rejected'])
    // The folder A and the file that stayed. Had one overwritten the other, A would be alone.
    expect(await files.list('')).toHaveLength(2)
  })

  test('a copy is on its own, and replaces a file but never a folder', async () => {
    const files = create()
    await files.write('A/results/1.json', 'one')
    await files.write('1.json', 'old')
    await files.copy('A', 'B/A')
    await files.copy('A/results/1.json', '1.json')
    // A copy onto itself must change nothing. FileTree returns early for it, as it would otherwise
    // delete the source as the old target.
    await files.copy('1.json', '1.json')
    await files.write('A/results/1.json', 'changed')
    expect(await files.readText('B/A/results/1.json')).toBe('one')
    expect(await files.readText('1.json')).toBe('one')
    await expect(files.copy('A', 'B')).rejects.toThrow('EEXIST')
    await expect(files.copy('1.json', 'B')).rejects.toThrow('EEXIST')
    await expect(files.copy('A', 'A/inner')).rejects.toThrow()
  })

  test('several changes are made in their order', async () => {
    const files = create()
    await files.write('A/label.json', '1')
    await files.write('A/old.json', 'inspected')
    // The order matters: the move carries the earlier writes along to B. Were B/late.json written
    // first, B would exist and the move would be refused.
    await files.apply([
      { write: 'A/results/1.json', content: 'passed' },
      { write: 'A/label.json', content: '2' },
      { remove: 'A/old.json' },
      { move: 'A', to: 'B' },
      { write: 'B/late.json', content: Uint8Array.of(51) },
    ])
    expect(await names(files, '')).toEqual(['B'])
    expect(await names(files, 'B')).toEqual(['label.json', 'late.json', 'results'])
    expect(await files.readText('B/label.json')).toBe('2')
    // Byte 51 is the character "3" in UTF-8.
    expect(await files.readText('B/late.json')).toBe('3')
  })

  test('a folder and a file never take the place of each other', async () => {
    const files = create()
    await files.write('folder/file', 'x')
    await expect(files.write('folder', 'x')).rejects.toThrow()
    await expect(files.write('folder/file/below', 'x')).rejects.toThrow()
    await expect(files.makeFolder('folder/file')).rejects.toThrow()
    await expect(files.readText('folder')).rejects.toThrow()
    await expect(files.list('folder/file')).rejects.toThrow()
    expect(await files.readText('folder/file')).toBe('x')
  })

  // The last two stand for the root, which can be listed but not written, moved or removed. A path
  // with ".." is refused even where it would stay inside.
  test.each(['..', 'a/../b', './a', 'a\\b', 'a\0', '', '/'])('refuses the path %j', async path => {
    const files = create()
    await files.write('a/kept', 'x')
    await expect(files.write(path, 'x')).rejects.toThrow('EINVAL')
    // The path is checked before the entry is looked for, so the error is EINVAL even where
    // nothing exists.
    await expect(files.remove(path)).rejects.toThrow('EINVAL')
    await expect(files.move(path, 'new')).rejects.toThrow('EINVAL')
    await expect(files.copy('a', path)).rejects.toThrow('EINVAL')
    expect(await files.readText('a/kept')).toBe('x')
  })
})

// Implementations are left out by their name in the list above, so renaming "the phone" there
// would bring it into this group.
describe.each(implementations.filter(([name]) => name !== 'the phone'))(
  'files in %s',
  (_, create) => {
    test.each([
      ['a missing file', { remove: 'A/no.json' }],
      ['a taken place', { move: 'A/label.json', to: 'taken' }],
      ['a bad path', { write: '../out', content: 'x' }],
    ] satisfies [string, FileChange][])(
      'none of several changes is made after %s',
      async (_, bad) => {
        const files = create()
        await files.write('A/label.json', '1')
        await files.write('taken', 'x')
        // The first four succeed, and A even goes to B and back, so the bad one finds A in its
        // place and fails for its own reason. All four then have to be undone.
        const changes: FileChange[] = [
          { write: 'A/new.json', content: 'x' },
          { write: 'taken', content: 'changed' },
          { move: 'A', to: 'B' },
          { move: 'B', to: 'A' },
          bad,
        ]
        await expect(files.apply(changes)).rejects.toThrow()
        expect(await names(files, '')).toEqual(['A', 'taken'])
        expect(await names(files, 'A')).toEqual(['label.json'])
        expect(await files.readText('taken')).toBe('x')
      },
    )
  },
)

test('in the browser a folder moves with all in it as one row, and a listing needs no content', async () => {
  const { database, files } = createSqliteFiles()
  await files.apply(
    Array.from({ length: 50 }, (_, index) => ({ write: `A/${index}.json`, content: 'x' })),
  )
  // Counts all rows changed since the database was opened, so only the difference belongs to the
  // move.
  const before = database.changes(true)
  await files.move('A', 'B')
  expect(database.changes(true) - before).toBe(1)
  // Any listing that touched the contents would now fail.
  database.exec('DROP TABLE contents')
  expect(await files.list('B')).toHaveLength(50)
})

test('in the browser a file that grows is not written again', async () => {
  const { database, files } = createSqliteFiles()
  await files.write('long.zip', new Uint8Array(1_000_000))
  const pages = () => database.selectValue('PRAGMA page_count') as number
  const before = pages()
  const written = database.changes(true)
  await files.append('long.zip', new Uint8Array(4000))
  // With pages of 4096 bytes, 4000 new bytes need only a few, while a second copy of the million
  // would take about 245.
  expect(pages() - before).toBeLessThan(5)
  // One row for the added piece and one for the entry's new size.
  expect(database.changes(true) - written).toBe(2)
})

test('in the browser a write that fails half way leaves the old content', async () => {
  const { database, files } = createSqliteFiles()
  await files.write('job.json', 'old')
  // FileTree writes the entry before the contents, so the size is already 15 when the trigger
  // fails. Only the rollback of the transaction brings back 3.
  database.exec(`CREATE TRIGGER fail BEFORE INSERT ON contents
    BEGIN SELECT RAISE(ABORT, 'disk full'); END`)
  await expect(files.write('job.json', 'new, and longer')).rejects.toThrow('disk full')
  expect(await files.readText('job.json')).toBe('old')
  expect(await files.list('')).toMatchObject([{ size: 3 }])
})

test('in the browser results fit on a full disk until it is told', async () => {
  const { database, files } = createSqliteFiles()
  // Has to come before the limit: the tree counts free pages as room only after it has taken room
  // once itself.
  expect(await files.keepRoom()).toBe(true)
  const fill = (pages: unknown) => database.exec(`PRAGMA max_page_count = ${pages}`)
  // With the limit at the present size the file cannot grow, as on a full disk, and writes live on
  // free pages alone.
  fill(database.selectValue('PRAGMA page_count'))
  let stored = 0
  while (await files.keepRoom()) await files.write(`${stored++}.json`, 'x'.repeat(10_000))
  // Room goes from 512 KiB down to 128 KiB before a refill is tried and fails. That is 393,216
  // bytes, at most about 39 files of 10,000, and fewer as pages are not filled to the end.
  expect(stored).toBeGreaterThan(30)
  fill(1_000_000)
  // A refusal does not last: once the file can grow, room is taken again.
  expect(await files.keepRoom()).toBe(true)
  expect(await files.list('')).toHaveLength(stored)
})
