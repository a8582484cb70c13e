// What a job asks for, row by row, and which editor each row opens.
import { ProfileType, TestOptionType } from '../../core/constants'
import { isCopperJob } from '../../core/kinds'
import type { ProjectProfileModel } from '../../core/records'
import { lengthOf, ohms } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { getEditedLimitDisplayName, getTestOptionLabel, getTestOptionText } from '../../i18n/texts'

type Job = Readonly<ProjectProfileModel>

interface JobRow {
  label: (job: Job) => string
  /** The first says most. */
  lines: (job: Job) => readonly (string | undefined)[]
  isShown?: (job: Job) => boolean
  /** Of the editor; nothing for what stays as it is. */
  route?: (job: Job) => string
  testID: string
}

const isCopper = ({ ProfileType }: Job): boolean => isCopperJob({ ProfileType })
const isMpo = (job: Job): boolean => job.ProfileType === ProfileType.MPOF
const textOf = (section: Partial<Record<string, string>>, key: unknown): string | undefined =>
  section[String(key)]

function copperLimit({ Limit, ProfileType: type }: Job): string[] {
  const texts = strings.ProfileDetailsScreen
  const resistance = ohms(Limit.isResistanceEnabled ? Limit.Resistance : '-')
  const length = lengthOf(Limit.isLengthEnabled ? Limit.Length : '-', 0)
  return [
    `${texts.RESISTANCE} ${resistance.text} (${resistance.unit})`,
    `${texts.LENGTH} ${length.text} (${length.unit})`,
    ...(type === ProfileType.CUPOE ? [`${texts.CLASS} Class 3 (15)`] : []),
  ]
}

const withFourDecimals = (index: unknown): string => (Number(index) || 0).toFixed(4)

export const jobRows: readonly JobRow[] = [
  {
    label: () => strings.ProfileDetailsScreen.PROFILETYPE,
    lines: job => [textOf(strings.JobType, job.ProfileType)],
    testID: 'JobType',
  },
  {
    label: () => strings.ProfileDetailsScreen.LIMIT,
    lines: job =>
      isCopper(job) ? copperLimit(job) : [getEditedLimitDisplayName(job.Limit, job.ProfileLimit)],
    route: job => (isCopper(job) ? 'CopperLimits' : 'Limits'),
    testID: 'JobLimit',
  },
  {
    label: () => strings.ProfileDetailsScreen.CONFIGURATION,
    lines: job => [textOf(strings.ConfigurationType, job.Configuration)],
    isShown: job => !isCopper(job) && !isMpo(job),
    route: () => 'Configurations',
    testID: 'JobConfiguration',
  },
  {
    label: () => strings.ProfileDetailsScreen.CABLE,
    lines: ({ Cable, ...job }) => [
      `${Cable.Manufacture} ${Cable.Name}`,
      isCopperJob({ ProfileType: job.ProfileType })
        ? undefined
        : `n1=${withFourDecimals(Cable.RefractiveIndex1)} n2=${withFourDecimals(Cable.RefractiveIndex2)}`,
    ],
    route: () => 'Cables',
    testID: 'JobCable',
  },
  {
    label: () => strings.ProfileDetailsScreen.CAPACITANCE_CONFIGURATION,
    lines: () => [],
    isShown: isCopper,
    route: () => 'LearnLengthConstantScreen',
    testID: 'JobLengthConstants',
  },
  {
    label: () => strings.ProfileDetailsScreen.CONNECTOR,
    lines: ({ Connector }) => [Connector?.Name],
    isShown: job => !isCopper(job),
    route: () => 'Connectors',
    testID: 'JobConnector',
  },
  {
    label: () => strings.ProfileDetailsScreen.LABLESCHEME,
    lines: ({ LabelScheme }) => [LabelScheme?.Name],
    route: () => 'CreateNewLabels',
    testID: 'JobLabels',
  },
  {
    label: () => strings.ProfileDetailsScreen.OPERATOR,
    lines: ({ OperatorDetails }) => [OperatorDetails?.userName, OperatorDetails?.email || '-'],
    testID: 'JobOperator',
  },
  {
    label: job => getTestOptionLabel(job),
    lines: ({ TestOption }) => [getTestOptionText(TestOption ?? TestOptionType.SINGLEFIBER)],
    isShown: job => !isMpo(job),
    route: () => 'TestOption',
    testID: 'JobTestOption',
  },
]
