import { ActionFileType, ProfileType } from '../core/constants'
import type { NetworkLimitRow } from '../core/networkLimits'
import type { LimitModel } from '../core/records'
import { Limit_TRC } from '../measurement/jobLimits'
import { fiberCables } from './cablesRepo'
import {
  type Cell,
  distinct,
  isBetween,
  MasterList,
  type NumberRule,
  pickFields,
  type Row,
  readApplications,
  showLoadError,
  uniqueBy,
} from './masterData'

const certificationColumns = {
  'Limit Name': 'Name',
  Standard: 'Standard',
  Type: 'Type',
  'End Adapter Loss': 'EndAdapterLoss',
  'Adapter Loss': 'AdapterLoss',
  'Splice Loss': 'SpliceLoss',
  'Loss 850/1310': 'ShortLoss',
  'Loss 1300/1550': 'LongLoss',
  Category: 'Category',
} as const

const networkColumns = {
  Standard: 'Standard',
  'Fiber Grade': 'Fiber_Grade',
  'Speed Grade': 'Speed_Grade',
  'Limit Name': 'Limit_Name',
  '850nm/1310nm': 'Limit_Fiber_Network_850_1310',
  '1300nm/1550nm': 'Limit_Fiber_Network_1300_1550',
  Length: 'Length',
} as const

const normalizeFiberGrade = (grade?: Cell): string =>
  String(grade ?? '')
    .trim()
    .toUpperCase()

const toLimit = (row: Row): LimitModel => {
  const family = normalizeFiberGrade(row.Type).includes('M') ? ProfileType.MMF : ProfileType.SMF
  return pickFields<LimitModel>({ ...row, Id: '', ProfileType: family }, [
    'Id',
    'Name',
    'Standard',
    'Category',
    'Type',
    'ProfileType',
    'EndAdapterLoss',
    'AdapterLoss',
    'SpliceLoss',
    'LongLoss',
    'ShortLoss',
  ])
}

const identity = ['Name', 'Standard', 'Type'] as const

/** No splice, connector or kilometre loses more. Where a comma was lost, 0.75 has become 75. */
const isLoss = isBetween(0, 10)
/** A wavelength may have no limit. */
const isFiberLoss: NumberRule = cell => cell === '-' || isLoss(cell)

export const certifications = new MasterList<LimitModel>({
  file: 'Limits/Limits_Fiber_Certification.csv',
  columns: certificationColumns,
  toRecord: toLimit,
  userFiles: ActionFileType.LIMIT_CERTIFICATION,
  required: identity,
  numbers: [
    ['EndAdapterLoss', isLoss],
    ['AdapterLoss', isLoss],
    ['SpliceLoss', isLoss],
    ['ShortLoss', isFiberLoss],
    ['LongLoss', isFiberLoss],
  ],
  // Results under this name are judged as reference cords, by the loss of a kilometre alone.
  isSound: ({ Name }) => Name !== Limit_TRC,
  key: identity,
  // A limit is looked for by the grade of the job's cable.
  isOffered: ({ Type }) => Type !== '',
})

/** Of the limits in a user's file. A job is offered those of its cable's grade. */
export function findGradesWithoutCable(text: string): string[] {
  const grades = fiberCables.records.map(cable => normalizeFiberGrade(cable.PerformanceGrade))
  const found = distinct(certifications.readRecords(text).map(({ Type }) => Type))
  return found.filter(grade => grade !== '' && !grades.includes(normalizeFiberGrade(grade)))
}

async function addUserLimits(): Promise<void> {
  let files: string[]
  try {
    files = await certifications.listUserFiles()
  } catch {
    return showLoadError('ERRORINLOADMASTERLIMITCERTIFICATION')
  }
  for (const file of files) {
    try {
      await certifications.addUserFile(file)
    } catch {
      showLoadError('ERRORINREADLIMITCERTIFICATIONCSV')
    }
  }
}

/** The certification limits of a grade; of every grade when none is given. */
const limitsOfGrade = (grade?: string | null): LimitModel[] => {
  const wanted = normalizeFiberGrade(grade)
  return certifications.records.filter(
    ({ Type }) => wanted === '' || normalizeFiberGrade(Type) === wanted,
  )
}

/** Certification limits, and the limits of the network applications that a fiber link can carry. */
export const LimitRepo = {
  /** The shipped certification limits alone. */
  async getCertificationMasterData(): Promise<LimitModel[]> {
    const limits = await certifications.readShipped()
    return limits.filter(limit => identity.every(field => limit[field]))
  },

  /** Resolves with the shipped limits; the user's join the lookups as their files are read. */
  async loadLimitCertification(): Promise<LimitModel[]> {
    const shipped = await LimitRepo.getCertificationMasterData()
    certifications.records = shipped
    void addUserLimits()
    return shipped
  },

  async getStandardName(grade?: string | null): Promise<{ Standard: string }[]> {
    return distinct(limitsOfGrade(grade).map(limit => limit.Standard)).map(Standard => ({
      Standard,
    }))
  },

  /** An MPO job takes the limits of every family. */
  async getStandardType(
    standard: string,
    jobType: string,
    grade?: string | null,
  ): Promise<LimitModel[]> {
    return limitsOfGrade(grade).filter(
      limit =>
        limit.Standard === standard &&
        (jobType === ProfileType.MPOF || limit.ProfileType === jobType),
    )
  },

  async getAllNetworkMasterData(): Promise<NetworkLimitRow[]> {
    const limits = await readApplications<NetworkLimitRow>({
      file: 'Limits/Limits_Fiber_Network.csv',
      columns: networkColumns,
      required: ['Standard', 'Fiber_Grade', 'Limit_Name'],
      id: ['fn_Id', 'csv-network-'],
    })
    return uniqueBy(limits, Object.values(networkColumns))
  },
}
