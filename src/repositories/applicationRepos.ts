// The limits of the network applications that an MPO link can carry, and that a job can be certified for.
// Which ones a tested fiber link carries stands in another table, which `limitRepo.ts` reads. A test tells
// when the two differ.
import { ProfileType } from '../core/constants'
import type { MPONetworkLimitRow } from '../core/networkLimits'
import type { AppCertificationNetWorkModel } from '../core/records'
import { applicationLimits, setApplicationLimits } from '../measurement/jobLimits'
import { distinct, pickFields, readApplications, readShippedRows } from './masterData'

/** Limits of the applications that MPO links can carry. */
export const MPONetworkRepo = {
  getAllMPONetworkMasterData: (): Promise<MPONetworkLimitRow[]> =>
    readApplications({
      file: 'Limits/Limit_MPO_NetworkDB.csv',
      required: ['Standard', 'LimitName'],
      id: ['mpo_Id', 'csv-mpo-network-'],
    }),
}

const applicationColumns = {
  Standard: 'Standard',
  'Fiber Grade': 'FiberGrade',
  'Speed Grade': 'SpeedGrade',
  'Limit Name': 'LimitName',
  '850nm/1310nm (short)': 'ShortWL',
  '1300nm/1550nm (Long waveLength)': 'LongWL',
  Length: 'Length',
  Type: 'Type',
} as const

const applicationsFor = (jobType: ProfileType): AppCertificationNetWorkModel[] =>
  applicationLimits.filter(({ Type }) => jobType === ProfileType.MPOF || Type === jobType)

/** The application limits by which a job can be certified. */
export const AppCertificationNetWorkRepo = {
  async loadNetworkAppCer(): Promise<AppCertificationNetWorkModel[]> {
    const rows = await readShippedRows(
      'App_Certification/Limits_Fiber_NetworkDB.csv',
      applicationColumns,
    )
    const limits = rows
      .map(row => pickFields<AppCertificationNetWorkModel>(row, Object.values(applicationColumns)))
      .filter(({ Standard }) => Standard != null)
    setApplicationLimits(limits)
    return limits
  },

  async getStandardName(
    fiberGrade: string | undefined,
    jobType: ProfileType,
  ): Promise<{ Standard: string }[]> {
    const matching = applicationsFor(jobType).filter(limit => limit.FiberGrade === fiberGrade)
    return distinct(matching.map(limit => limit.Standard)).map(Standard => ({ Standard }))
  },

  async getAppCerti_LimitName(
    standard: string,
    jobType: ProfileType,
  ): Promise<AppCertificationNetWorkModel[]> {
    return applicationsFor(jobType).filter(limit => limit.Standard === standard)
  },
}
