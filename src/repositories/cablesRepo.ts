import { ActionFileType, ProfileType } from '../core/constants'
import { isCopperJob } from '../core/kinds'
import type { CabelModel } from '../core/records'
import { getWirePositions } from '../drivers/copperPairs'
import {
  type Cell,
  distinct,
  isBetween,
  MasterList,
  type NumberRule,
  pickFields,
  showLoadError,
} from './masterData'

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

/** Of any glass. A spreadsheet that rounds makes 1 or 2 of it, and links seem longer or shorter. */
const isRefractiveIndex = isBetween(1.3, 1.7)

const fiberTypes: readonly string[] = [ProfileType.MMF, ProfileType.SMF, ProfileType.MPOF]

export const fiberCables = new MasterList<CabelModel>({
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
  numbers: [
    ['RefractiveIndex1', isRefractiveIndex],
    ['RefractiveIndex2', isRefractiveIndex],
  ],
  key: ['Manufacture', 'Name', 'PerformanceGrade'],
  isOffered: ({ CableType }) => fiberTypes.includes(CableType),
})

const isNumberOrEmpty: NumberRule = cell => !Number.isNaN(Number(cell))

/**
 * Only the wires that a cable names are tested: a broken pair would pass that its text has lost, as when
 * a spreadsheet makes "1E+07" of it. A cable may have a single wire.
 */
function namesItsPairs({ PairCombinations, NoOfPairs }: CabelModel): boolean {
  const wires = new Set(getWirePositions(PairCombinations)).size
  return !PairCombinations || wires >= 2 * Number(NoOfPairs) || (wires === 1 && NoOfPairs === '1')
}

const toNumber = (cell?: Cell): Cell => (cell === undefined ? null : Number(cell))

export const copperCables = new MasterList<CabelModel>({
  file: 'Cable/CableCuDB.csv',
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
  numbers: [
    ['NVP', isNumberOrEmpty],
    ['Impedance', isNumberOrEmpty],
    // Without it a broken pair would pass for one that the cable does not have.
    ['NoOfPairs', isBetween(1, 4)],
  ],
  isSound: namesItsPairs,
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

/** Fiber and copper files of the user lie together; the rows of either lack what the other needs. */
async function load(cables: MasterList<CabelModel>): Promise<CabelModel[]> {
  cables.records = await cables.readShipped()
  try {
    for (const file of await cables.listUserFiles()) {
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
  loadCopperCable: (): Promise<CabelModel[]> => load(copperCables),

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
