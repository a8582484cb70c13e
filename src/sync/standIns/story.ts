// Random work with random trouble on several phones, then calm. In the end every saved result must lie once,
// in the job that it was tested for, on every phone that does not hide it, or in a recycle bin.
import { vi } from 'vitest'
import { MemoryCloud, type StoredItem, type Wire } from './memoryCloud'
import type { SimulatedPhone } from './simulatedPhone'

export type StartPhone = (
  cloud: MemoryCloud,
  name: string,
  areRightsReal?: boolean,
) => Promise<SimulatedPhone>

/** Loads the app anew: what one phone remembers, the others do not. */
export async function buyPhone(): Promise<StartPhone> {
  vi.resetModules()
  // Modules expect a platform to be there when they load.
  await import('../../platform/standIns/testSetup')
  return (await import('./simulatedPhone')).startPhone
}

export interface StoryOptions {
  seed: number
  steps?: number
  /** No two items of a folder share a name. */
  isOneDrive?: boolean
  /** With the roles of an organisation, under which some results may have to wait. */
  areRightsReal?: boolean
  log?: string[]
  /** A part of a result's name: the log tells where it lies. */
  followed?: string
}

const REQUEST_MS = 3000
const NAMES = ['A', 'B', 'C']
const TROUBLE = { offline: 0.01, lost: 0.03, killed: 0.01 }

function createDice(seed: number) {
  let state = seed * 7919 + 13
  const roll = () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
  const upTo = (end: number) => Math.floor(roll() * end)
  return { roll, upTo, pick: <T>(items: readonly T[]): T | undefined => items[upTo(items.length)] }
}

interface Pending {
  /** Does what was asked for, and hands over the answer if it is wanted. */
  carry: (isHeard: boolean) => void
  fail: () => void
}

/** A phone on its way: its requests wait until the story lets them through. */
class Traveller {
  readonly pending: Pending[] = []
  isOnline = true
  private sync!: () => Promise<boolean>
  private generation = 0
  outcome?: boolean | Error
  isRunning = false

  constructor(
    readonly phone: SimulatedPhone,
    readonly clock: number,
    private readonly tell: (problem: string) => void,
  ) {
    this.restart()
  }

  /** The app ends, in the middle of whatever it does, and is opened again. */
  restart(): void {
    this.generation++
    const { generation } = this
    this.pending.length = 0
    this.isRunning = false
    const wire: Wire = request =>
      new Promise((resolve, reject) => {
        if (generation !== this.generation) return
        const offline = { kind: 'offline', message: 'no answer' }
        this.pending.push({
          carry: isHeard => {
            try {
              const answer = request()
              if (isHeard) resolve(answer)
              else reject(offline)
            } catch (error) {
              reject(isHeard ? error : offline)
            }
          },
          fail: () => reject(offline),
        })
      })
    this.sync = this.phone.startSync(wire, this.tell)
  }

  begin(): void {
    if (this.isRunning) return
    this.isRunning = true
    this.outcome = undefined
    const { generation } = this
    const end = (outcome: boolean | Error) => {
      if (generation !== this.generation) return
      this.isRunning = false
      this.outcome = outcome
    }
    this.sync().then(end, end)
  }
}

/** All that can go on without an answer has gone on. */
const settle = (): Promise<void> => new Promise(resolve => setImmediate(resolve))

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

function readShared(cloud: MemoryCloud): { results: SharedResult[]; faults: string[] } {
  const faults: string[] = []
  const results: SharedResult[] = []
  const findTwins = (folders: StoredItem[]) => {
    const names = folders.map(({ name }) => name)
    if (new Set(names).size < names.length) faults.push(`twins among ${names}`)
  }
  const projects = foldersIn(cloud.read()[0]!)
  findTwins(projects)
  for (const project of projects) {
    const { projectId } = settingsIn(project, 'projectsettings.json') ?? {}
    const jobs = foldersIn(project)
    findTwins(jobs)
    for (const job of jobs) {
      const settings = settingsIn(job, 'jobsettings.json')
      for (const folder of foldersIn(job)) {
        for (const { name } of folder.inside!.filter(item => !item.name.startsWith('$&'))) {
          results.push({
            name,
            project: projectId,
            job: `${projectId}/${settings?.Id}`,
            type: settings?.JobType,
          })
        }
      }
    }
  }
  return { results, faults }
}

