/*
 * Gives each status of a test its picture; the statuses with a border share that of their plain
 * form.
 */
import { Status } from '../../core/constants'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'

export const verdictIcons: Record<Status, ImageSource> = {
  [Status.PASS]: IMAGE_CONSTANT.TestResultPass,
  [Status.PASS_BORDER]: IMAGE_CONSTANT.TestResultPass,
  [Status.FAIL]: IMAGE_CONSTANT.TestResultFail,
  [Status.FAIL_BORDER]: IMAGE_CONSTANT.TestResultFail,
  [Status.INFO]: IMAGE_CONSTANT.InfoStatus,
}
