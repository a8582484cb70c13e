// What became of all results that were saved in a story.
import { areSame, type Settings } from '../joinSettings'
import type { MemoryCloud, StoredItem } from './memoryCloud'
import type { Held, SimulatedPhone } from './simulatedPhone'

/** Identities that mean the same job. */
class Families {
  private readonly parents = new Map<string, string>()

  of(identity: string): string {
    const own = identity.slice(identity.indexOf('/') + 1)
    const parent = this.parents.get(own)
    return parent === undefined ? own : this.of(parent)
  }
  join(left: string, right: string): void {
    const [from, to] = [this.of(left), this.of(right)]
    if (from !== to) this.parents.set(from, to)
  }
}

interface SharedResult {
  name: string
  text: string
  job: string
  project: string
  type: unknown
}

const settingsIn = (folder: StoredItem, name: string) => {
  const file = folder.inside?.find(item => item.name === name)
  return file && JSON.parse(file.text).Data
}

const foldersIn = ({ inside = [] }: StoredItem) =>
  inside.filter(item => item.inside && !item.name.startsWith('$&DELETED_'))

function readShared(cloud: MemoryCloud) {
  const faults: string[] = []
  /** Of projects and jobs, by identity. */
  const settings = new Map<string, Settings>()
  const results: SharedResult[] = []
  const findTwins = (folders: StoredItem[]) => {
    const names = folders.map(({ name }) => name)
    if (new Set(names).size < names.length) faults.push(`twins among ${names}`)
  }
  const projects = foldersIn(cloud.read()[0]!)
  findTwins(projects)
  for (const project of projects) {
    const ofProject = settingsIn(project, 'projectsettings.json') ?? {}
    const { projectId } = ofProject
    settings.set(projectId, ofProject)
    const jobs = foldersIn(project)
    findTwins(jobs)
    for (const job of jobs) {
      const own = settingsIn(job, 'jobsettings.json')
      if (own) settings.set(`${projectId}/${own.Id}`, own)
      for (const folder of foldersIn(job)) {
        for (const { name, text } of folder.inside!.filter(item => !item.name.startsWith('$&'))) {
          results.push({
            name,
            text,
            project: projectId,
            job: `${projectId}/${own?.Id}`,
            type: own?.JobType,
          })
        }
      }
    }
  }
  return { results, faults, settings }
}

export const labelOf = (result: string): string => result.split('$&')[1] ?? result

/** Identities are long. */
const shorten = (identity: string): string =>
  identity
    .split('/')
    .map(part => part.slice(0, 4))
    .join('/')

export class SavedResults {
  /**
   * `hasRoles`: some changes of settings are not for everybody, and stay on their phones. `areReal`: so do
   * changes of results, with the jobs that they belong to.
   */
  constructor(
    private readonly hasRoles: boolean,
    private readonly areReal = false,
  ) {}

  private readonly families = new Families()
  /** The jobs that the results were tested for. */
  private readonly homes = new Map<string, Pick<SharedResult, 'job' | 'project' | 'type'>>()
  /** Further jobs that have a result because somebody has copied the first one. */
  private readonly copies = new Map<string, Pick<SharedResult, 'job' | 'project' | 'type'>[]>()
  /** Brought back in another place, perhaps on several phones. */
  private readonly moved = new Set<string>()
  /** Names that somebody has taken from a result, or deleted for good. */
  private readonly givenUp = new Set<string>()
  /** What a result was called before it got another label or an inspection. */
  private readonly formerNames = new Map<string, string>()
  /** First names of results that were deleted for good under any name. */
  private readonly deleted = new Set<string>()

  /** Ends that somebody has looked at, and the results that show them. */
  private inspected: { result: string; job: string; end: number }[] = []

  private firstNameOf(result: string): string {
    const former = this.formerNames.get(result)
    return former ? this.firstNameOf(former) : result
  }

  giveUp(result: string): void {
    this.givenUp.add(result)
  }
  delete(result: string): void {
    this.givenUp.add(result)
    this.deleted.add(this.firstNameOf(result))
  }

  inspect(result: string, job: string, end: number): void {
    this.inspected.push({ result, job, end })
  }

  /** A phone may have lost some that nobody else had yet. Without a result: of any. */
  forgetInspections(result?: string): void {
    this.inspected = this.inspected.filter(other => result && other.result !== result)
  }

  /** Only the cloud had it, where others may delete it for good. */
  leaveToCloud(result: string): void {
    this.deleted.add(this.firstNameOf(result))
  }

  /** An old state of a phone may bring results back to where they were, beside where they are by now. */
  async followBackup(phone: SimulatedPhone): Promise<void> {
    const { joined } = await phone.readRecords()
    for (const [from, to] of Object.entries(joined)) this.families.join(from, to)
    for (const { result } of await phone.readHeld()) this.moved.add(result)
  }

