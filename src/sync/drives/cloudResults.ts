import { CurrentUser } from '../../core/current'
import { pause } from '../../core/pause'
import { organisationMark } from '../../repositories/projectSettings'
import { restoreSanitizedFileName } from '../../storage/fileNames'
import { JOB, placeOfProject, readPhoneFolder } from '../phoneFolders'
import { SyncRecords } from '../syncRecords'
import { CloudFileManager } from './cloudFileManager'

/** The home screen counts whenever it comes into sight; the drive is not asked each time. */
const FRESH_MS = 30_000
/** Then a count goes on with what was heard before, or without the drive. */
const PATIENCE_MS = { first: 5000, later: 300 }

/** The names of a job's results by folder, project and job. */
const lastHeard = new Map<string, string[]>()

/**
 * Names of a job's results that the phone has had in common with the drive. What became of them since
 * the phone knows best: the drive may still have them under an old label, or although they were deleted.
 */
async function listMet(project: string, job: string): Promise<Set<string>> {
  const organisation = organisationMark()
  const folder = await readPhoneFolder(JOB, `${placeOfProject(project)}/${job}`)
  if (!organisation || !folder) return new Set()
  const records = new SyncRecords(organisation)
  const met = await records.resultsOf(await records.follow(folder.identity))
  return new Set(Object.keys(met).map(restoreSanitizedFileName))
}

/** The organisation's folder, for counts of results. It is asked each question once, and answers soon. */
class CloudResults extends CloudFileManager {
  readonly folder = CurrentUser.sharedfodlerurl
  private readonly since = Date.now()
  private readonly login = this.validateUserLogin()
  private readonly answers = new Map<string, Promise<unknown>>()

  get isFresh(): boolean {
    return this.folder === CurrentUser.sharedfodlerurl && Date.now() - this.since < FRESH_MS
  }

  private once<T>(question: string[], ask: () => Promise<T>): Promise<T> {
    const key = question.join('/')
    const answer = this.answers.get(key) ?? this.login.then(ask)
    this.answers.set(key, answer)
    return answer as Promise<T>
  }

  /** Several jobs of a project lie in the same ones. */
  override getFolderList(parent: string, name = '') {
    return this.once([parent, name], () => super.getFolderList(parent, name))
  }

  /** Only those that the phone has never had. */
  override async getTestResultsByProjectAndProfile(
    project: string,
    job: string,
  ): Promise<string[]> {
    const key = [this.folder, project, job].join('/')
    const known = lastHeard.get(key)
    const ask = async () => {
      // Before the question: what is relabelled meanwhile is forgotten as soon as the drive has it.
      const met = await listMet(project, job)
      const all = await super.getTestResultsByProjectAndProfile(project, job)
      const names = all.filter(name => !met.has(name))
      lastHeard.set(key, names)
      return names
    }
    const answer = this.once(['results', project, job], ask).catch(() => known ?? [])
    const late = pause(known ? PATIENCE_MS.later : PATIENCE_MS.first).then(() => known ?? [])
    const names = await Promise.race([answer, late])
    if (names.length === 0) return names
    // Some may have come to the phone since the drive was asked.
    const met = await listMet(project, job)
    return names.filter(name => !met.has(name))
  }
}

let latest: CloudResults | undefined

export function openCloudResults(): CloudResults {
  if (!latest?.isFresh) latest = new CloudResults()
  return latest
}
