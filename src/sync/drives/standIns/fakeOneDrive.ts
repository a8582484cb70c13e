import { json, Pages, Refused } from './answers'
import type { FakeItem, FakeTree } from './fakeTree'

export const refuse = (status: number, code: string, headers?: HeadersInit): Refused =>
  new Refused(json({ error: { code, message: code } }, status, headers))

/** Where the content of files lies, open to whoever knows an address. */
export const DOWNLOADS = 'http://downloads.test'

const FIELDS = [
  'id',
  'name',
  'eTag',
  'createdDateTime',
  'parentReference',
  'folder',
  'file',
  'size',
]

const isBadName = (name: string): boolean =>
  /["*:<>?/\\|]|^[~ ]|[. ]$|_vti_|^(?:aux|con|prn|nul|com\d|lpt\d)$/i.test(name)

/** The part of Microsoft Graph that shows one account's drive. */
export class FakeOneDrive {
  firstChange = 0
  /** Copies are there only after so many listings. */
  copiesTake = 1
  private readonly pages = new Pages()

  constructor(private readonly tree: FakeTree) {}

  async answer(request: Request, email: string, drive: FakeItem): Promise<Response> {
    const { tree } = this
    const { method } = request
    const url = new URL(request.url)
    const path = url.pathname.replace(/^\/v1\.0/, '')

    const show = (item: FakeItem): Record<string, unknown> => ({
      id: item.id,
      name: item.name,
      eTag: `"{${item.id}},${item.version}"`,
      createdDateTime: new Date(item.made * 1000).toISOString(),
      parentReference: { driveId: drive.id, id: item.parent },
      ...(item.folder
        ? { folder: { childCount: tree.childrenOf(item.id).length } }
        : { file: {}, '@microsoft.graph.downloadUrl': `${DOWNLOADS}/${item.id}` }),
    })
    const twinOf = (parent: string, name: string): FakeItem | undefined =>
      tree.childrenOf(parent).find(child => child.name.toLowerCase() === name.toLowerCase())
    const findLive = (id: string): FakeItem => {
      const item = id === 'root' ? drive : tree.items.get(id)
      if (!item || !tree.isLive(item) || tree.top(item) !== drive) throw refuse(404, 'itemNotFound')
      return item
    }
    const checkTag = (item: FakeItem | undefined) => {
      const tag = request.headers.get('If-Match')
      if (tag && item && tag !== show(item).eTag) throw refuse(412, 'resourceModified')
    }

    const list = (folder: FakeItem): Response => {
      const select = url.searchParams.get('$select')?.split(',')
      if (select?.some(field => !FIELDS.includes(field))) throw refuse(400, 'invalidRequest')
      const visible = tree.childrenOf(folder.id).filter(item => item.hiddenFor-- <= 0)
      const found = this.pages.read(visible, folder.id, url.searchParams.get('$skiptoken'))
      if (!found) throw refuse(400, 'invalidRequest')
      const next = new URL(url)
      if (found.next) next.searchParams.set('$skiptoken', found.next)
      const chosen = (item: FakeItem) =>
        Object.fromEntries(
          Object.entries(show(item)).filter(([key]) => select?.includes(key) ?? true),
        )
      return json({
        value: found.page.map(chosen),
        ...(found.next && { '@odata.nextLink': next.href }),
      })
    }

    const put = async (folder: FakeItem, name: string): Promise<Response> => {
      const text = await request.text()
      const old = twinOf(folder.id, name)
      checkTag(old)
      if (old?.folder) throw refuse(409, 'nameAlreadyExists')
      if (old) return json(show(tree.change(old, { text })))
      if (isBadName(name)) throw refuse(400, 'invalidRequest')
      return json(
        show(tree.add({ name, text, parent: folder.id, owner: email, hiddenFor: 0 })),
        201,
      )
    }

    const makeFolder = async (parent: FakeItem): Promise<Response> => {
      const { name, folder, ...rest } = await request.json()
      if (!folder || isBadName(name)) throw refuse(400, 'invalidRequest')
      const rule = rest['@microsoft.graph.conflictBehavior'] ?? 'fail'
      let free = name
      for (let number = 1; twinOf(parent.id, free); number++) {
        if (rule !== 'rename') throw refuse(409, 'nameAlreadyExists')
        free = `${name} ${number}`
      }
      const made = { name: free, folder: true, parent: parent.id, owner: email, hiddenFor: 0 }
      return json(show(tree.add(made)), 201)
    }

    const patch = async (item: FakeItem): Promise<Response> => {
      const { name = item.name, parentReference } = await request.json()
      const parent = parentReference?.id ?? item.parent
      checkTag(item)
      if (parent === 'root' || isBadName(name)) throw refuse(400, 'invalidRequest')
      findLive(parent)
      const twin = twinOf(parent, name)
      if (twin && twin !== item) throw refuse(409, 'nameAlreadyExists')
      return json(show(tree.change(item, { name, parent })))
    }

    const copy = async (item: FakeItem): Promise<Response> => {
      const { name = item.name, parentReference } = await request.json()
      const parent = findLive(parentReference.id).id
      const { text } = item
      if (!twinOf(parent, name)) {
        tree.add({ name, text, parent, owner: email, hiddenFor: this.copiesTake })
      }
      return new Response(null, { status: 202, headers: { Location: `${DOWNLOADS}/monitor` } })
    }

    const listChanges = (): Response => {
      const token = url.searchParams.get('token') ?? '0'
      const start = token === 'latest' ? tree.changed.length : Number(token)
      if (start < this.firstChange) throw refuse(410, 'resyncRequired')
      const end = Math.min(start + 3, tree.changed.length)
      const changed = tree.changed.slice(start, end).map(id => tree.items.get(id)!)
      const next = new URL(url)
      next.searchParams.set('token', `${end}`)
      const isLast = end === tree.changed.length
      return json({
        value: changed
          .filter(item => tree.top(item) === drive)
          .map(item =>
            item.isBinned ? { id: item.id, deleted: { state: 'deleted' } } : show(item),
          ),
        [isLast ? '@odata.deltaLink' : '@odata.nextLink']: next.href,
      })
    }

    if (path === '/me') return json({ mail: null, userPrincipalName: email })
    if (path === '/me/drive') return json({ id: drive.id, driveType: 'personal' })
    const inDrive = `/drives/${drive.id}/`
    if (!path.startsWith(inDrive)) throw refuse(404, 'itemNotFound')
    if (path === `${inDrive}root/delta`) return listChanges()
    const [, id, name, verb] =
      /^items\/([^/:]+)(?::\/([^/:]+):)?(?:\/(\w+))?$/.exec(path.slice(inDrive.length)) ?? []
    if (!id) throw refuse(400, 'invalidRequest')
    const item = findLive(id)
    switch ([method, name && 'NAME', verb].filter(Boolean).join(' ')) {
      case 'GET':
        return json(show(item))
      case 'GET children':
        return list(item)
      case 'POST children':
        return makeFolder(item)
      case 'PUT NAME content':
        return put(item, decodeURIComponent(name!))
      case 'PATCH':
        return patch(item)
      case 'POST copy':
        return copy(item)
      case 'DELETE':
        tree.change(item, { isBinned: true })
        return new Response(null, { status: 204 })
      default:
        throw refuse(400, 'invalidRequest')
    }
  }

  /** Takes no header at all, and answers no question before a request. */
  download(request: Request): Response {
    const item = this.tree.items.get(new URL(request.url).pathname.slice(1))
    const isOpen = item && this.tree.isLive(item)
    return new Response(isOpen ? item.text : null, { status: isOpen ? 200 : 404 })
  }
}
