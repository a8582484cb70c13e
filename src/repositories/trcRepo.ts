import type { TRCModel } from '../core/records'
import { pickFields, readShippedRows } from './masterData'

const cordColumns = {
  Limit: 'Limit',
  Type: 'Type',
  '850/1310': 'ShortWL',
  '1300/1550': 'LongWL',
} as const

let cordLimits: TRCModel[] = []

/** The highest loss of a test reference cord, by kind of tester. */
export const TRCRepo = {
  async loadTRC(): Promise<TRCModel[]> {
    const rows = await readShippedRows('TRC/TRCDB.csv', cordColumns)
    cordLimits = rows
      .map(row => pickFields<TRCModel>(row, Object.values(cordColumns)))
      .filter(({ Limit }) => Limit != null)
    return cordLimits
  },

  getAll: async (): Promise<TRCModel[]> => cordLimits,
}
