// Random work with random trouble on several phones, then calm. In the end every saved result must lie once,
// in the job that it was tested for, on every phone that does not hide it, or in a recycle bin.
import { vi } from 'vitest'
import { MemoryCloud } from './memoryCloud'
import { labelOf, SavedResults } from './savedResults'
import type { PhoneOptions, SimulatedPhone } from './simulatedPhone'
import { settle, Traveller } from './traveller'

export type StartPhone = (
  cloud: MemoryCloud,
  name: string,
  options?: PhoneOptions,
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
  /** The first phone is that of the drive's owner, who takes over what the others make. */
  hasOwner?: boolean
  log?: string[]
  /** A part of a result's name: the log tells where it lies. */
  followed?: string
}

const REQUEST_MS = 3000
const NAMES = ['A', 'B', 'C']
const FAILURES = ['offline', 'offline', 'signedOut', 'busy', 'full', 'broken'] as const
const WEEK_MS = 604_800_000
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

/** Answers what went wrong. */
export async function tellStory(
  startPhones: readonly StartPhone[],
  {
    seed,
    steps = 60,
    isOneDrive = false,
    areRightsReal,
    hasOwner,
    log = [],
    followed,
  }: StoryOptions,
): Promise<string[]> {
  const { roll, upTo, pick } = createDice(seed)
  let isCalm = false
  const cloud = new MemoryCloud({
    hasUniqueNames: isOneDrive,
    lag: () => (!isCalm && roll() < 0.2 ? upTo(pick([12, 80])!) : 0),
  })
  await cloud.connect(undefined, cloud.owner).makeFolder(cloud.root, 'Projects')
  let now = Date.parse('2026-01-05T08:00:00Z')
  const say = (...texts: unknown[]) => log.push([cloud.requests, ...texts].join(' '))
  const phones: Traveller[] = []
  const tellLog = (text: string) => /Queue|Count/.test(text) || say(text.replace(/\d+ \| /, ''))
  for (const [index, start] of startPhones.entries()) {
    const clock = roll() < 0.2 ? (roll() < 0.5 ? -1 : 1) * 3_600_000 : 0
    const name = `phone${index}`
    phones.push(
      new Traveller(
        await start(cloud, name, { areRightsReal, isOwners: hasOwner && index === 0, tellLog }),
        clock,
        problem => say(name, problem),
      ),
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
    await settle(isCalm ? 50 : upTo(12))
    const request = traveller.pending.splice(upTo(traveller.pending.length), 1)[0]
    if (request) {
      const luck = isCalm ? 1 : roll()
      if (luck < TROUBLE.offline) request.fail(pick(FAILURES))
      else if (luck < TROUBLE.offline + TROUBLE.lost) request.carry(false)
      else if (luck < TROUBLE.offline + TROUBLE.lost + TROUBLE.killed) {
        request.carry(false)
        say(traveller.phone.name, 'is killed')
        traveller.restart()
      } else request.carry(true)
      await settle(isCalm ? 50 : upTo(12))
    }
    await trace()
    if (traveller.outcome instanceof Error) throw traveller.outcome
    return !traveller.isRunning
  }

  /** How many requests get through between two things that people do, at most. */
  const pace = [6, 20, 60][seed % 3]!
  const hasRoles = seed % 4 > 0
  const results = new SavedResults(hasRoles || Boolean(areRightsReal), areRightsReal)
  let count = 0

  async function act(traveller: Traveller): Promise<void> {
    const { phone, isOnline } = traveller
    const projects = await phone.listProjects()
    const project = pick(projects)
    const job = project && pick(await phone.listJobs(project))
    const inJob = (await phone.readHeld()).filter(other => other.job === job?.identity)
    const result = pick(inJob)?.result.replace('.json', '')
    const name = pick(NAMES)!
    const { acts } = phone
    const test = () => job && acts.test(project.name, job.name, String(++count))
    const inspect = async () => {
      // Two people meet at one cable.
      const cable = inJob[0]?.result
      if (!cable) return false
      changed = cable
      results.giveUp(cable)
      const end = upTo(2) + 1
      const file = await acts.inspect(project!.name, job!.name, labelOf(cable), end)
      if (file) results.inspect(file, job!.identity, end)
      return `${file} ${end}`
    }
    let changed: string | undefined
    const choices = {
      project: () => acts.project(name),
      job: () => project && acts.job(project.name, name, pick(['MMF', 'MMF', 'LCU'] as const)!),
      test,
      test2: test,
      test3: test,
      test4: test,
      edit: () => job && acts.edit(project!.name, job.name, `note${name}`, String(++count)),
      edit2: () => job && acts.edit(project!.name, job.name, `note${name}`, String(++count)),
      lock: () => project && acts.lock(project.name, roll() < 0.5),
      renameProject: () => project && acts.renameProject(project.name, name),
      renameJob: () => job && acts.renameJob(project.name, job.name, name),
      recycleJob: () => job && acts.recycleJob(project.name, job.name),
      recycleProject: () => project && roll() < 0.5 && acts.recycleProject(project.name),
      recycleResult: () => result && acts.recycleResult(project!.name, job!.name, result),
      relabel: async () => {
        if (!result) return false
        changed = `${result}.json`
        await acts.relabel(project!.name, job!.name, result, String(++count))
        results.giveUp(changed)
        results.forgetInspections(changed)
      },
      changeOperator: () => result && acts.changeOperator(project!.name, job!.name, result, name),
      inspect,
      inspect2: inspect,
      inspect3: inspect,
      copyProject: () => project && !areRightsReal && acts.copyProject(project.name, name),
      copyJob: () => job && acts.copyJob(project.name, job.name, name),
      damage: () => acts.damage(pick),
      backUp: () => acts.backUp(),
      restoreBackup: async () => {
        await results.followBackup(phone)
        const gone = await acts.restoreBackup()
        if (!gone) return false
        results.forgetInspections()
        traveller.restart()
        await results.followBackup(phone)
        const shared = JSON.stringify(cloud.read())
        for (const name of gone) {
          if (shared.includes(name)) results.leaveToCloud(name)
          else results.delete(name)
        }
        return `without ${gone}`
      },
      week: () => {
        traveller.isOnline = false
        now += WEEK_MS
        cloud.catchUp()
      },
      disk: () => {
        phone.disk.isFull = roll() < 0.5
        return phone.disk.isFull
      },
      restore: () => acts.restore(pick),
      deleteForGood: async () => {
        if (roll() < 0.5) return false
        const gone = await acts.deleteForGood(pick)
        for (const name of gone) results.delete(name)
        return gone.length
      },
      role: () => hasRoles && phone !== phones[0]!.phone && roll() < 0.3 && acts.role(),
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
    await results.follow(phone, before, { changed, isCopy: choice.startsWith('copy') })
    await trace()
  }

  for (let step = 0; step < steps; step++) {
    const traveller = pick(phones)!
    at(traveller)
    if (roll() < 0.1) traveller.isOnline = !traveller.isOnline
    await act(traveller)
    for (let requests = upTo(pace); requests > 0; requests--) {
      const other = pick(phones)!
      if (other.isOnline) await travel(other)
    }
  }

  isCalm = true
  say('calm')
  cloud.catchUp()
  for (const { phone } of phones) phone.disk.isFull = false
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
      while (!(await travel(traveller))) if (++requests > 20_000) throw new Error('endless')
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
  // In one of them a phone may list all anew, as it does each hour.
  const idle = Math.min(await meetAll(), await meetAll())
  if (idle > phones.length) faults.push(`${idle} idle requests`)

  const left = hasOwner && !isOneDrive ? cloud.listTeams() : []
  if (left.length > 0) faults.push(`still the team's: ${left}`)

  return [...faults, ...(await results.judge(cloud, phones, say))]
}
