import { logInfo } from '../../core/log'
import { IMAGE_CONSTANT, type ImageSource } from '../../ui/images'

type Pictures = Partial<Record<string, readonly (keyof typeof IMAGE_CONSTANT)[]>>

const dark = 'DisconnectionGrayOut_LoopBack'

/** By family of the tester and connection type; in each list by wiremap status. */
const pictures: Pictures = {
  'MM-1': [dark, dark, dark, 'Loop_Back_MM_HomeAutotest'],
  'MM-2': [
    'DisconnectionGrayOut_DualEnd',
    'Dual_Ended_Bi_Remote_Main_Disconnected_MM',
    'Dual_Ended_Main_Remote_Disconnected_MM',
    'Dual_Ended_Bi_MM',
  ],
  'SM-1': [dark, dark, dark, 'Loop_Back_SM_HomeAutotest'],
  'SM-2': [
    'DisconnectionGrayOut_DualEnd',
    'Dual_Ended_Remote_Main_Disconnected_SM',
    'Dual_Ended_Main_Remote_Disconnected_SM',
    'Dual_Ended1_SM',
  ],
}

/** While the cables of a bi-directional test are swapped. */
const swapPictures: Pictures = {
  ...pictures,
  'MM-2': [
    'DisconnectionGrayOut_DualEnd_Bi',
    'Dual_Ended_Bi_Remote_Main_Disconnected_MM',
    'Dual_Ended_Bi_Main_Remote_Disconnected_MM',
    'Dual_Ended_Bi_MM',
  ],
  'SM-2': [
    'DisconnectionGrayOut_DualEnd_Bi',
    'Dual_Ended_Bi_Remote_Main_Disconnected_SM',
    'Dual_Ended_Bi_Main_Remote_Disconnected_SM',
    'Dual_Ended1_SM',
  ],
}

type Find = (family: string, status?: number, type?: number) => ImageSource

const findIn =
  (table: Pictures): Find =>
  (family, status = -1, type) =>
    IMAGE_CONSTANT[table[`${family}-${type}`]?.[status] ?? 'UnknownDeviceAndConnectionType']

/** The set-up of a fiber tester ("MM" or "SM") as it is connected right now. */
export const ImageHelpers: Find = (family, status, type) => {
  logInfo(`IMAGEHELPER CALL:: deviceType:: ${family}, STATUS: ${status}, connectionType:: ${type}`)
  return findIn(pictures)(family, status, type)
}

/** Nothing calls this. */
export const SwapImageHelpers: Find = findIn(swapPictures)
