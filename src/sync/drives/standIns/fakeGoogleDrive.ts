import { createHash } from 'node:crypto'
import { json, Pages, Refused } from './answers'
import type { FakeItem, FakeRole, FakeTree } from './fakeTree'

export interface FakeAccount {
  email: string
  /** Service accounts made since 2025 can own nothing. */
  hasQuota: boolean
}

const FOLDER = 'application/vnd.google-apps.folder'

export const refuse = (status: number, reason: string, location?: string): Refused => {
  const problem = { domain: 'global', reason, message: reason, location }
  return new Refused(json({ error: { code: status, message: reason, errors: [problem] } }, status))
}

interface Metadata {
  name?: string
  parents?: string[]
  mimeType?: string
}

/** The fields asked for, with those inside them. */
type Mask = Map<string, Mask | undefined>

function readMask(fields: string): Mask {
  let rest = fields.replace(/\s/g, '')
  const take = (count: number) => {
    const taken = rest.slice(0, count)
    rest = rest.slice(count)
    return taken
  }
  const read = (): Mask => {
    const mask: Mask = new Map()
    do {
      const name = take(/^\w*/.exec(rest)![0].length)
      const inner = rest[0] === '(' && take(1) ? read() : undefined
      if (!name || (inner && take(1) !== ')')) throw refuse(400, 'invalidParameter', 'fields')
      mask.set(name, inner)
    } while (rest[0] === ',' && take(1))
    return mask
  }
  const mask = read()
  if (rest) throw refuse(400, 'invalidParameter', 'fields')
  return mask
}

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

interface Search {
  tests: ((item: FakeItem) => boolean)[]
  parent?: string
}

const TEXT = `'((?:[^'\\\\]|\\\\.)*)'`
const CLAUSE = new RegExp(
  `^(?:name = ${TEXT}|mimeType (!?=) ${TEXT}|${TEXT} in parents|trashed = (true|false))(?: and (?=.)|$)`,
)
const plain = (text: string) => text.replace(/\\(.)/g, '$1')

function readSearch(query: string): Search {
  const search: Search = { tests: [] }
  for (let rest = query; rest; ) {
    const found = CLAUSE.exec(rest)
    if (!found) throw refuse(400, 'invalid', 'q')
    const [clause, name, sign, type, parent, isBinned] = found
    if (name !== undefined) {
      // Letter case doesn't count.
      search.tests.push(item => item.name.toLowerCase() === plain(name).toLowerCase())
    } else if (type !== undefined) {
      search.tests.push(item => (mimeTypeOf(item) === plain(type)) === (sign === '='))
    } else if (parent !== undefined) search.parent = plain(parent)
    else search.tests.push(item => item.isBinned === (isBinned === 'true'))
    rest = rest.slice(clause.length)
  }
  return search
}

const mimeTypeOf = ({ folder }: FakeItem) => (folder ? FOLDER : 'application/json')

/** Google Drive, version 3 of its interface, as one account sees it. */
export class FakeGoogleDrive {
  /** Changes before this one are forgotten. */
  firstChange = 0
  /** Shared drives take no accounts from outside of the company. */
  refusesOutsiders = false
  private readonly pages = new Pages()

  constructor(private readonly tree: FakeTree) {}

