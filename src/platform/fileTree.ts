import type { PreparedStatement, Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm'
import { fileError } from './fileErrors'
import type { FileChange, FileEntry } from './files'
import { isWithin, splitEntryPath, splitPath } from './paths'

/** A file or folder in its parent folder. A move changes this row and nothing below. */
interface Entry {
  id: number
  isFolder: number
  size: number
}

const ROOT: Entry = { id: 0, isFolder: 1, size: 0 }

// The contents are apart, so that a listing never touches them.
const TABLES = `
  CREATE TABLE IF NOT EXISTS entries (
    id INTEGER PRIMARY KEY,
    parent INTEGER NOT NULL,
    name TEXT NOT NULL,
    isFolder INTEGER NOT NULL,
    size INTEGER NOT NULL,
    modifiedAt INTEGER NOT NULL,
    UNIQUE (parent, name)
  );
  CREATE TABLE IF NOT EXISTS contents (id INTEGER PRIMARY KEY, content BLOB NOT NULL);
  -- What was appended, in the pieces in which it came: the rest of the file is not written again.
  CREATE TABLE IF NOT EXISTS additions (
    id INTEGER NOT NULL,
    start INTEGER NOT NULL,
    content BLOB NOT NULL,
    PRIMARY KEY (id, start)
  );`

/** The pieces of a file from one byte to another. */
const PIECES = `
  SELECT 0 AS start, content FROM contents WHERE id = ?1 AND length(content) > ?2
  UNION ALL
  SELECT start, content FROM additions
    WHERE id = ?1 AND start < ?3 AND start + length(content) > ?2`

/** Bytes that are kept free in the file: fewer are filled up. */
const ROOM = { least: 128 * 1024, full: 512 * 1024 }
/** Twice what the first start writes. */
const FIRST_ROOM = 4 * 1024 * 1024
/** No entry has this id. */
const ROOM_ID = -1
const TAKE_ROOM = 'REPLACE INTO contents VALUES (?, zeroblob(?))'
const FREE_ROOM = 'DELETE FROM contents WHERE id = ?'

type Value = string | number | Uint8Array

/** An entry and all below it. */
const BRANCH = `
  WITH RECURSIVE branch (id) AS (
    VALUES (?) UNION ALL SELECT entries.id FROM entries JOIN branch ON parent = branch.id
  )`

/** The app's files and folders in an SQLite database. Each operation happens wholly or not. */
export class FileTree {
  /** Since the start: free pages alone may come from what was deleted. */
  private isRoomKept = false
  private readonly statements = new Map<string, PreparedStatement>()

  constructor(private readonly database: SqliteDatabase) {
    database.exec(TABLES)
  }

  exists(path: string): boolean {
    return this.find(splitPath(path)) !== undefined
  }

  readText(path: string): string {
    return new TextDecoder('utf-8', { ignoreBOM: true }).decode(this.readBytes(path))
  }

  readBytes(path: string, start = 0, length = Infinity): Uint8Array {
    const { id, size } = this.demandFile(path)
    const end = Math.min(start + length, size)
    const pieces = this.database.selectArrays(PIECES, [id, start, end]) as [number, Uint8Array][]
    const found = new Uint8Array(Math.max(0, end - start))
    for (const [first, content] of pieces) {
      const skipped = Math.max(0, start - first)
      found.set(content.subarray(skipped, end - first), first + skipped - start)
    }
    return found
  }

  append(path: string, content: Uint8Array): void {
    this.database.transaction(() => {
      const { id, size } = this.demandFile(path)
      // An empty piece makes way for the next one.
      this.run('REPLACE INTO additions VALUES (?, ?, ?)', [id, size, content])
      this.run('UPDATE entries SET size = ?, modifiedAt = ? WHERE id = ?', [
        size + content.length,
        Date.now(),
        id,
      ])
    })
  }

  list(path: string): FileEntry[] {
    const parts = splitPath(path)
    const folder = this.find(parts)
    if (!folder) throw fileError.missing(path)
    if (!folder.isFolder) throw fileError.notFolder(path)
    return this.database
      .selectArrays(
        'SELECT name, size, modifiedAt, isFolder FROM entries WHERE parent = ? ORDER BY name',
        [folder.id],
      )
      .map(([name, size, modifiedAt, isFolder]) => ({
        name: name as string,
        path: [...parts, name].join('/'),
        size: size as number,
        modifiedAt: modifiedAt as number,
        isFolder: isFolder === 1,
      }))
  }

  makeFolder(path: string): void {
    this.database.transaction(() => this.makeFolders(splitPath(path)))
  }

  copy(from: string, to: string): void {
    const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
    this.database.transaction(() => {
      const entry = this.demand(from)
      const existing = this.find(target)
      if (existing && (existing.isFolder || entry.isFolder)) throw fileError.exists(to)
      if (entry.isFolder && isWithin(target, source)) throw fileError.intoItself(to)
      if (existing?.id === entry.id) return
      if (existing) this.removeBranch(existing)
      this.copyBranch(entry.id, this.makeFolders(target.slice(0, -1)), target.at(-1)!)
    })
  }

  apply(changes: readonly FileChange[]): void {
    this.database.transaction(() => {
      for (const change of changes) {
        if ('write' in change) this.write(change.write, change.content)
        else if ('move' in change) this.move(change.move, change.to)
        else this.remove(change.remove)
      }
    })
  }

  /**
   * Free pages of the file are room that no other app can take. A change also needs room in the
   * journal, which grows to the size of the largest one: that is the second statement. Never look for
   * room with a cache or a writable stream: when they find none, Chromium deletes all that the app has.
   */
  keepRoom(): boolean {
    const free = this.database.selectValue(
      'SELECT freelist_count * page_size FROM pragma_freelist_count, pragma_page_size',
    ) as number
    if (this.isRoomKept && free >= ROOM.least) return true
    this.isRoomKept =
      this.tryRun(TAKE_ROOM, [ROOM_ID, ROOM.full]) &&
      this.tryRun('UPDATE contents SET content = randomblob(?) WHERE id = ?', [ROOM.full, ROOM_ID])
    this.tryRun(FREE_ROOM, [ROOM_ID])
    return this.isRoomKept
  }

  /** Keeps room for all of the first files, so that a full disk is told before half of them are made. */
  takeFirstRoom(): void {
    this.run(TAKE_ROOM, [ROOM_ID, FIRST_ROOM])
    this.run(FREE_ROOM, [ROOM_ID])
  }

  private write(path: string, content: string | Uint8Array): void {
    const parts = splitEntryPath(path)
    const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content
    const [parent, name] = [this.makeFolders(parts.slice(0, -1)), parts.at(-1)!]
    if (this.child(parent, name)?.isFolder) throw fileError.isFolder(path)
    const id = this.step(
      `INSERT INTO entries VALUES (NULL, ?, ?, 0, ?, ?)
       ON CONFLICT DO UPDATE SET size = excluded.size, modifiedAt = excluded.modifiedAt
       RETURNING id`,
      [parent, name, bytes.length, Date.now()],
      row => row.getInt(0)!,
    )!
    this.run('REPLACE INTO contents VALUES (?, ?)', [id, bytes])
    this.run('DELETE FROM additions WHERE id = ?', [id])
  }

  private move(from: string, to: string): void {
    const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
    const entry = this.demand(from)
    if (this.find(target)) throw fileError.exists(to)
    if (isWithin(target, source)) throw fileError.intoItself(to)
    const parent = this.makeFolders(target.slice(0, -1))
    this.run('UPDATE entries SET parent = ?, name = ? WHERE id = ?', [
      parent,
      target.at(-1)!,
      entry.id,
    ])
  }

  private remove(path: string): void {
    splitEntryPath(path)
    this.removeBranch(this.demand(path))
  }

  private run(sql: string, values: Value[]): void {
    this.step(sql, values, () => {})
  }

  /** Thousands of files change with the same few statements, which take longer to read than to run. */
  private step<T>(
    sql: string,
    values: Value[],
    read: (row: PreparedStatement) => T,
  ): T | undefined {
    const statement = this.statements.get(sql) ?? this.database.prepare(sql)
    this.statements.set(sql, statement)
    try {
      return statement.bind(values).step() ? read(statement) : undefined
    } finally {
      statement.reset(true)
    }
  }

  /** False when the disk is full. */
  private tryRun(...change: Parameters<typeof this.run>): boolean {
    try {
      this.run(...change)
      return true
    } catch {
      return false
    }
  }

  private child(parent: number, name: string): Entry | undefined {
    const sql = 'SELECT id, isFolder, size FROM entries WHERE parent = ? AND name = ?'
    return this.step(sql, [parent, name], row => row.get({}) as unknown as Entry)
  }

  private find(parts: string[]): Entry | undefined {
    let entry: Entry | undefined = ROOT
    for (const part of parts) entry = entry && this.child(entry.id, part)
    return entry
  }

  private demand(path: string): Entry {
    const entry = this.find(splitPath(path))
    if (!entry) throw fileError.missing(path)
    return entry
  }

  private demandFile(path: string): Entry {
    const entry = this.demand(path)
    if (entry.isFolder) throw fileError.isFolder(path)
    return entry
  }

  /** Answers the id of the last one. */
  private makeFolders(parts: string[]): number {
    let folder = ROOT
    for (const part of parts) {
      folder = this.child(folder.id, part) ?? { ...ROOT, id: this.addFolder(folder.id, part) }
      if (!folder.isFolder) throw fileError.notFolder(parts.join('/'))
    }
    return folder.id
  }

  private addFolder(parent: number, name: string): number {
    const sql = 'INSERT INTO entries VALUES (NULL, ?, ?, 1, 0, ?) RETURNING id'
    return this.database.selectValue(sql, [parent, name, Date.now()]) as number
  }

  private copyBranch(source: number, parent: number, name: string): void {
    const copy = this.database.selectValue(
      `INSERT INTO entries SELECT NULL, ?, ?, isFolder, size, ? FROM entries WHERE id = ?
       RETURNING id`,
      [parent, name, Date.now(), source],
    ) as number
    for (const sql of [
      'INSERT INTO contents SELECT ?, content FROM contents WHERE id = ?',
      'INSERT INTO additions SELECT ?, start, content FROM additions WHERE id = ?',
    ]) {
      this.run(sql, [copy, source])
    }
    const children = 'SELECT id, name FROM entries WHERE parent = ?'
    for (const [id, childName] of this.database.selectArrays(children, [source])) {
      this.copyBranch(id as number, copy, childName as string)
    }
  }

  private removeBranch({ id }: Entry): void {
    for (const table of ['additions', 'contents', 'entries']) {
      this.run(`${BRANCH} DELETE FROM ${table} WHERE id IN branch`, [id])
    }
  }
}