/** Answers what went wrong. */
export async function tellStory(
  startPhones: readonly StartPhone[],
  { seed, steps = 40, isOneDrive = false, areRightsReal, log = [], followed }: StoryOptions,
): Promise<string[]> {
  const { roll, upTo, pick } = createDice(seed)
  let isCalm = false
  const cloud = new MemoryCloud({
    hasUniqueNames: isOneDrive,
    lag: () => (!isCalm && roll() < 0.2 ? upTo(12) : 0),
  })
  await cloud.connect().makeFolder(cloud.root, 'Projects')
  let now = Date.parse('2026-01-05T08:00:00Z')
  const say = (...texts: unknown[]) => log.push([cloud.requests, ...texts].join(' '))
  const phones: Traveller[] = []
  for (const [index, start] of startPhones.entries()) {
    const clock = roll() < 0.2 ? (roll() < 0.5 ? -1 : 1) * 3_600_000 : 0
    const name = `phone${index}`
    phones.push(
      new Traveller(await start(cloud, name, areRightsReal), clock, problem => say(name, problem)),
    )
  }
  const at = (traveller: Traveller) => vi.setSystemTime(now + traveller.clock)

  let lastTrace = ''
  const trace = async () => {
    if (!followed) return
    const places = phones.map(async ({ phone }) => [phone.name, ...(await phone.find(followed))])
    const isShared = JSON.stringify(cloud.read()).includes(followed)
    const text = `${(await Promise.all(places)).join(' ')} ${isShared ? 'and in the cloud' : ''}`
    if (text !== lastTrace) say(`   ${followed} lies in`, text)
    lastTrace = text
  }

  /** One request of one phone. True when its cycle has ended. */
  async function travel(traveller: Traveller): Promise<boolean> {
    now += REQUEST_MS
    at(traveller)
    traveller.begin()
    await settle()
    const request = traveller.pending.splice(upTo(traveller.pending.length), 1)[0]
    if (request) {
      const luck = isCalm ? 1 : roll()
      if (luck < TROUBLE.offline) request.fail()
      else if (luck < TROUBLE.offline + TROUBLE.lost) request.carry(false)
      else if (luck < TROUBLE.offline + TROUBLE.lost + TROUBLE.killed) {
        request.carry(false)
        say(traveller.phone.name, 'is killed')
        traveller.restart()
      } else request.carry(true)
      await settle()
    }
    await trace()
    if (traveller.outcome instanceof Error) throw traveller.outcome
    return !traveller.isRunning
  }

  const families = new Families()
  const homes = new Map<string, Pick<SharedResult, 'job' | 'project' | 'type'>>()
  /** Brought back in another place, perhaps on several phones. */
  const moved = new Set<string>()
  /** Deleted for good by somebody, whose bin therefore does not have it. */
  const givenUp = new Set<string>()
  let count = 0

  /** Where somebody puts his results himself is where they belong. */
  async function followHomes(
    phone: SimulatedPhone,
    before: Awaited<ReturnType<SimulatedPhone['readHeld']>>,
  ) {
    const known = new Map(before.map(held => [held.result, held.job]))
    for (const { result, ...place } of await phone.readHeld()) {
      const home = homes.get(result)
      if (!home) homes.set(result, place)
      else if (known.get(result) !== place.job) {
        const isSame = home.job === place.job && home.project === place.project
        if (!isSame) moved.add(result)
        families.join(home.job, place.job)
      }
    }
  }

  async function act(traveller: Traveller): Promise<void> {
    const { phone, isOnline } = traveller
    const projects = await phone.listProjects()
    const project = pick(projects)
    const job = project && pick(await phone.listJobs(project))
    const name = pick(NAMES)!
    const { acts } = phone
    const test = () => job && acts.test(project.name, job.name, String(++count))
    const choices = {
      project: () => acts.project(name),
      job: () => project && acts.job(project.name, name, pick(['MMF', 'MMF', 'LCU'] as const)!),
      test,
      test2: test,
      test3: test,
      test4: test,
      lock: () => project && acts.lock(project.name, roll() < 0.5),
      renameProject: () => project && acts.renameProject(project.name, name),
      renameJob: () => job && acts.renameJob(project.name, job.name, name),
      recycleJob: () => job && acts.recycleJob(project.name, job.name),
      recycleProject: () => project && roll() < 0.5 && acts.recycleProject(project.name),
      recycleResult: async () => {
        const held = (await phone.readHeld()).filter(other => other.job === job?.identity)
        const label = pick(held)?.result.split('$&')[1]
        return label && job && acts.recycleResult(project.name, job.name, label)
      },
      restore: () => acts.restore(pick),
      deleteForGood: async () => {
        if (roll() < 0.5) return false
        const results = await acts.deleteForGood(pick)
        for (const result of results) givenUp.add(result)
        return results.length
      },
      role: () => phone !== phones[0]!.phone && roll() < 0.3 && acts.role(),
    }
    const possible = Object.keys(choices) as (keyof typeof choices)[]
    const choice = !project ? 'project' : !job && roll() < 0.5 ? 'job' : pick(possible)!
    const before = await phone.readHeld()
    // A colleague may have renamed or removed it at this very moment.
    const refuse = (error: unknown) => say(phone.name, choice, 'is refused:', error)
    const outcome = await Promise.resolve(choices[choice]()).catch(refuse)
    if (outcome === false || (!job && /^test|Job|Result/.test(choice))) return
    say(
      phone.name,
      isOnline ? '' : '(offline)',
      choice,
      `${project?.name}/${job?.name}`,
      name,
      count,
      outcome ?? '',
    )
    await followHomes(phone, before)
    await trace()
  }

  for (let step = 0; step < steps; step++) {
    const traveller = pick(phones)!
    at(traveller)
    if (roll() < 0.1) traveller.isOnline = !traveller.isOnline
    await act(traveller)
    for (let requests = upTo(60); requests > 0; requests--) {
      const other = pick(phones)!
      if (other.isOnline) await travel(other)
    }
  }

  isCalm = true
  say('calm')
  cloud.follow = request => say('  ', request)
  const readState = async () =>
    JSON.stringify([
      cloud.read(),
      ...(await Promise.all(
        phones.map(async ({ phone }) => [
          (await phone.listProjects()).map(({ name }) => name),
          await phone.readHeld(),
          await phone.readBin(),
          await phone.listWaiting(),
        ]),
      )),
    ])
  const faults: string[] = []
  let quiet = 0
  let last = ''
  const meetAll = async () => {
    const before = cloud.requests
    for (const traveller of phones) {
      let requests = 0
      while (!(await travel(traveller))) if (++requests > 5000) throw new Error('endless')
    }
    say('all have met')
    return cloud.requests - before
  }
  for (let round = 0; quiet < 3 && round < 40; round++) {
    await meetAll()
    // What a listing lacked is found when all is listed anew.
    now += 1_500_000
    const state = await readState()
    quiet = state === last ? quiet + 1 : 0
    last = state
  }
  if (quiet < 3) faults.push('never quiet')
  await meetAll()
  const idle = await meetAll()
  if (idle > phones.length) faults.push(`${idle} idle requests`)

  // The question
  for (const { phone } of phones) {
    const { joined } = await phone.readRecords()
    for (const [from, to] of Object.entries(joined)) families.join(from, to)
  }
  const shared = readShared(cloud)
  faults.push(...shared.faults)
  const views = await Promise.all(
    phones.map(async ({ phone }) => ({
      name: phone.name,
      held: await phone.readHeld(),
      bin: new Set(await phone.readBin()),
      hidden: (await phone.readRecords()).hidden,
      aside: (await phone.listAside()).map(({ entry }) => entry.Path),
      jobs: (await phone.listProjects()).length,
    })),
  )
  const short = (identity = '') =>
    identity
      .split('/')
      .map(part => part.slice(0, 4))
      .join('/')
  const describe = (
    places: readonly { job: string; project: string }[],
    nameOf: (i: number) => string,
  ) => places.map(({ job }, i) => `${nameOf(i)}@${short(job)}`).join(' ')
  say(
    'cloud:',
    describe(shared.results, i => shared.results[i]!.name.split('$&')[1]!),
  )
  for (const { name, held, bin, hidden } of views) {
    say(
      name,
      describe(held, i => held[i]!.result.split('$&')[1]!),
    )
    say(
      name,
      'bin',
      [...bin].map(file => file.split('$&')[1]),
      'hides',
      hidden.map(short),
    )
  }
  for (const [result, { job, type }] of homes) {
    const places = shared.results.filter(({ name }) => name === result)
    const label = result.split('$&')[1]
    const belongs = (place: { job: string; type: unknown }) =>
      families.of(place.job) === families.of(job) && place.type === type
    const isWaiting = views.some(({ aside }) => aside.some(path => path.endsWith(`/${result}`)))
    const isInBin = views.some(({ bin }) => bin.has(result))
    if (places.length === 0 && !isWaiting && !isInBin && !givenUp.has(result)) {
      const isHeld = views.some(({ held }) => held.some(other => other.result === result))
      faults.push(`${isHeld ? 'only on phones' : 'lost'} ${label}`)
    }
    if (places.length > 1 && !moved.has(result)) faults.push(`double ${label}`)
    if (!places.every(belongs)) {
      faults.push(`wrong job ${label}: ${type} ${job} ${JSON.stringify(places)}`)
    }
    for (const { name, held, bin, hidden } of views) {
      const own = held.filter(other => other.result === result)
      if (own.length > 1 && !moved.has(result)) faults.push(`twice on ${name} ${label}`)
      if (!own.every(belongs)) faults.push(`wrong job on ${name} ${label}`)
      const isHidden =
        bin.has(result) ||
        givenUp.has(result) ||
        places.some(({ job, project }) => hidden.includes(job) || hidden.includes(project))
      if (places.length > 0 && own.length === 0 && !isHidden)
        faults.push(`missing on ${name} ${label}`)
    }
  }
  return faults
}
