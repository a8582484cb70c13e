// What a request to Google Drive asks for, and which fields of it.
import { json, Refused } from './answers'

/**
 * Builds the error without throwing it; callers write the throw themselves, which lets TypeScript
 * see that the code after it isn't reached.
 */
export const refuse = (status: number, reason: string, location?: string): Refused => {
  const problem = { domain: 'global', reason, message: reason, location }
  return new Refused(json({ error: { code: status, message: reason, errors: [problem] } }, status))
}

/** The fields asked for, with those inside them. */
type Mask = Map<string, Mask | undefined>

/** Such as "nextPageToken,files(id,name)". */
function readMask(fields: string): Mask {
  let rest = fields.replace(/\s/g, '')
  // Cuts from the one rest that all nested calls of read share, so an inner call leaves off
  // exactly where the outer one has to find its closing bracket.
  const take = (count: number) => {
    const taken = rest.slice(0, count)
    rest = rest.slice(count)
    return taken
  }
  const read = (): Mask => {
    const mask: Mask = new Map()
    do {
      // The pattern also matches nothing, so the result is never null. An empty name, as after the
      // last comma in "id,", is refused below.
      const name = take(/^\w*/.exec(rest)![0].length)
      const inner = rest[0] === '(' && take(1) ? read() : undefined
      if (!name || (inner && take(1) !== ')')) throw refuse(400, 'invalidParameter', 'fields')
      mask.set(name, inner)
    } while (rest[0] === ',' && take(1))
    return mask
  }
  const mask = read()
  // A bracket too many, as in "id)", ends the reading early and is left over here.
  if (rest) throw refuse(400, 'invalidParameter', 'fields')
  return mask
}

/**
 * Without a mask the value stays whole. A list gets the same mask for each entry, and an empty
 * value such as null is passed on before its fields are looked for.
 */
function choose(value: unknown, mask: Mask | undefined): unknown {
  if (!mask || !value) return value
  if (Array.isArray(value)) return value.map(entry => choose(entry, mask))
  const record = value as Record<string, unknown>
  return Object.fromEntries(
    [...mask].map(([name, inner]) => {
      if (!(name in record)) throw refuse(400, 'invalidParameter', 'fields')
      return [name, choose(record[name], inner)]
    }),
  )
}

export const chooseFields = (content: object, fields: string): Response =>
  json(choose(content, readMask(fields)))

export interface Search {
  /** In small letters: their case doesn't count. */
  name?: string
  type?: string
  /** The type is any other. */
  isNotType?: boolean
  parent?: string
  isBinned?: boolean
}

const TEXT = `'((?:[^'\\\\]|\\\\.)*)'`
const CLAUSE = new RegExp(
  `^(?:name = ${TEXT}|mimeType (!?=) ${TEXT}|${TEXT} in parents|trashed = (true|false))(?: and (?=.)|$)`,
)
const plain = (text: string) => text.replace(/\\(.)/g, '$1')

export function readSearch(query: string): Search {
  const search: Search = {}
  // Each round cuts off one clause with its "and". For "name = 'A' and trashed = false" the first
  // leaves "trashed = false" and the second nothing. If a clause comes twice, the later one
  // counts.
  for (let rest = query; rest; ) {
    const found = CLAUSE.exec(rest)
    if (!found) throw refuse(400, 'invalid', 'q')
    const [clause, name, sign, type, parent, isBinned] = found
    if (name !== undefined) search.name = plain(name).toLowerCase()
    if (type !== undefined) Object.assign(search, { type: plain(type), isNotType: sign === '!=' })
    if (parent !== undefined) search.parent = plain(parent)
    if (isBinned) search.isBinned = isBinned === 'true'
    rest = rest.slice(clause.length)
  }
  return search
}
