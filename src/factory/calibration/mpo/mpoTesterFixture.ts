import { mpoAnswers } from '../../../ble/scriptedMpoTester'
import { setCurrentDeviceInfo } from '../../../core/current'
import { DeviceInfoModel } from '../../../core/records'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { mpoCalibrationCharacteristic } from '../../../packets/calibration'
import { encodeMpoReading } from '../../../packets/mpo'
import type { ScriptedAnswer, ScriptedCentral } from '../../../platform/standIns/bleScripted'

const RECORD_BYTES = 14

/** An MPO tester that keeps the constants it is given. Its levels are round: 1,000 counts are 100 nW. */
export class KeepingTester {
  /** What becomes of the next writes; they are kept unless it says "lost". */
  fate: 'kept' | 'lost' | 'refused' | 'keptInSilence' = 'kept'

  constructor(private readonly ble: ScriptedCentral) {
    for (const [place, answer] of Object.entries(mpoAnswers)) ble.respond(`read ${place}`, answer)
    this.onWrite('6600/6607', bytes => this.keep(bytes))
    this.onWrite('180A/7706', bytes => ble.respond('read 180A/7706', bytes))
  }

  private onWrite(place: string, keep: (bytes: number[]) => void): void {
    this.ble.respond(`write ${place}`, (bytes): ScriptedAnswer => {
      if (this.fate.startsWith('kept')) keep(bytes)
      if (this.fate === 'refused') return new Error('Write refused')
      return this.fate === 'kept' ? undefined : 'silence'
    })
  }

  private readonly rows = new Map<string, number[]>()

  private keep(bytes: number[]): void {
    const [index = 0, channel = 0] = bytes.slice(RECORD_BYTES)
    const place = `180A/${mpoCalibrationCharacteristic(channel)}`
    const row = [...(this.rows.get(place) ?? mpoAnswers[place]!)]
    row.splice(index * RECORD_BYTES, RECORD_BYTES, ...bytes.slice(0, RECORD_BYTES))
    this.rows.set(place, row)
    this.ble.respond(`read ${place}`, row)
  }

  async connect(changes: Partial<DeviceInfoModel> = {}): Promise<void> {
    const rows = () => Array.from({ length: 16 }, () => ({ Offset_Error: 0 }))
    setCurrentDeviceInfo(
      Object.assign(new DeviceInfoModel(), {
        IsConnected: true,
        MPOTesterON: true,
        MacAddress: 'AA:01',
        SerialNumber: 'MP1',
        Ref_Voltage: 1.6384,
        ADC_Resolution: 14,
        Tia_Gain_RF: 1000,
        Responsivity_W1: 1,
        Responsivity_W2: 1,
        CALIBRATION_1310: rows(),
        CALIBRATION_1550: rows(),
        ...changes,
      }),
    )
    await DeviceManagerProxy().deviceConnect('AA:01')
  }

  /** Tells what it counts in a channel; 0 where no light arrives. */
  light(fiber_count: number, short: number, long = short): void {
    const reading = (ADC_count: number) => ({ ADC_count, op_amp_gain1: 1, op_amp_gain2: 1 })
    const isDark = short + long === 0
    const end = isDark ? {} : { waveLength: { short: reading(short), long: reading(long) } }
    const bytes = isDark
      ? [fiber_count, ...new Array<number>(82).fill(0)]
      : encodeMpoReading({ main: { fiber_count, ...end }, remote: { fiber_count, ...end } })
    this.ble.notify('8800', '8823', bytes)
  }
}
