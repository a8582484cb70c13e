import { json, Pages, Refused } from './answers'
import type { FakeItem, FakeTree } from './fakeTree'

export const refuse = (status: number, code: string, headers?: HeadersInit): Refused =>
  new Refused(json({ error: { code, message: code } }, status, headers))

/** Where the content of files lies, open to anybody who knows an address. */
export const DOWNLOADS = 'http://downloads.test'

const FIELDS = 'id name eTag createdDateTime parentReference folder file size'.split(' ')

const isBadName = (name: string): boolean =>
  /["*:<>?/\\|]|^[~ ]|[. ]$|_vti_|^(?:aux|con|prn|nul|com\d|lpt\d)$/i.test(name)

/** The part of Microsoft Graph that shows one account's drive. */
export class FakeOneDrive {
  /** Changes before this one are forgotten. */
  firstChange = 0
  readonly pages = new Pages()

  constructor(readonly tree: FakeTree) {}

  /** `top` is the account's own drive. */
  answer(request: Request, email: string, top: FakeItem): Promise<Response> {
    return new GraphRequest(this, request, email, top).answer()
  }

  download(request: Request): Response {
    const item = this.tree.items.get(new URL(request.url).pathname.slice(1))
    const isOpen = item && this.tree.isLive(item)
    return new Response(isOpen ? item.text : null, { status: isOpen ? 200 : 404 })
  }
}

class GraphRequest {
  private readonly tree: FakeTree
  private readonly url: URL

  constructor(
    private readonly drive: FakeOneDrive,
    private readonly request: Request,
    private readonly email: string,
    private readonly top: FakeItem,
  ) {
    this.tree = drive.tree
    this.url = new URL(request.url)
  }

  async answer(): Promise<Response> {
    const { email, top } = this
    const path = this.url.pathname.replace(/^\/v1\.0/, '')
    if (path === '/me') return json({ mail: null, userPrincipalName: email })
    if (path === '/me/drive') return json({ id: top.id, driveType: 'personal' })
    const inDrive = `/drives/${top.id}/`
    if (!path.startsWith(inDrive)) throw refuse(404, 'itemNotFound')
    if (path === `${inDrive}root/delta`) return this.listChanges()

    const [, id, name, verb] =
      /^items\/([^/:]+)(?::\/([^/:]+):)?(?:\/(\w+))?$/.exec(path.slice(inDrive.length)) ?? []
    if (!id) throw refuse(400, 'invalidRequest')
    const item = this.find(id)
    switch ([this.request.method, name && 'NAME', verb].filter(Boolean).join(' ')) {
      case 'GET':
        return json(this.show(item))
      case 'GET children':
        return this.list(item)
      case 'POST children':
        return this.makeFolder(item)
      case 'PUT NAME content':
        return this.write(item, decodeURIComponent(name!))
      case 'PATCH':
        return this.change(item)
      case 'POST copy':
        return this.copy(item)
      case 'DELETE':
        this.tree.change(item, { isBinned: true })
        return new Response(null, { status: 204 })
      default:
        throw refuse(400, 'invalidRequest')
    }
  }

  private find(id: string): FakeItem {
    const item = id === 'root' ? this.top : this.tree.items.get(id)
    const isThere = item && this.tree.isLive(item) && this.tree.top(item) === this.top
    if (!isThere) throw refuse(404, 'itemNotFound')
    return item
  }

  /** Letter case doesn't make another name. */
  private findNamed(parent: string, name: string): FakeItem | undefined {
    const isNamed = (child: FakeItem) => child.name.toLowerCase() === name.toLowerCase()
    return this.tree.childrenOf(parent).find(isNamed)
  }

  private readonly show = (item: FakeItem): Record<string, unknown> => ({
    id: item.id,
    name: item.name,
    eTag: `"{${item.id}},${item.version}"`,
    createdDateTime: new Date(item.made * 1000).toISOString(),
    parentReference: { driveId: this.top.id, id: item.parent },
    ...(item.folder
      ? { folder: { childCount: this.tree.childrenOf(item.id).length } }
      : { file: {}, '@microsoft.graph.downloadUrl': `${DOWNLOADS}/${item.id}` }),
  })

  private list(folder: FakeItem): Response {
    const select = this.url.searchParams.get('$select')?.split(',')
    if (select?.some(field => !FIELDS.includes(field))) throw refuse(400, 'invalidRequest')
    const isChosen = ([field]: [string, unknown]) => select?.includes(field) ?? true
    const visible = this.tree.childrenOf(folder.id).filter(item => item.hiddenFor-- <= 0)
    const token = this.url.searchParams.get('$skiptoken')
    const found = this.drive.pages.read(visible, folder.id, token)
    if (!found) throw refuse(400, 'invalidRequest')
    return json({
      value: found.page.map(item =>
        Object.fromEntries(Object.entries(this.show(item)).filter(isChosen)),
      ),
      ...(found.next && { '@odata.nextLink': this.addressWith('$skiptoken', found.next) }),
    })
  }

  private addressWith(parameter: string, value: string): string {
    const next = new URL(this.url)
    next.searchParams.set(parameter, value)
    return next.href
  }

  private listChanges(): Response {
    const { changed, items } = this.tree
    const token = this.url.searchParams.get('token') ?? '0'
    const start = token === 'latest' ? changed.length : Number(token)
    if (start < this.drive.firstChange) throw refuse(410, 'resyncRequired')
    const end = Math.min(start + 3, changed.length)
    const link = end === changed.length ? '@odata.deltaLink' : '@odata.nextLink'
    return json({
      value: changed
        .slice(start, end)
        .map(id => items.get(id)!)
        .filter(item => this.tree.top(item) === this.top)
        .map(item =>
          item.isBinned ? { id: item.id, deleted: { state: 'deleted' } } : this.show(item),
        ),
      [link]: this.addressWith('token', `${end}`),
    })
  }

  private add(item: Pick<FakeItem, 'name'> & Partial<FakeItem>): FakeItem {
    return this.tree.add({ owner: this.email, hiddenFor: 0, ...item })
  }

  private async write({ id: parent }: FakeItem, name: string): Promise<Response> {
    const text = await this.request.text()
    const old = this.findNamed(parent, name)
    if (old?.folder) throw refuse(409, 'nameAlreadyExists')
    if (old) return json(this.show(this.tree.change(old, { text })))
    if (isBadName(name)) throw refuse(400, 'invalidRequest')
    return json(this.show(this.add({ name, text, parent })), 201)
  }

  private async makeFolder({ id: parent }: FakeItem): Promise<Response> {
    const { name, folder, ...rest } = await this.request.json()
    if (!folder || isBadName(name)) throw refuse(400, 'invalidRequest')
    const rule = rest['@microsoft.graph.conflictBehavior'] ?? 'fail'
    let free = name
    for (let number = 1; this.findNamed(parent, free); number++) {
      if (rule !== 'rename') throw refuse(409, 'nameAlreadyExists')
      free = `${name} ${number}`
    }
    return json(this.show(this.add({ name: free, folder: true, parent })), 201)
  }

  private async change(item: FakeItem): Promise<Response> {
    const { name = item.name, parentReference } = await this.request.json()
    const parent = parentReference?.id ?? item.parent
    if (parent === 'root' || isBadName(name)) throw refuse(400, 'invalidRequest')
    const taken = this.findNamed(this.find(parent).id, name)
    if (taken && taken !== item) throw refuse(409, 'nameAlreadyExists')
    return json(this.show(this.tree.change(item, { name, parent })))
  }

  /** It is done later: the next listing lacks the copy. */
  private async copy({ name: oldName, text }: FakeItem): Promise<Response> {
    const { name = oldName, parentReference } = await this.request.json()
    const { id: parent } = this.find(parentReference.id)
    if (!this.findNamed(parent, name)) this.add({ name, text, parent, hiddenFor: 1 })
    return new Response(null, { status: 202 })
  }
}
