/*
 * Builds the texts for the two wavelengths of a fiber job: the captions of the margins, and the
 * choices between which a user can switch. For multimode the texts are templates filled with the
 * wavelengths resolved from tester and job; otherwise they are fixed. Both come in the same order,
 * so an index means the same wavelength in each.
 */
import { ProfileType, RadioValue } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { getResolvedFiberDeviceType } from '../../core/kinds'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import type { WavelengthChoice } from '../../results/FiberLossDetails'

type Job = Pick<ProjectProfileModel, 'ProfileType'>

export const isMultimodeJob = ({ ProfileType: type }: Job): boolean =>
  type === ProfileType.MMF || type === ProfileType.ATF

/** Each text with the short wavelength first. */
export function getWavelengthTexts(job: Job): {
  margins: [string, string]
  choices: WavelengthChoice[]
} {
  const texts = strings.SummaryAutoTestScreen
  // Worked out for any job, though only the multimode texts use the pair. Its order matters, as
  // the position alone decides which text a value fills.
  const [short, long] = getResolvedFiberDeviceType({
    deviceType: CurrentDeviceInfo.FiberDeviceType,
    profileType: job.ProfileType,
  })
  const isMultimode = isMultimodeJob(job)
  const wavelengths = isMultimode
    ? [formatString(texts.SHORT_WL_MM, short), formatString(texts.LONG_WL_MM, long)]
    : [texts.SHORT_WL_SM, texts.LONG_WL_SM]
  return {
    margins: isMultimode
      ? [formatString(texts.MARGIN850, short), formatString(texts.MARGIN1300, long)]
      : [texts.MARGI1310, texts.MARGIN1550],
    choices: [
      { label: wavelengths[0]!, value: RadioValue.VALUEONE, testID: 'shortWLRadio' },
      { label: wavelengths[1]!, value: RadioValue.VALUETWO, testID: 'longWLRadio' },
    ],
  }
}
