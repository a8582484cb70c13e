// Which labels there can be. `findLabelFault` judges what is imported, read by the camera or given to a
// saved result, `isValidLabelName` what is typed for a new one. The ends of a range must also be as
// `labelRanges.ts` wants them.
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { isTooLong, isValidProjectOrJobName } from '../storage/fileNames'
import { FileType } from '../storage/paths'

const SEPARATOR = FileType.FileNameSeparator

/** So many letters can be typed for a range. `isTooLong` judges all others. */
export const LONGEST_LABEL = 60

/** Why no result can be stored under a label; nothing when one can. */
export function findLabelFault(label: string): string | undefined {
  const { ALERTVALIDCABLE, LABELTOOLONG } = strings.home_Autotest
  if (label.includes(SEPARATOR)) return ALERTVALIDCABLE
  return isTooLong(label) ? formatString(LABELTOOLONG, `${label.slice(0, 60)}…`) : undefined
}

/** Whether the user may type the label. */
export const isValidLabelName = (name: string): boolean =>
  isValidProjectOrJobName(name) && !name.includes('.') && !name.includes(SEPARATOR)

/** What keeps a typed label from being taken. */
export function findTypingFault(label: string): string | undefined {
  if (label === '' || isValidLabelName(label)) return undefined
  return findLabelFault(label) ?? strings.ProjectList_screen.VALIDATION
}