  async answer(request: Request, account: FakeAccount): Promise<Response> {
    const { tree } = this
    const { pathname, searchParams: asked } = new URL(request.url)
    const { method } = request
    const parameter = (name: string) => asked.get(name)
    const knowsSharedDrives = parameter('supportsAllDrives') === 'true'

    const sharedDriveOf = (item: FakeItem): string | undefined => {
      const { id, owner } = tree.top(item)
      return owner ? undefined : id
    }
    const roleIn = (item: FakeItem): FakeRole | 'owner' | undefined => {
      if (sharedDriveOf(item)) return tree.roleOf(item, account.email)
      if (item.owner === account.email) return 'owner'
      const ownsFolder = tree.way(item).some(({ owner }) => owner === account.email)
      return tree.roleOf(item, account.email) ?? (ownsFolder ? 'writer' : undefined)
    }
    const organises = (item: FakeItem): boolean =>
      ['owner', 'fileOrganizer', 'organizer'].includes(roleIn(item) ?? '')
    const canSee = (item: FakeItem): boolean =>
      Boolean(roleIn(item)) && (tree.isLive(item) || organises(item))

    const find = (id: string): FakeItem => {
      const wanted = id === 'root' ? this.driveOf(account.email).id : id
      const item = tree.items.get(wanted)
      const isHidden = !item || !canSee(item) || (sharedDriveOf(item) && !knowsSharedDrives)
      if (isHidden) throw refuse(404, 'notFound', 'fileId')
      return item
    }
    const findToEdit = (id: string): FakeItem => {
      const item = find(id)
      if (roleIn(item) === 'reader') throw refuse(403, 'insufficientFilePermissions')
      return item
    }

    const show = (item: FakeItem) => {
      const driveId = sharedDriveOf(item)
      return {
        kind: 'drive#file',
        id: item.id,
        name: item.name,
        mimeType: mimeTypeOf(item),
        parents: item.parent ? [item.parent] : undefined,
        trashed: !tree.isLive(item),
        createdTime: new Date(item.made * 1000).toISOString(),
        md5Checksum: item.folder ? undefined : createHash('md5').update(item.text).digest('hex'),
        driveId,
        owners: driveId ? undefined : [{ emailAddress: item.owner }],
      }
    }
    const reply = (content: object, usual: string) =>
      json(choose(content, readMask(parameter('fields') ?? usual)))
    const replyFile = (item: FakeItem) => reply(show(item), 'kind,id,name,mimeType')

    const create = ({ name, parents = ['root'], mimeType = '' }: Metadata, text = '') => {
      if (parents.length !== 1) throw refuse(403, 'teamDrivesParentLimit')
      const parent = findToEdit(parents[0]!)
      if (!account.hasQuota && !sharedDriveOf(parent)) throw refuse(403, 'storageQuotaExceeded')
      const folder = mimeType === FOLDER
      const { email: owner } = account
      return replyFile(
        tree.add({ name: name ?? 'Untitled', folder, parent: parent.id, owner, text }),
      )
    }

    const place = (): string | undefined => {
      const driveId = parameter('driveId') ?? undefined
      const isWhole = knowsSharedDrives && parameter('includeItemsFromAllDrives') === 'true'
      if (driveId && !isWhole) throw refuse(403, 'teamDrivesNotSupported')
      if (driveId && !tree.roleOf(find(driveId), account.email)) throw refuse(404, 'notFound')
      return driveId
    }

    const listFiles = (): Response => {
      const query = parameter('q') ?? ''
      const { tests, parent } = readSearch(query)
      const driveId = place()
      const corpora = parameter('corpora') ?? 'user'
      if ((corpora === 'drive') !== Boolean(driveId)) throw refuse(400, 'invalid', 'corpora')
      if ((parameter('orderBy') ?? 'createdTime') !== 'createdTime') throw refuse(400, 'invalid')
      const seesSharedDrives = parameter('includeItemsFromAllDrives') === 'true'
      const isInPlace = (item: FakeItem): boolean => {
        const drive = sharedDriveOf(item)
        if (!drive) return !driveId
        if (!seesSharedDrives) return false
        if (corpora === 'user') return item.owner === account.email
        return corpora === 'allDrives' || drive === driveId
      }
      const folder = parent === undefined ? undefined : find(parent)
      const hits = [...tree.items.values()].filter(
        item =>
          item.parent !== undefined &&
          (!folder || item.parent === folder.id) &&
          canSee(item) &&
          isInPlace(item) &&
          tests.every(test => test(item)) &&
          item.hiddenFor-- <= 0,
      )
      const found = this.pages.read(hits, query, parameter('pageToken'))
      if (!found) throw refuse(400, 'invalid', 'pageToken')
      const files = found.page.map(show)
      const content = { files, nextPageToken: found.next, incompleteSearch: false }
      return reply(content, 'nextPageToken,files(kind,id,name,mimeType)')
    }

    const listChanges = (): Response => {
      const driveId = place()
      const start = Number(/^change-(\d+)$/.exec(parameter('pageToken') ?? '')?.[1] ?? -1)
      if (start < this.firstChange) throw refuse(400, 'invalid', 'pageToken')
      const end = Math.min(start + 3, tree.changed.length)
      const changes = tree.changed
        .slice(start, end)
        .map(id => tree.items.get(id)!)
        .filter(item => sharedDriveOf(item) === driveId)
        .map(item => {
          const removed = !canSee(item)
          return { removed, fileId: item.id, file: removed ? undefined : show(item) }
        })
      const isLast = end === tree.changed.length
      const content = {
        changes,
        nextPageToken: isLast ? undefined : `change-${end}`,
        newStartPageToken: isLast ? `change-${end}` : undefined,
      }
      return reply(content, 'newStartPageToken,nextPageToken,changes(removed,fileId)')
    }

    const share = async (item: FakeItem): Promise<Response> => {
      const { role, type, emailAddress } = await request.json()
      const drive = sharedDriveOf(item)
      if (type !== 'user' || (role === 'fileOrganizer' && !drive)) throw refuse(400, 'invalid')
      if (!['owner', 'organizer'].includes(roleIn(item) ?? '')) {
        throw refuse(403, 'insufficientFilePermissions')
      }
      if (drive && this.refusesOutsiders) throw refuse(403, 'domainPolicy')
      item.roles.set(emailAddress, role)
      return json({ id: emailAddress, type, role })
    }

    const move = (item: FakeItem, target: string): string => {
      const parent = findToEdit(target)
      if (!organises(item)) throw refuse(403, 'cannotAddParent')
      if (parameter('removeParents') !== item.parent) throw refuse(403, 'cannotAddParent')
      if (sharedDriveOf(parent) !== sharedDriveOf(item)) throw refuse(403, 'cannotMoveItem')
      return parent.id
    }

    const patch = async (item: FakeItem): Promise<Response> => {
      const { name = item.name, trashed = item.isBinned, ...rest } = await request.json()
      if (Object.keys(rest).length > 0) throw refuse(403, 'fieldNotWritable')
      if (trashed !== item.isBinned && !organises(item)) {
        throw refuse(403, 'insufficientFilePermissions')
      }
      const target = parameter('addParents')
      const parent = target ? move(item, target) : item.parent
      return replyFile(tree.change(item, { name, isBinned: trashed, parent }))
    }

    if (pathname === '/drive/v3/changes/startPageToken') {
      place()
      return json({ startPageToken: `change-${tree.changed.length}` })
    }
    if (pathname === '/drive/v3/changes') return listChanges()

    const [, upload, id, verb] =
      /^(\/upload)?\/drive\/v3\/files(?:\/([^/]+))?(?:\/(\w+))?$/.exec(pathname) ?? []
    const action = [method, upload && 'upload', id && 'ID', verb].filter(Boolean).join(' ')
    switch (action) {
      case 'GET':
        return listFiles()
      case 'GET ID':
        return parameter('alt') === 'media' ? new Response(find(id!).text) : replyFile(find(id!))
      case 'POST':
        return create(await request.json())
      case 'POST ID copy': {
        const { name, text, parent, folder } = find(id!)
        if (folder) throw refuse(403, 'cannotCopyFile')
        return create({ name, parents: [parent], ...(await request.json()) }, text)
      }
      case 'POST ID permissions':
        return share(find(id!))
      case 'PATCH ID':
        return patch(findToEdit(id!))
      case 'POST upload':
        return create(...(await readMultipart(request)))
      case 'PATCH upload ID':
        if (parameter('uploadType') !== 'media') throw refuse(400, 'badRequest')
        return replyFile(tree.change(findToEdit(id!), { text: await request.text() }))
      default:
        throw refuse(404, 'notFound')
    }
  }

  /** An account's own drive. */
  driveOf(email: string): FakeItem {
    const isTop = (item: FakeItem) => !item.parent && item.owner === email
    return (
      [...this.tree.items.values()].find(isTop) ??
      this.tree.add({ name: 'My Drive', folder: true, owner: email, hiddenFor: 0 })
    )
  }
}

async function readMultipart(request: Request): Promise<[Metadata, string]> {
  const type = request.headers.get('Content-Type') ?? ''
  const boundary = /^multipart\/related; ?boundary="?([^"]+)"?$/.exec(type)?.[1]
  const isMultipart = new URL(request.url).searchParams.get('uploadType') === 'multipart'
  const [start, about, content, end] = (await request.text()).split(`\r\n--${boundary}`)
  if (!boundary || !isMultipart || start !== '' || end !== '--') throw refuse(400, 'badContent')
  const [metadata, text] = [about!, content!].map(part => part.split('\r\n\r\n').slice(1))
  return [JSON.parse(metadata!.join('')), text!.join('\r\n\r\n')]
}
