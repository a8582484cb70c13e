// How the cables of a job are named, as the user changes it.
import { LabelSchemeType, LogCategory } from '../../core/constants'
import { LabelInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, toJson } from '../../core/log'
import type { LabelModel, ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { saveCurrentJob } from '../../projects/currentJob'
import { followLabel } from '../../repositories/labelFiles'
import {
  countLabels,
  getLabelRange,
  labelsOfScheme,
  MOST_LABELS,
  parseLabel,
  validateRange,
} from '../../repositories/labelRanges'
import { LabelsRepo } from '../../repositories/labelsRepo'
import { isTooLong } from '../../storage/fileNames'
import { leaveUsedLabel } from '../../testRun/labelAdvance'
import { Draft, type Fault } from '../../ui/frames/draft'

/**
 * Holds the fields of all kinds side by side. Checking and saving read just those of the chosen
 * `type`, so what was entered for another kind can stay in the draft.
 */
export interface SchemeValues {
  type: LabelSchemeType
  /** Of a range of labels. */
  name: string
  start: string
  end: string
  /** Of an imported list. */
  listName: string
  labels: readonly string[]
}

type Values = Readonly<SchemeValues>
type SchemeFault = Fault<SchemeValues>

const fault = (field: keyof SchemeValues, text: string, log?: string): SchemeFault => ({
  field,
  text,
  title: strings.LABLESCHEME.ALERTTITLE,
  log,
})

/** What keeps two labels from being the ends of a range. */
export function validateSimpleLabelFields(values: Pick<Values, 'start' | 'end'>): SchemeFault[] {
  // Reports one fault at a time, the start before the end, and compares the two only once both can
  // be parsed.
  const texts = strings.LABLESCHEME
  const [start, end] = [values.start.trim(), values.end.trim()]
  const [first, last] = [parseLabel(start), parseLabel(end)]
  if (!first || isTooLong(start)) {
    return [fault('start', texts.STARTFORMATVALIDATION, 'Start lable format not currect.')]
  }
  if (!last || isTooLong(end)) {
    return [fault('end', texts.ENDFORMATVALIDATION, 'End lable format not currect.')]
  }
  // Good ranges leave here; what follows only finds the reason for a refusal. Patterns are
  // compared before numbers, so A-001 to Rack-3 is told about its pattern although 1 is less than
  // 3. What passes both comparisons is reported as too many labels.
  if (validateRange(start, end).isValid) return []
  if (first.pattern !== last.pattern) return [fault('end', texts.STARTENDFORMATMATCHVALIDATION)]
  if (first.numericValue > last.numericValue) return [fault('end', texts.STARTENDRANGEVALIDATION)]
  return [fault('end', formatString(texts.MOSTLABELS, MOST_LABELS.toLocaleString()))]
}

function validateSimple(values: Values): SchemeFault[] {
  // Each blank field gets its own fault, and the format of the ends is not looked at until all
  // three are filled. Spaces alone count as blank.
  const empty = (['name', 'start', 'end'] as const).filter(field => !values[field].trim())
  if (empty.length === 0) return validateSimpleLabelFields(values)
  const log = 'Fill all lable value in create labels screen.'
  return empty.map(field => fault(field, strings.LABLESCHEME.FILLALLVALUES, log))
}

function validateImport({ labels }: Values): SchemeFault[] {
  // Built without `fault`, because a missing file has a title of its own.
  const { FILENOTUPLOADED: title, FILEISNOTUPLOADEDPLEASEUPLOADFILEAGAIN: text } =
    strings.LABLESCHEME
  return labels.length > 0 ? [] : [{ field: 'labels', text, title }]
}

/**
 * What differs between the kinds of schemes. `schemeOf` adds the fields that they have in common,
 * so a new kind needs no more than an entry in `kinds`.
 */
interface Kind {
  check: (values: Values) => SchemeFault[]
  /** The labels that are known before the tests. */
  list: (values: Values) => readonly string[]
  /** How many those are, which is asked at each key. */
  count: (values: Values) => number
  /** What is particular to its record. */
  describe: (values: Values, previous?: LabelModel) => Partial<LabelModel> & { Name: string }
}

const kinds: Record<LabelSchemeType, Kind> = {
  [LabelSchemeType.SIMPLELABEL]: {
    check: validateSimple,
    list: ({ start, end }) => getLabelRange(start.trim(), end.trim()),
    // Kept apart from `list`, which would build up to 100,000 strings for a range.
    count: ({ start, end }) => countLabels(start.trim(), end.trim()),
    // The previous record is not carried over here, or the `DataArray` of a former list would
    // remain in a range.
    describe: ({ name }) => ({ Name: name.trim(), CreatedOn: Date.now() }),
  },
  [LabelSchemeType.IMPORTLABEL]: {
    check: validateImport,
    list: ({ labels }) => labels,
    count: ({ labels }) => labels.length,
    // The previous record comes first, so that the name and the labels given here win over its
    // own.
    describe: ({ listName, labels }, previous) => ({
      ...previous,
      Name: listName,
      DataArray: [...labels],
    }),
  },
  [LabelSchemeType.ADHOCLABEL]: {
    check: () => [],
    list: () => [],
    count: () => 0,
    describe: (_, previous) => ({
      ...previous,
      Name: strings.CreateNewLabel.ADHOC,
      DataArray: [],
    }),
  },
}

/** None for a range that is not possible. */
export const labelsOf = (values: Values): readonly string[] => kinds[values.type].list(values)
export const countLabelsOf = (values: Values): number => kinds[values.type].count(values)

/**
 * What stands after the spread replaces the values that came along from `previous`. The current
 * label is carried from the old labels to the new ones: when A-1, A-02, A-4 becomes A-1, A-2, A-4,
 * a job at A-02 goes on at A-2.
 */
function schemeOf(values: Values, previous?: LabelModel): LabelModel {
  const labels = labelsOf(values)
  return {
    ...kinds[values.type].describe(values, previous),
    Start: labels[0] ?? '',
    End: labels.at(-1) ?? '',
    CurrentLabel: followLabel(previous?.CurrentLabel ?? '', labelsOfScheme(previous), labels),
    LabelSchmeType: values.type,
  }
}

/**
 * The former scheme is taken before anything is saved, because saving replaces it in
 * `CurrentProfile` and the last step still needs it.
 */
async function saveScheme(values: Values): Promise<void> {
  const former = CurrentProfile.LabelScheme
  const LabelScheme = schemeOf(values, former)
  // A range is also kept for other jobs. If that fails, the job has not been touched yet.
  if (values.type === LabelSchemeType.SIMPLELABEL) await LabelsRepo.createLabels(LabelScheme)
  await saveCurrentJob({ LabelScheme }, { isWrittenFirst: true })
  // The new labels are already saved here, so a failure is only logged and does not make the whole
  // save fail.
  await leaveUsedLabel(CurrentProfile, former).catch(error =>
    logError(`The next label stays as it was | ${toJson(error)}`, LogCategory.DATABASE),
  )
}

/** Saves into the current job, which keeps its old labels until the new ones are on disk. */
export function openLabelScheme({ LabelScheme }: ProjectProfileModel): Draft<SchemeValues> {
  const type = LabelScheme?.LabelSchmeType ?? LabelSchemeType.SIMPLELABEL
  // A job with a list or without labels in advance offers the ends of `LabelInfo` when the user
  // turns to a range, not the first and last label of its list.
  const range = type === LabelSchemeType.SIMPLELABEL && LabelScheme ? LabelScheme : LabelInfo
  // Drops repeated labels of a stored list; a scheme without `DataArray` gives an empty one.
  const list = type === LabelSchemeType.IMPORTLABEL ? [...new Set(LabelScheme?.DataArray)] : []
  const stored: SchemeValues = {
    type,
    name: range.Name,
    start: range.Start,
    end: range.End,
    listName: list.length > 0 ? LabelScheme!.Name : '',
    labels: list,
  }
  return new Draft(stored, values => kinds[values.type].check(values), saveScheme)
}
