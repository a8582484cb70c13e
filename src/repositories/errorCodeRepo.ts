import type { SelectedSetup } from '../core/constants'
import type { DeviceInfoModel } from '../core/records'
import { SQLiteHelper } from '../core/sqliteHelper'
import type { SqlResult } from '../platform/database'

/** What a tester's error code means; read with `getDeviceErrorMessage`. */
export const DEVICE_ERROR_MESSAGE: Readonly<Record<number, string | undefined>> = {
  1: 'nRF send command to STM for set ref/Auto test',
  2: 'Device in Ideal state',
  3: 'STM initiated Set ref/Auto test but failed',
  4: 'Fail after length measurement complete',
  5: 'Fail after Long Wavelength loss calculation complete',
  6: 'Fail after Short Wavelength loss calculation complete',
  7: 'Fail in Data sharing from STM to NRF',
}

export const getDeviceErrorMessage = (code: number): string =>
  DEVICE_ERROR_MESSAGE[code] ?? 'Unknown Error'

export interface ErrorCodeRow {
  Date_Time: string
  Error_Code: number
  Message: string
  Device_Serial_Number: string | null
  Software_Version: string | null
  Hardware_Version: string | null
  Setup_Type: SelectedSetup
}

type Tester = Pick<DeviceInfoModel, 'SerialNumber' | 'NRFVersion' | 'HardwareVersion'>

/** The error codes that testers reported when a set reference did not complete. */
export const ErrorCodeRepo = {
  create(errorCode: number, tester: Tester, setup: SelectedSetup): Promise<SqlResult> {
    const now = new Date()
    const milliseconds = String(now.getMilliseconds()).padStart(3, '0')
    return SQLiteHelper.executeQuery(
      `INSERT INTO Error_Code (Date_Time, Error_Code, Message, Device_Serial_Number,
        Software_Version, Hardware_Version, Setup_Type) VALUES (?, ?, ?, ?, ?, ?, ?)`,
      [
        `${now.toLocaleString()}.${milliseconds}`,
        errorCode,
        getDeviceErrorMessage(errorCode),
        tester.SerialNumber ?? null,
        tester.NRFVersion ?? null,
        tester.HardwareVersion ?? null,
        setup,
      ],
    )
  },

  async getAll(): Promise<ErrorCodeRow[]> {
    const { rows } = await SQLiteHelper.executeReadOnlyQuery('SELECT * FROM Error_Code')
    return rows as unknown as ErrorCodeRow[]
  },

  /** The same rows, a piece at a time. */
  readPieces: (): AsyncGenerator<ErrorCodeRow[]> => SQLiteHelper.readPieces('Error_Code'),

  delete: (): Promise<SqlResult> => SQLiteHelper.executeQuery('DELETE FROM Error_Code'),
}
