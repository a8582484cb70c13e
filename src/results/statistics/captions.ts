// What charts are called.
import { UnitOptions } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import { getJobWavelengths, isMultimodeJob } from '../../core/kinds'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'

export function lengthCaption(): string {
  const { LengthUnit, LengthUnitFeet } = strings.PDFHEADERS
  const unit = CurrentSettingsInfo.unitValue === UnitOptions.FEET ? LengthUnitFeet : LengthUnit
  return strings.PieChartModel.CABLELENGTH.replace('{0}', unit)
}

/** One for each wavelength of the job. Automotive jobs put their own numbers into the multimode texts. */
function atWavelengths(
  job: ProjectProfileModel,
  multimode: readonly string[],
  singleMode: readonly string[],
): string[] {
  const texts = isMultimodeJob(job) ? multimode : singleMode
  return getJobWavelengths(job).map((wavelength, index) =>
    texts[index]!.replace(/\d+/, String(wavelength)),
  )
}

/** Of the charts of the margins. */
export function marginCaptions(job: ProjectProfileModel): string[] {
  const { MMMARGIN850, MMMARGIN1300, SMMARGIN1310, SMMARGIN1550 } = strings.TestResults
  return atWavelengths(job, [MMMARGIN850, MMMARGIN1300], [SMMARGIN1310, SMMARGIN1550])
}

/** Of their tabs. */
export function marginTitles(job: ProjectProfileModel): string[] {
  const { MARGIN850MM, MARGIN1300MM, MARGIN1310SM, MARGIN1550SM } = strings.TestResults
  return atWavelengths(job, [MARGIN850MM, MARGIN1300MM], [MARGIN1310SM, MARGIN1550SM])
}
