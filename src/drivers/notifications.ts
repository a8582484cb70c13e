import { LogCategory } from '../core/constants'
import { logInfo, logWarning } from '../core/log'
import { parseUint16 } from '../packets/bytes'
import { firmwareAckFrame, firmwareRequestFrame } from '../packets/firmware'
import { powerMeterReadingFrame, simplexReadingFrame } from '../packets/instruments'
import { parseNotificationInfo } from '../packets/mpo'
import {
  BATTERY_SERVICES,
  CONNECTIVITY_SERVICE,
  DEVICE_SETTING_SERVICES,
  LIGHTSOURCE_POWERMETER_SERVICES,
  SET_REFERNCE_SERVICES,
  TAVIK_CONNECTIVITY_SERVICE,
} from '../packets/services'
import { getLoopbackData } from '../packets/testData'
import { firstUint16 } from '../packets/values'
import { readDualEndedData } from './dualEndedData'
import { receiveMpoReading } from './mpoWiremap'
import { raiseTesterEvent, type TesterEvents } from './testerEvents'
import { readWiremapNotification } from './wiremapStatus'

/** What the tester's manager adds to a notification. */
interface NotifiedTester {
  batteryStatusRevision: number
  normalizeBatteryPercentage(level: number): number
}

/** While it is closed, no tester's battery is heard. */
export const batteryGate = { isOpen: false }

type Handler = (value: number[], tester: NotifiedTester) => void

const raises =
  <E extends keyof TesterEvents>(event: E, decode: (value: number[]) => TesterEvents[E]): Handler =>
  value =>
    raiseTesterEvent(event, decode(value))

const whole = (value: number[]) => value
const firstByte = (value: number[]) => value[0]!
const count = (value: number[]) => parseUint16(value, 0)
const logged =
  (characteristic: string, handler: Handler): Handler =>
  (value, tester) => {
    logInfo(`NOTIFICATION RECEIVED FOR ${characteristic} DATA | ${value}`)
    handler(value, tester)
  }

/** By service and characteristic. What is not listed says nothing to the app. */
const handlers: Record<string, Record<string, Handler>> = {
  [BATTERY_SERVICES.SERVICE_UUID]: {
    [BATTERY_SERVICES.BATTERY_POWER_STATE]: (value, tester) => {
      if (!batteryGate.isOpen) return
      tester.batteryStatusRevision++
      raiseTesterEvent('BATTERY_POWER_STATUS', firstByte(value))
    },
    [BATTERY_SERVICES.BATTERY_RRMAINIG_CAPACITY_mAh]: (value, tester) => {
      if (!batteryGate.isOpen) return
      const level = tester.normalizeBatteryPercentage(firstUint16(value)!)
      raiseTesterEvent('BATTERY_REMAINING_STATUS_CHANGED', level)
    },
  },
  [CONNECTIVITY_SERVICE.SERVICE_UUID]: {
    [CONNECTIVITY_SERVICE.MPO_WIREMAP_STATUS]: value =>
      receiveMpoReading(parseNotificationInfo(value)),
    [CONNECTIVITY_SERVICE.WIREMAP_STATUS]: value => {
      const report = readWiremapNotification(value)
      raiseTesterEvent('WIREMAP_STATUS', report)
      raiseTesterEvent('WIREMAP_STATUS_GLOBAL', report)
    },
    [CONNECTIVITY_SERVICE.FIRMWARE_UPGRADE_REQUEST]: raises(
      'FIRMWARE_REQUEST_STATUS',
      firmwareRequestFrame.decode,
    ),
    [CONNECTIVITY_SERVICE.FIRMWARE_UPGRADE_ACK]: raises(
      'FIRMWARE_ACK_STATUS',
      firmwareAckFrame.decode,
    ),
  },
  [SET_REFERNCE_SERVICES.SERVICE_UUID]: {
    [SET_REFERNCE_SERVICES.SET_REFERNCE_STATUS]: raises('SET_REFERNCE_STATUS_VALUE', firstByte),
    [SET_REFERNCE_SERVICES.SET_REFERNCE]: raises('SET_REFERENCE_OR_AUTO_TEST_START_STATUS', whole),
    [SET_REFERNCE_SERVICES.SET_LOOP_BACKDATA]: logged(
      SET_REFERNCE_SERVICES.SET_LOOP_BACKDATA,
      raises('AUTO_TEST_LOOPBACK_DATA_VALUE', getLoopbackData),
    ),
    [SET_REFERNCE_SERVICES.SET_REF_DATA]: logged(
      SET_REFERNCE_SERVICES.SET_REF_DATA,
      raises('SET_REF_DATA_VALUE', readDualEndedData),
    ),
    [LIGHTSOURCE_POWERMETER_SERVICES.POWER_METER_READ]: raises(
      'POWER_METER_READ_STATUS',
      powerMeterReadingFrame.decode,
    ),
    [LIGHTSOURCE_POWERMETER_SERVICES.SIMPLEX_POWER_METER_READ]: raises(
      'SIMPLEX_POWER_METER_READ_STATUS',
      simplexReadingFrame.decode,
    ),
  },
  [DEVICE_SETTING_SERVICES.SERVICE_UUID]: {
    [DEVICE_SETTING_SERVICES.DARK_VOLT]: raises('DARK_VOLTAGE_STATUS', count),
    [DEVICE_SETTING_SERVICES.DARK_VOLT_2]: raises('DARK_VOLTAGE_2_STATUS', count),
    [DEVICE_SETTING_SERVICES.VFL_ACTIVE_CHANNEL]: raises('MPO_VFL_ACTIVE_CHANNEL_STATUS', whole),
  },
}
const copperFirmwareAnswer = raises('FIRMWARE_INDICATION_STATUS', firstByte)

/** Names what a tester's notification says and tells the app. A value that cannot be read is dropped. */
export function dispatchNotification(
  tester: NotifiedTester,
  value: number[],
  service: string,
  characteristic: string,
): void {
  const handler =
    service === TAVIK_CONNECTIVITY_SERVICE.SERVICE_UUID
      ? copperFirmwareAnswer
      : handlers[service]?.[characteristic]
  try {
    handler?.(value, tester)
  } catch (error) {
    const text = `Dropped a notification of ${service}/${characteristic}: ${error}`
    logWarning(text, LogCategory.BLECOMMUNICATION)
  }
}
