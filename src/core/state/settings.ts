/*
 * Defines the slices for the user, the app's settings and a few single values, each as an initial
 * record with a table from action type to field. Setting a field replaces it whole and leaves the
 * others of its slice as they were. Only the certificate configuration needs a change of its own,
 * since what was fetched is first normalized together with the current configuration.
 */
import type { LanguageOptions } from '../constants'
import { DefaultSettingsInfo } from '../defaultSettings'
import type { SettingInfoModel, UserInfo } from '../records'
import {
  type CertificateReportConfig,
  DEFAULT_CERTIFICATE_REPORT_CONFIG,
  normalizeCertificateReportConfig,
} from './certificateConfig'
import { createReducer } from './createReducer'

interface UserSlice {
  user_cloud_info: UserInfo
  isUserLogin: boolean
}

/**
 * An empty record stands for no user. The login flag is set by an action of its own, so signing in
 * or out takes both actions.
 */
const userInfo: UserSlice = { user_cloud_info: {}, isUserLogin: false }

export const userReducer = createReducer(
  userInfo,
  { SET_USER_CLOUD_INFO: 'user_cloud_info', SET_USER_LOGIN: 'isUserLogin' },
  {},
)

/** Never read: `autoStartTest`. */
interface SettingSlice {
  autoStartTest: string
  masterDataBaseValue: string
  localization: LanguageOptions
  currentSettingInfo: SettingInfoModel
  autoConnectDeviceStatus: boolean
  autoSync: boolean
  includeTestResultsInSync: boolean
}

/**
 * These values hold until a saved copy is restored, and again after a reset. A restored copy
 * replaces the whole slice, so defaults changed here do not reach it.
 */
const settingInfo: SettingSlice = {
  autoStartTest: 'No',
  masterDataBaseValue: 'Select',
  localization: DefaultSettingsInfo.localization,
  currentSettingInfo: {},
  autoConnectDeviceStatus: DefaultSettingsInfo.isAutoConnect,
  autoSync: DefaultSettingsInfo.autoSync,
  includeTestResultsInSync: DefaultSettingsInfo.includeTestResultsInSync,
}

export const settingReducer = createReducer(
  settingInfo,
  {
    CURRENTSETTINGINFO: 'currentSettingInfo',
    SET_LOCALIZATION: 'localization',
    AUTO_CONNECT_DEVICE_STATUS: 'autoConnectDeviceStatus',
    AUTO_SYNC: 'autoSync',
    AUTO_TEST_RESULT_SYNC: 'includeTestResultsInSync',
    MASTERDATABASE_VALUE: 'masterDataBaseValue',
  },
  {},
)

export const DemoModeReducer = createReducer({ demoMode: false }, { SET_DEMOMODE: 'demoMode' }, {})

/**
 * The profile slice listens to SET_FIRST_TIME as well, so one action changes both.
 */
export const firstTimeReducer = createReducer(
  { firstTime: true },
  { SET_FIRST_TIME: 'firstTime' },
  {},
)

/** Location that the user granted. Nothing reads or sets it. */
export const permissionReducer = createReducer({ path: '' }, {}, {})

export const appVersionReducer = createReducer(
  { currentAppVersion: '' },
  { SET_CURRENT_APP_VERSION: 'currentAppVersion' },
  {},
)

/** Never read: `lastFetchedAt`. */
interface CertificateSlice {
  config: CertificateReportConfig
  /** Milliseconds since the epoch. */
  lastFetchedAt: number | null
}

/**
 * The time stays null until the first configuration arrives.
 */
const certificateReportConfigInfo: CertificateSlice = {
  config: DEFAULT_CERTIFICATE_REPORT_CONFIG,
  lastFetchedAt: null,
}

export const certificateReportConfigReducer = createReducer(
  certificateReportConfigInfo,
  {},
  {
    // Passes the current configuration along to the normalizing. The clock is read inside the
    // reducer, and a new record is built each time, so even an identical configuration counts as a
    // change and is saved again.
    SET_CERTIFICATE_REPORT_CONFIG: (state, fetched: object): CertificateSlice => ({
      config: normalizeCertificateReportConfig(fetched, state.config),
      lastFetchedAt: Date.now(),
    }),
  },
)
