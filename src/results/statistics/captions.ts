import { ProfileType, UnitOptions } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import { strings } from '../../i18n/strings'

export function lengthCaption(): string {
  const { LengthUnit, LengthUnitFeet } = strings.PDFHEADERS
  const unit = CurrentSettingsInfo.unitValue === UnitOptions.FEET ? LengthUnitFeet : LengthUnit
  return strings.PieChartModel.CABLELENGTH.replace('{0}', unit)
}

/** Of the margins at the short and at the long wavelength. */
export function marginCaptions(cableType: string | undefined): readonly [string, string] {
  const texts = strings.TestResults
  return cableType === ProfileType.MMF
    ? [texts.MMMARGIN850, texts.MMMARGIN1300]
    : [texts.SMMARGIN1310, texts.SMMARGIN1550]
}
