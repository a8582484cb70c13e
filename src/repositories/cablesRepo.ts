import { ActionFileType, ProfileType } from '../core/constants'
import { isCopperJob } from '../core/kinds'
import type { CabelModel } from '../core/records'
import { type Cell, distinct, MasterList, pickFields, showLoadError } from './masterData'

const fiberCableColumns = {
  'Cable Name': 'Name',
  'Manufacturer Name': 'Manufacture',
  'Cable Type': 'CableType',
  'Refractive Index 1': 'RefractiveIndex1',
  'Refractive Index 2': 'RefractiveIndex2',
  'Performance Grade': 'PerformanceGrade',
  'Loss 850/1310': 'ShortLoss',
  'Loss 1300/1550': 'LongLoss',
} as const

const copperCableColumns = {
  'Cable Name': 'Name',
  'Manufacturer Name': 'Manufacture',
  'Cable Type': 'CableType',
  Shielded: 'Shielded',
  NVP: 'NVP',
  Impedance: 'Impedance',
  'Performance Grade': 'PerformanceGrade',
  'No. of Pairs': 'NoOfPairs',
  'pair combinations': 'PairCombinations',
} as const

/** Among the user's cable files, the one that holds copper cables. */
const COPPER_FILE = 'CableCuDB.csv'

const fiberCables = new MasterList<CabelModel>({
  file: 'Cable/CableFiberDB.csv',
  columns: fiberCableColumns,
  toRecord: row =>
    pickFields(row, [
      'Name',
      'Manufacture',
      'CableType',
      'RefractiveIndex1',
      'RefractiveIndex2',
      'PerformanceGrade',
      'LongLoss',
      'ShortLoss',
    ]),
  userFiles: ActionFileType.CABLE,
  required: ['PerformanceGrade', 'Manufacture', 'RefractiveIndex1', 'RefractiveIndex2'],
  key: ['Manufacture', 'Name', 'PerformanceGrade'],
})

const toNumber = (cell?: Cell): Cell => (cell === undefined ? null : Number(cell))

const copperCables = new MasterList<CabelModel>({
  file: `Cable/${COPPER_FILE}`,
  columns: copperCableColumns,
  toRecord: row =>
    pickFields(
      {
        ...row,
        NVP: toNumber(row.NVP),
        Impedance: toNumber(row.Impedance),
        PairCombinations: row.PairCombinations ?? '',
      },
      Object.values(copperCableColumns),
    ),
  userFiles: ActionFileType.CABLE,
  required: [
    'CableType',
    'PerformanceGrade',
    'Manufacture',
    'Shielded',
    'NVP',
    'Impedance',
    'NoOfPairs',
    'PairCombinations',
  ],
  key: [
    'Manufacture',
    'Name',
    'PerformanceGrade',
    'Shielded',
    'NVP',
    'Impedance',
    'NoOfPairs',
    'PairCombinations',
  ],
})

async function load(
  cables: MasterList<CabelModel>,
  isRead: (file: string) => boolean = () => true,
): Promise<CabelModel[]> {
  cables.records = await cables.readShipped()
  try {
    const files = await cables.listUserFiles()
    for (const file of files.filter(isRead)) {
      await cables.addUserFile(file).catch(error => {
        showLoadError('ERRORINREADCABLECSV')
        throw error
      })
    }
  } catch (error) {
    showLoadError('ERRORINLOADCUSTOMMASTERCABLE')
    throw error
  }
  return cables.records
}

/** A job takes cables of its own cable's type; an MPO cable stands for every fiber type. */
const cablesFor = (cableType: string, jobType: ProfileType): CabelModel[] =>
  isCopperJob({ ProfileType: jobType })
    ? copperCables.records
    : fiberCables.records.filter(
        cable => cableType === ProfileType.MPOF || cable.CableType === cableType,
      )

export const CablesRepo = {
  loadCable: (): Promise<CabelModel[]> => load(fiberCables),
  loadCopperCable: (): Promise<CabelModel[]> => load(copperCables, file => file === COPPER_FILE),

  async getAllName(
    cableType: string,
    jobType: ProfileType,
  ): Promise<{ Manufacturer_Name: string }[]> {
    const makers = distinct(cablesFor(cableType, jobType).map(cable => cable.Manufacture))
    return makers.map(maker => ({ Manufacturer_Name: maker }))
  },

  async getAllValue(
    manufacturer: string,
    cableType: string,
    jobType: ProfileType,
  ): Promise<CabelModel[]> {
    return cablesFor(cableType, jobType).filter(cable => cable.Manufacture === manufacturer)
  },
}
