// What charts are called. Their texts for 850 nm serve every wavelength.
import { UnitOptions } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import { getJobWavelengths } from '../../core/kinds'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'

export function lengthCaption(): string {
  const { LengthUnit, LengthUnitFeet } = strings.PDFHEADERS
  const unit = CurrentSettingsInfo.unitValue === UnitOptions.FEET ? LengthUnitFeet : LengthUnit
  return strings.PieChartModel.CABLELENGTH.replace('{0}', unit)
}

/** A text that names a wavelength, for the short and for the long one of a job. */
const atWavelengths = (text: string, job: ProjectProfileModel): string[] =>
  getJobWavelengths(job).map(wavelength => text.replace(/\d+/, String(wavelength)))

/** Of the charts of the margins at the short and at the long wavelength. */
export const marginCaptions = (job: ProjectProfileModel): string[] =>
  atWavelengths(strings.TestResults.MMMARGIN850, job)

/** Of their tabs. */
export const marginTitles = (job: ProjectProfileModel): string[] =>
  atWavelengths(strings.TestResults.MARGIN850MM, job)
