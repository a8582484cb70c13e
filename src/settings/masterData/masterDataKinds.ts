// What users can add to the tables that ship with the app.
import { ActionFileType } from '../../core/constants'
import english from '../../i18n/english.json'
import { strings } from '../../i18n/strings'
import { CablesRepo, copperCables, fiberCables } from '../../repositories/cablesRepo'
import {
  ConnectorsRepo,
  copperConnectors,
  fiberConnectors,
} from '../../repositories/connectorsRepo'
import { certifications, findGradesWithoutCable, LimitRepo } from '../../repositories/limitRepo'
import type { MasterList } from '../../repositories/masterData'

export interface MasterDataKind {
  template: string
  list: Pick<MasterList<unknown>, 'headers' | 'countImport' | 'listUserFiles' | 'readUserFile'>
  fileKind: ActionFileType
  reload(): Promise<unknown>
  findGradesWithoutCable?(text: string): string[]
}

const cable = {
  list: fiberCables,
  fileKind: ActionFileType.CABLE,
  reload: CablesRepo.loadCable,
}
const connector = {
  list: fiberConnectors,
  fileKind: ActionFileType.CONNECTOR,
  reload: ConnectorsRepo.getConnector,
}
const limit = {
  list: certifications,
  fileKind: ActionFileType.LIMIT_CERTIFICATION,
  reload: LimitRepo.loadLimitCertification,
  findGradesWithoutCable,
}

/** By the key of their texts, in the order in which they are offered. */
export const masterDataKinds = {
  CABLE: { ...cable, template: 'CableFiberDB.csv' },
  CONNECTOR: { ...connector, template: 'ConnectorFiberDB.csv' },
  LIMITCERTIFICATIONS: { ...limit, template: 'Limits_Fiber_Certification.csv' },
  COPPERCABLE: {
    template: 'CableCuDB.csv',
    list: copperCables,
    fileKind: ActionFileType.COPPERCABLE,
    reload: CablesRepo.loadCopperCable,
  },
  COPPERCONNECTER: {
    template: 'ConnectorCuDB.csv',
    list: copperConnectors,
    fileKind: ActionFileType.CONNECTOR,
    reload: ConnectorsRepo.getCopperConnector,
  },
  MPOCABLE: { ...cable, template: 'CableMPODB.csv' },
  MPOCONNECTOR: { ...connector, template: 'ConnectorMPODB.csv' },
  MPOLIMITCERTIFICATIONS: { ...limit, template: 'Limits_MPO_Certification.csv' },
} as const satisfies Record<string, MasterDataKind>

export type MasterDataKey = keyof typeof masterDataKinds

export const masterDataKeys = Object.keys(masterDataKinds) as MasterDataKey[]

/**
 * The choice is kept as a text: the English one, which is known in every language. Older versions have
 * kept that of the language of their time.
 */
export const storedTextOf = (key: MasterDataKey): string => english.MasterDataScreen[key]

export const findKind = (stored: string): MasterDataKey | undefined =>
  masterDataKeys.find(key => [storedTextOf(key), strings.MasterDataScreen[key]].includes(stored))
