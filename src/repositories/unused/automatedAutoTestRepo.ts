import { SQLiteHelper } from '../../core/sqliteHelper'
import type { SqlResult, SqlValue } from '../../platform/database'

/** Nothing calls this. Rows of the continuous test, which the app exports and clears. */
export const AutoMatedAutoTestRepo = {
  async getAll(): Promise<Record<string, SqlValue>[]> {
    const { rows } = await SQLiteHelper.executeReadOnlyQuery('SELECT * FROM AutoMated_Autotest')
    return rows
  },

  delete: (): Promise<SqlResult> => SQLiteHelper.executeQuery('DELETE FROM AutoMated_Autotest'),
}
