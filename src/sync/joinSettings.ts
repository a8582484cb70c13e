// A project's and a job's settings are changed on several phones at once. Fields that only one side has
// changed since both were the same are taken from there.
import { checksumOf } from '../storage/envelopes'

export type Settings = Record<string, unknown>

/** What the phone and the cloud had in common, as a short sum of each field. */
export type Marks = Record<string, string>

/** They belong to the phone, to the names of its folders, or tell only when something was changed. */
const ownFields: readonly string[] = [
  'IsLocal',
  'doNotSync',
  'organisation',
  'LastSyncedOn',
  'JobName',
  'Project',
  'ModifiedOn',
  'jobModificationTime',
  'projectModificationTime',
]

const isRecord = (value: unknown): value is Settings =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Each member's role is a field of its own; how far a job has come is the phone's affair. */
function fieldsOf(settings: Settings): Map<string, unknown> {
  const fields = new Map<string, unknown>()
  for (const [name, value] of Object.entries(settings)) {
    if (ownFields.includes(name) || value === undefined) continue
    if (name === 'Users' && isRecord(value)) {
      for (const [member, role] of Object.entries(value)) fields.set(`Users/${member}`, role)
    } else if (name === 'LabelScheme' && isRecord(value)) {
      const { CurrentLabel: _, ...scheme } = value
      fields.set(name, scheme)
    } else {
      fields.set(name, value)
    }
  }
  return fields
}

const markOf = (value: unknown): string =>
  value === undefined ? '' : checksumOf(value).slice(0, 8)

export const marksOf = (settings: Settings): Marks =>
  Object.fromEntries([...fieldsOf(settings)].map(([name, value]) => [name, markOf(value)]))

const haveSameMarks = (left: Marks, right: Marks): boolean =>
  Object.keys({ ...left, ...right }).every(name => left[name] === right[name])

export const areSame = (left: Settings, right: Settings): boolean =>
  haveSameMarks(marksOf(left), marksOf(right))

/**
 * `mine` with what the other side has changed since both had `common`. Where both have changed a field,
 * `isMineFirst` decides; without anything in common it decides on all of them.
 */
export function joinSettings(
  common: Marks | undefined,
  mine: Settings,
  theirs: Settings,
  isMineFirst: boolean,
): Settings {
  const [own, other] = [fieldsOf(mine), fieldsOf(theirs)]
  const isChanged = (fields: typeof own, name: string): boolean =>
    !common || markOf(fields.get(name)) !== (common[name] ?? '')
  const joined: Settings = { ...mine }
  if (isRecord(mine.Users) || isRecord(theirs.Users)) joined.Users = {}
  for (const name of new Set([...own.keys(), ...other.keys()])) {
    const isMine = isMineFirst ? isChanged(own, name) : !isChanged(other, name)
    const value = (isMine ? own : other).get(name)
    if (name.startsWith('Users/')) {
      if (value !== undefined) Object.assign(joined.Users!, { [name.slice(6)]: value })
    } else if (value === undefined) {
      delete joined[name]
    } else if (name === 'LabelScheme') {
      const { CurrentLabel } = { ...(mine.LabelScheme as Settings | undefined) }
      joined[name] = { ...(value as Settings), ...(CurrentLabel !== undefined && { CurrentLabel }) }
    } else {
      joined[name] = value
    }
  }
  return joined
}
