import { LabelSchemeType, ProfileType } from '../../core/constants'
import { isCopperJob } from '../../core/kinds'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { marginCaptions, marginTitles } from './captions'
import { chooseMargins, type ResultFigures } from './figures'
import { buildBarDataFromValues, buildRoundBarData, type ChartData } from './histograms'

/** A tab whose histogram is made from the stored results, which have to be read for it. */
export type RecordTab = 'shortMargin' | 'longMargin' | 'resistance'
export type StatisticsTab = 'brief' | 'passFail' | 'length' | RecordTab

interface TabEntry {
  value: StatisticsTab
  label: string
  isDisabled?: boolean
}

/** Without results there is only the brief. */
export function tabsOf(job: ProjectProfileModel, hasResults: boolean): TabEntry[] {
  const texts = strings.TestResults
  const [short = '', long = ''] = marginTitles(job)
  const hasBrief = job.LabelScheme?.LabelSchmeType !== LabelSchemeType.ADHOCLABEL
  const tabs: (readonly [StatisticsTab, string])[] = [
    ['passFail', texts.PASSFAIL],
    ['length', texts.CABLELENGTH],
    ...(isCopperJob(job)
      ? ([['resistance', strings.SummaryAutoTestScreen.RESISTANCE]] as const)
      : ([
          ['shortMargin', short],
          ['longMargin', long],
        ] as const)),
  ]
  if (hasBrief) tabs.unshift(['brief', texts.ALLDATA])
  return tabs.map(([value, label]) => ({
    value,
    label: label.replaceAll(' ', '\n'),
    isDisabled: value !== 'brief' && !hasResults,
  }))
}

interface RecordHistogram {
  caption: string
  bars: ChartData
}

/** No bars when no result has such a figure. */
export function buildRecordHistogram(
  tab: RecordTab,
  job: ProjectProfileModel,
  figures: readonly ResultFigures[],
): RecordHistogram {
  if (tab === 'resistance') {
    return {
      caption: strings.SummaryAutoTestScreen.RESISTANCE,
      bars: buildBarDataFromValues(figures.map(({ resistance }) => resistance)),
    }
  }
  const isShort = tab === 'shortMargin'
  const margins = chooseMargins(figures.map(figure => figure[`${tab}s`]))
  const isRound = job.ProfileType !== ProfileType.MPOF && margins.length > 0
  return {
    caption: marginCaptions(job)[isShort ? 0 : 1] ?? '',
    bars: (isRound ? buildRoundBarData : buildBarDataFromValues)(margins),
  }
}
