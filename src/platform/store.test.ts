/*
 * Tests what becomes of stored data when a file is damaged, cannot be opened for a while, or meets
 * values of an earlier run. `Disk` carries the bytes of the files from one start to the next.
 * Databases opened after `start` live in memory, and their changes reach `contents` only through
 * `end`, which the next `start` calls first.
 */
import type { SAHPoolUtil, Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm'
import { beforeEach, expect, test, vi } from 'vitest'
import { ShippedDatabase } from './shippedDatabase'
import { databaseFromScript, loadSqlite } from './sqlite'
import { openBytes } from './standIns/databaseMemory'
import { openStore } from './store'
import { DAMAGED_STORE } from './valueTable'

/**
 * Awaited while the file loads, because the table of error codes below is built before any test
 * runs.
 */
const sqlite = await loadSqlite()
const { capi, SQLite3Error } = sqlite

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

/** The files of the browser's private file system, between one start of the app and the next. */
class Disk {
  readonly contents = new Map<string, Uint8Array>()
  private open = new Map<string, SqliteDatabase>()
  failure: Error | undefined

  /** What SQLite sees of it after a start. */
  start(): SAHPoolUtil {
    this.end()
    const { contents, open } = this
    const openFile = (path: string) => {
      // Fails at the opening of a file, before its bytes are looked at, so the content stays whole
      // for a later start.
      if (this.failure) throw this.failure
      const bytes = contents.get(path)
      // An unknown path opens as an empty database. It appears in `contents` only after `end`.
      const database = bytes ? openBytes(sqlite, bytes) : new sqlite.oo1.DB(':memory:')
      open.set(path, database)
      return database
    }
    return {
      getFileNames: () => [...contents.keys()],
      addCapacity: async () => 0,
      importDb: (path: string, bytes: Uint8Array) => void contents.set(path, bytes),
      // Has to leave both maps: a database that stayed in `open` would be written back by `end`.
      unlink: (path: string) => [open, contents].map(all => all.delete(path)),
      // A plain function, since an arrow function cannot be called with `new`. The database it
      // returns takes the place of the new object.
      OpfsSAHPoolDb: function OpenFile(path: string) {
        return openFile(path)
      },
    } as unknown as SAHPoolUtil
  }

  end(): void {
    for (const [path, database] of this.open) {
      // A closed database can no longer be exported; its file keeps the bytes it had.
      if (database.isOpen()) this.contents.set(path, capi.sqlite3_js_db_export(database))
    }
    // A new map instead of a cleared one: a pool of an earlier start holds on to the old map, so
    // what it opens late does not get into the next run.
    this.open = new Map()
  }
}

const PAGE = 4096

/**
 * Most of these change the array they are given, so the tests pass a copy. The page of waste
 * covers the bytes 4096 to 8191; the file without an end keeps its first 8192.
 */
const damages: [string, (bytes: Uint8Array) => Uint8Array][] = [
  ['another beginning', bytes => bytes.fill(7, 0, 100)],
  ['empty pages', bytes => bytes.fill(0, PAGE)],
  ['a page of waste', bytes => bytes.fill(0xa5, PAGE, 2 * PAGE)],
  ['no end', bytes => bytes.slice(0, 2 * PAGE)],
]

async function diskWithFiles(): Promise<Disk> {
  const disk = new Disk()
  const { files } = await openStore(sqlite, disk.start())
  // With 12288 characters the content alone is longer than the two pages that the shortest damage
  // leaves.
  files.apply([{ write: 'job.json', content: 'x'.repeat(3 * PAGE) }])
  disk.end()
  return disk
}

test.each(damages)(
  'a store with %s is kept beside a new one, until the user knows',
  async (_, damage) => {
    const disk = await diskWithFiles()
    const damaged = damage(disk.contents.get('/store-1.db')!.slice())
    disk.contents.set('/store-1.db', damaged)

    const { files, values } = await openStore(sqlite, disk.start())
    expect(files.list('')).toEqual([])
    files.apply([{ write: 'new.json', content: 'new' }])
    expect(values.get(DAMAGED_STORE)).toBe('/store-1.db')

    const second = await openStore(sqlite, disk.start())
    expect(second.values.get(DAMAGED_STORE)).toBe('/store-1.db')
    // The null stands for the user having been told; until then each start reports the damage
    // again.
    second.values.set({ setAt: Date.now(), values: { [DAMAGED_STORE]: null } })

    const third = await openStore(sqlite, disk.start())
    expect(third.values.get(DAMAGED_STORE)).toBe(null)
    expect(third.files.readText('new.json')).toBe('new')
    // Compares the array itself and not its content: had anything exported or imported the file
    // since, another array would lie here.
    expect(disk.contents.get('/store-1.db')).toBe(damaged)
  },
)

test.each([
  ['a full disk', capi.SQLITE_FULL],
  ['a failed read', capi.SQLITE_IOERR],
  ['a busy file', capi.SQLITE_BUSY],
  ['a file that cannot be opened', capi.SQLITE_CANTOPEN],
])('%s replaces nothing', async (_, code) => {
  const disk = await diskWithFiles()
  disk.failure = Object.assign(new SQLite3Error('for once'), { resultCode: code })
  await expect(openStore(sqlite, disk.start())).rejects.toThrow('for once')
  disk.failure = undefined
  const { files, values } = await openStore(sqlite, disk.start())
  expect(files.list('')).toHaveLength(1)
  expect(values.get(DAMAGED_STORE)).toBe(null)
  // Needed before the look at the names, since a second store would show in `contents` only now.
  disk.end()
  expect([...disk.contents.keys()]).toEqual(['/store-1.db'])
})

test.each(damages)('a shipped database with %s begins anew', async (_, damage) => {
  const content = databaseFromScript(sqlite, 'CREATE TABLE log (text); CREATE TABLE other (text);')
  const source = {
    name: 'log.db',
    contentUrl: `data:;base64,${Buffer.from(content).toString('base64')}`,
  }
  const disk = new Disk()
  disk.contents.set('/log.db', damage(content.slice()))
  const database = new ShippedDatabase(sqlite, disk.start())
  const statement = { sql: "INSERT INTO log VALUES ('x')" }
  // Both begin before either is awaited, so they meet the damaged file together. Two rows at the
  // end show that neither write was lost to the new beginning.
  const writes = [database.run(source, statement), database.runAll(source, [statement])]
  await Promise.all(writes)
  expect((await database.run(source, { sql: 'SELECT * FROM log' })).rows).toHaveLength(2)
})

test('a value of an earlier run takes the place of an older one only', async () => {
  const { values } = await openStore(sqlite, new Disk().start())
  // The null at 10 counts as a value too: `gone9` is older and does not bring the name back.
  // `fresh` has no value yet and takes the one of 9, while `b` gives way to 11.
  values.set({ setAt: 10, values: { a: 'a10', b: 'b10', gone: null } })
  values.setLate({ setAt: 9, values: { a: 'a9', gone: 'gone9', fresh: 'fresh9' } })
  values.setLate({ setAt: 11, values: { b: 'b11' } })
  const names = ['a', 'b', 'gone', 'fresh']
  expect(names.map(name => values.get(name))).toEqual(['a10', 'b11', null, 'fresh9'])
})