  /** Where somebody puts his results himself is where they belong. `changed`: got another name. */
  async follow(
    phone: SimulatedPhone,
    before: readonly Held[],
    { changed, isCopy = false }: { changed?: string; isCopy?: boolean } = {},
  ): Promise<void> {
    const placeOf = ({ job, result }: Pick<Held, 'job' | 'result'>) => `${job} ${result}`
    const known = new Set(before.map(placeOf))
    for (const { result, ...place } of await phone.readHeld()) {
      const home = this.homes.get(result)
      const copies = this.copies.get(result) ?? []
      const isKnown = known.has(placeOf({ ...place, result }))
      if (!home) {
        this.homes.set(result, place)
        if (changed) this.formerNames.set(result, changed)
      } else if (isKnown || copies.some(({ job }) => job === place.job)) {
        // Nobody has just put it there.
      } else if (isCopy) {
        this.copies.set(result, [...copies, place])
      } else {
        const isSame = home.job === place.job && home.project === place.project
        if (!isSame) this.moved.add(result)
        this.families.join(home.job, place.job)
      }
    }
  }

  /** Answers what is wrong in the end. */
  async judge(
    cloud: MemoryCloud,
    phones: readonly { phone: SimulatedPhone }[],
    say: (...texts: unknown[]) => void,
  ): Promise<string[]> {
    for (const { phone } of phones) {
      const { joined } = await phone.readRecords()
      for (const [from, to] of Object.entries(joined)) this.families.join(from, to)
    }
    const { results, faults, settings } = readShared(cloud)
    const views = await Promise.all(phones.map(({ phone }) => readView(phone)))
    say('cloud', ...results.map(({ name, job }) => `${labelOf(name)}@${shorten(job)}`))
    for (const { name, held, bin, hidden } of views) {
      say(name, ...held.map(({ result, job }) => `${labelOf(result)}@${shorten(job)}`))
      say(name, 'bin', bin.map(labelOf), 'hides', hidden.map(shorten))
    }
    for (const { name, folders } of this.hasRoles ? [] : views) {
      for (const { identity, path, envelope } of folders) {
        const common = settings.get(identity)
        if (common && !areSame(common, envelope.Data))
          faults.push(`other settings on ${name} ${path}`)
      }
    }
    const safe = new Set([
      ...[
        ...results.map(({ name }) => name),
        ...views.flatMap(({ bin, aside }) => [...bin, ...aside]),
        ...views.flatMap(({ aside, held }) =>
          this.areReal && aside.length > 0 ? held.map(({ result }) => result) : [],
        ),
      ].map(name => this.firstNameOf(name)),
      ...this.deleted,
    ])
    // A copy of a project has jobs of the same identities.
    const familyOf = (job: string) =>
      [job.split('/')[0]!, job].map(identity => this.families.of(identity)).join()
    // What somebody has thrown away, or may not send, may be all that shows an end.
    const kept = views.flatMap(({ bin, aside }) => [...bin, ...aside])
    for (const { result, job, end } of this.inspected) {
      const [found, ...copies] = results.filter(({ name }) => name === result)
      const isClear = copies.length === 0 && !this.moved.has(result) && !kept.includes(result)
      if (!found || !isClear || familyOf(found.job) !== familyOf(job)) continue
      if (!found.text.includes(`"Data_1_${end}"`))
        faults.push(`without end ${end} ${labelOf(result)}`)
    }
    for (const result of this.homes.keys()) {
      if (!safe.has(this.firstNameOf(result))) faults.push(`lost ${labelOf(result)}`)
      const places = results.filter(({ name }) => name === result)
      faults.push(...this.judgeResult(result, places, views))
    }
    return faults
  }

  private judgeResult(
    result: string,
    places: readonly SharedResult[],
    views: readonly View[],
  ): string[] {
    const faults: string[] = []
    const home = this.homes.get(result)!
    const label = labelOf(result)
    const isMoved = this.moved.has(result)
    const homes = [home, ...(this.copies.get(result) ?? [])]
    const belongs = ({ job, type }: { job: string; type: unknown }) =>
      homes.some(
        other => this.families.of(job) === this.families.of(other.job) && type === other.type,
      )
    // Several people may copy a job to one name.
    const isOnce = !isMoved && homes.length === 1
    if (places.length > 1 && isOnce) faults.push(`double ${label}`)
    if (!places.every(belongs)) faults.push(`wrong job ${label}`)
    for (const { name, held, bin, hidden } of views) {
      const own = held.filter(other => other.result === result)
      if (own.length > 1 && isOnce) faults.push(`twice on ${name} ${label}`)
      if (!own.every(belongs)) faults.push(`wrong job on ${name} ${label}`)
      if (places.length === 0) continue
      const isSame = own
        .filter(({ job }) =>
          places.some(place => this.families.of(place.job) === this.families.of(job)),
        )
        .every(other => places.some(({ text }) => other.text === text))
      if (!isSame && !isMoved && !this.areReal) faults.push(`another text on ${name} ${label}`)
      const isHidden = places.some(
        ({ job, project }) => hidden.includes(job) || hidden.includes(project),
      )
      if (own.length === 0 && !isHidden && !bin.includes(result) && !this.givenUp.has(result)) {
        faults.push(`missing on ${name} ${label}`)
      }
    }
    return faults
  }
}

type View = Awaited<ReturnType<typeof readView>>

const readFolders = async (phone: SimulatedPhone) => {
  const projects = await phone.listProjects()
  return [...projects, ...(await Promise.all(projects.map(phone.listJobs))).flat()]
}

const readView = async (phone: SimulatedPhone) => ({
  name: phone.name,
  folders: await readFolders(phone),
  held: await phone.readHeld(),
  bin: await phone.readBin(),
  hidden: (await phone.readRecords()).hidden,
  aside: (await phone.listAside()).map(({ entry }) => entry.Path.split('/').at(-1)!),
})
