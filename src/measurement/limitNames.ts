// What a limit is called, and when the user has changed it.
import { ProfileLimit_Type } from '../core/constants'
import { readNumber } from '../core/numbers'
import type { LimitLosses, LimitModel, ProjectProfileModel } from '../core/records'

const applicationLosses = ['ShortLoss', 'LongLoss'] as const
const certificationLosses = [
  ...applicationLosses,
  'EndAdapterLoss',
  'AdapterLoss',
  'SpliceLoss',
] as const

function isSameValue(left: unknown, right: unknown): boolean {
  const [leftNumber, rightNumber] = [readNumber(left), readNumber(right)]
  if (leftNumber !== undefined && rightNumber !== undefined) return leftNumber === rightNumber
  return String(left ?? '') === String(right ?? '')
}

function isEditedLimit(limit: LimitModel, compared: readonly (keyof LimitLosses)[]): boolean {
  const original = limit.OriginalValues
  return original
    ? compared.some(field => !isSameValue(limit[field], original[field]))
    : Boolean(limit.IsEditedLimit) || (limit.EditedLimitFields?.length ?? 0) > 0
}

/** A limit's name without the marks of an edited limit. */
export const getUnmarkedLimitName = (name: unknown): string =>
  String(name ?? '')
    .replace(/^\*(.*)\*$/s, '$1')
    .replace(/^#(.*)#$/s, '$1')

/** Whether a limit's name shows that the user has changed it. One that only begins with "#" does not. */
export const isMarkedAsEdited = (name: string): boolean => name !== getUnmarkedLimitName(name)

/** A limit's name, between "#" when the user has changed its loss values. */
export function getEditedLimitDisplayName(
  limit?: LimitModel | null,
  jobLimit?: Partial<ProjectProfileModel['ProfileLimit']> | null,
): string {
  const name = getUnmarkedLimitName(limit?.Name)
  const isApplication = jobLimit?.Type === ProfileLimit_Type.AppCertification
  if (!limit || !(isApplication || limit.isTIAorISO)) return name
  return isEditedLimit(limit, isApplication ? applicationLosses : certificationLosses)
    ? `#${name}#`
    : name
}
