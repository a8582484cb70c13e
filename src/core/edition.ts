import { platform } from '../platform/platform'
import { buildSettings } from './buildSettings'
import { CLIENT_APP, CLIENT_PACKAGE, type CopperDeviceType } from './constants'
import { partnerNames } from './partnerNames'

const { packageId } = platform.device

/** True in the partner edition. The installed package decides it for the life of the process. */
export const isQeb: boolean =
  packageId === CLIENT_PACKAGE.BROLVIK_ANDROID || packageId === CLIENT_PACKAGE.BROLVIK_IOS

const edition = isQeb ? 'partner' : 'main'

export const appClient: CLIENT_APP = isQeb ? CLIENT_APP.BROLVIK : CLIENT_APP.MARVEX
export const googleDriveWebClientId = buildSettings.googleWebClientId[edition]

/** Recipient of issue and crash reports. */
export const SUPPORT_EMAIL = buildSettings.supportEmail[edition]

/** Name of a copper tester in lists and on the connect screen. */
export function getCopperDeviceLabel(variant?: CopperDeviceType | null): string {
  const { copperTester, copperTesters } = partnerNames
  if (!isQeb) return 'Tavik'
  return (variant != null && copperTesters[variant]) || copperTester
}
