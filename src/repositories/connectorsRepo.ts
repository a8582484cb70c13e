import { ActionFileType, ProfileType } from '../core/constants'
import { isCopperJob } from '../core/kinds'
import type { ConnectorModel } from '../core/records'
import { distinct, MasterList, pickFields, type Row, showLoadError } from './masterData'

const connectorColumns = {
  'Connector Name': 'Name',
  'Manufacturer Name': 'Manufacture',
  'Connector Type': 'CableType',
  'Performance Grade': 'PerformanceGrade',
} as const

/** Which jobs a fiber connector serves, by the first pattern that its grade matches. */
const gradeClasses: { grade: RegExp; jobTypes: [ProfileType, ...ProfileType[]] }[] = [
  { grade: /OS|\bSM\b/, jobTypes: [ProfileType.SMF] },
  { grade: /OM|\bMM?\b/, jobTypes: [ProfileType.MMF] },
  { grade: /^/, jobTypes: [ProfileType.MMF, ProfileType.SMF, ProfileType.MPOF] },
]

function jobTypesOf(grade: unknown) {
  const text = String(grade ?? '').toUpperCase()
  return gradeClasses.find(({ grade }) => grade.test(text))!.jobTypes
}

const isCopper = (jobType: string): boolean => isCopperJob({ ProfileType: jobType as ProfileType })

const createList = (file: string, jobTypeOf: (row: Row) => ProfileType) =>
  new MasterList<ConnectorModel>({
    file: `Connector/${file}`,
    columns: connectorColumns,
    toRecord: row =>
      pickFields({ ...row, ProfileType: jobTypeOf(row) }, [
        'Name',
        'CableType',
        'PerformanceGrade',
        'Manufacture',
        'ProfileType',
      ]),
    userFiles: ActionFileType.CONNECTOR,
    required: ['Name', 'Manufacture', 'CableType'],
    key: ['Name', 'Manufacture', 'CableType'],
  })

export const fiberConnectors = createList(
  'ConnectorFiberDB.csv',
  row => jobTypesOf(row.PerformanceGrade)[0],
)
export const copperConnectors = createList('ConnectorCuDB.csv', () => ProfileType.LPCU)

/** An unreadable file of the user keeps none of the others out. */
async function load(connectors: MasterList<ConnectorModel>): Promise<ConnectorModel[]> {
  connectors.records = await connectors.readShipped()
  let files: string[]
  try {
    files = await connectors.listUserFiles()
  } catch {
    showLoadError('ERRORINLOADMASTERCONNECTOR')
    return connectors.records
  }
  const failures: unknown[] = []
  for (const file of files) {
    try {
      await connectors.addUserFile(file)
    } catch (error) {
      showLoadError('ERRORINREADCONNECTORCSV')
      failures.push(error)
    }
  }
  if (failures.length > 0) throw failures[0]
  return connectors.records
}

export function isConnectorApplicableForProfile(
  connector: ConnectorModel,
  jobType?: ProfileType | null,
): boolean {
  if (!jobType) return false
  if (isCopper(jobType)) return isCopper(connector.ProfileType)
  return jobTypesOf(connector.PerformanceGrade).includes(jobType)
}

const connectorsFor = (jobType: ProfileType): ConnectorModel[] =>
  (isCopper(jobType) ? copperConnectors : fiberConnectors).records.filter(connector =>
    isConnectorApplicableForProfile(connector, jobType),
  )

export const ConnectorsRepo = {
  getConnector: (): Promise<ConnectorModel[]> => load(fiberConnectors),
  getCopperConnector: (): Promise<ConnectorModel[]> => load(copperConnectors),

  async getAllName(jobType: ProfileType): Promise<{ Manufacture: string }[]> {
    const makers = distinct(connectorsFor(jobType).map(connector => connector.Manufacture))
    return makers.map(Manufacture => ({ Manufacture }))
  },

  async getAllValue(manufacturer: string, jobType: ProfileType): Promise<ConnectorModel[]> {
    return connectorsFor(jobType).filter(connector => connector.Manufacture === manufacturer)
  },
}
