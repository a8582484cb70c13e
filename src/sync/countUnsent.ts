import { QueueLogFlags } from '../core/constants'
import { organisationMark } from '../repositories/projectSettings'
import { findPresent, isResultUpload, listAsideNow, placeOnDisk } from '../repositories/queueLog'
import { withInspectionPrefix } from '../repositories/resultNames'
import { listPhoneJobs, listPhoneProjects, listResultNames } from './phoneFolders'
import { SyncRecords } from './syncRecords'

const nameOf = (place: string): string => place.slice(place.lastIndexOf('/') + 1)

/** Files of results that this phone and the cloud have in common, in any job. */
async function listCommon(): Promise<Set<string>> {
  const common = new Set<string>()
  const organisation = organisationMark()
  if (!organisation) return common
  const records = new SyncRecords(organisation)
  for (const project of await listPhoneProjects()) {
    for (const { identity, path } of await listPhoneJobs(project)) {
      const known = await records.resultsOf(identity)
      for (const name of await listResultNames(path)) if (known[name]) common.add(name)
    }
  }
  return common
}

/**
 * Results that the cloud did not take. Each counts once, though several changes of it may wait. Those for
 * another organisation go up there, and a copy of what the cloud has is missed by nobody.
 */
export async function countUnsent(): Promise<number> {
  const results = (await listAsideNow()).filter(
    ({ reason, change }) => reason !== 'otherOrganisation' && isResultUpload(change),
  )
  const unsent = new Set<string>()
  const copies: string[] = []
  for (const { change } of await findPresent(results)) {
    const place = placeOnDisk(change.Path)
    // Whatever was done to a copy since has an entry of its own.
    if (change.FLAGS.includes(QueueLogFlags.COPY)) copies.push(place)
    else unsent.add(place)
  }
  const common = copies.length > 0 ? await listCommon() : new Set()
  for (const place of copies) {
    const name = nameOf(place)
    // The first one may have got end faces since.
    if (!common.has(name) && !common.has(withInspectionPrefix(name))) unsent.add(place)
  }
  return unsent.size
}
