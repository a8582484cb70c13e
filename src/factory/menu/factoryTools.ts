/*
 * Describes the tools of the factory menu as data: where each one leads, what it is called and
 * when it can be used. Labels and conditions are functions over the current device, settings and
 * auto test, so they give the state at the moment of the call, not that of loading the module.
 * Within each list, the order is the order on the screen.
 */
import { Password } from '../../core/constants'
import { AutomatedAutoTestInfo, CurrentDeviceInfo, CurrentSettingsInfo } from '../../core/current'
import { strings } from '../../i18n/strings'
import type { SettingIconName } from '../../settings/SettingIcon'
import {
  getCleanDeviceSerialNumber,
  hasAvailableMPOCalibrationData,
} from '../../tester/mpoCalibration'

export interface FactoryTool {
  /** As long as its screen is still to come, the tool is not shown. */
  route: string
  /**
   * Handed to the navigation unchanged: the firmware screen, for example, receives {
   * forceFWUpdate: true }.
   */
  params?: object
  label: () => string
  isEnabled: () => boolean
  /** What the log says when it is pressed. */
  pressed?: string
}

/**
 * A tool shown as a full row; the tiles for MPO testers get by with FactoryTool.
 */
export interface MenuTool extends FactoryTool {
  icon: SettingIconName
  /** Asked for before the tool opens. */
  access?: { code: string; granted: string }
}

/**
 * A flag that is not set yet counts as not connected.
 */
const isConnected = (): boolean => CurrentDeviceInfo.IsConnected === true
/**
 * The other way round: unset settings count as real, and only an explicit demoMode of true
 * switches these tools off.
 */
const isReal = (): boolean => CurrentSettingsInfo.demoMode !== true
/**
 * Demo mode is not looked at, so a simulated tester passes too as long as no automated test is
 * running.
 */
const isIdle = (): boolean =>
  isConnected() && AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress !== true
const isMpo = (): boolean => isConnected() && CurrentDeviceInfo.MPOTesterON === true

/** Above the calibration of MPO testers. */
export const testingTools: readonly MenuTool[] = [
  {
    route: 'AutomatedAutoTestScreen',
    icon: 'ContinuousTest',
    label: () => strings.FactoryMenuScreen.AUTOMATEDAUTOTEST,
    isEnabled: isConnected,
  },
  {
    route: 'CalibrationScreen',
    params: { isPreProductionEnable: false },
    icon: 'Calibration',
    label: () => strings.TesterComponent.CALIBRATION,
    isEnabled: isIdle,
    pressed: 'ON PRESS CALIBRATION in Factory Menu Screen',
  },
]

/** Below it. */
export const deviceTools: readonly MenuTool[] = [
  {
    route: 'CommonDataScreen',
    icon: 'TesterData',
    label: () => strings.TesterComponent.COMMONDATA,
    isEnabled: isIdle,
    pressed: 'ON PRESS Data in Factory Menu Screen',
  },
  {
    route: 'PreProdBleScanScreen',
    icon: 'ConfigureTester',
    // No connection is required: with no tester and demo mode off this row is enabled, and the
    // code is what stands before it.
    label: () => strings.TesterComponent.CONFIGUREDEVICE,
    isEnabled: isReal,
    pressed: 'ON PRESS Configure Device in Factory Menu Screen',
    access: { code: Password.Device_Configure, granted: 'navigate Device Configure Screen' },
  },
  {
    route: 'PreProdCSVExportScreen',
    icon: 'ExportCsv',
    label: () => strings.TesterComponent.PREPROD_EXPORTCSV,
    isEnabled: isReal,
    pressed: 'ON PRESS CSV (Pre-Prod) in Factory Menu Screen',
    access: { code: Password.CSV_PreProd, granted: 'navigate CSV Export Screen' },
  },
  {
    route: 'UpdateFirmwareScreen',
    params: { forceFWUpdate: true },
    icon: 'FirmwareUpdate',
    label: () => strings.TesterComponent.FORCEFIRMWAREUPDATE,
    // Both are needed: a simulated tester is connected but not real, and without a tester isReal
    // alone would still be true.
    isEnabled: () => isConnected() && isReal(),
    pressed: 'ON PRESS Force Firmware Update in Factory Menu Screen',
  },
  {
    route: 'FiberTechnicalParameters',
    icon: 'TechnicalParameters',
    label: () => strings.TesterComponent.FIBER_TECHNICAL_PARAMETERS,
    isEnabled: () => isConnected() && isReal(),
    pressed: 'ON PRESS fiber technical parameters in Factory Menu Screen',
  },
]

/** The calibration of MPO testers has no translations. */
export const mpoTools: readonly FactoryTool[] = [
  {
    route: 'MPOGoldenDeviceCalibrationScreen',
    label: () => 'Calibration of Golden device',
    isEnabled: isMpo,
  },
  {
    route: 'MPODUTCalibrationScreen',
    label: () => 'Calibration of DUT',
    isEnabled: isMpo,
  },
  {
    route: 'MPOCalibrationData',
    // The || also catches an empty string: a serial number of one space is cleaned to nothing, and
    // the label ends in "connected MPO device".
    label: () =>
      `Calibration data for ${getCleanDeviceSerialNumber(CurrentDeviceInfo) || 'connected MPO device'}`,
    // Stored data is looked up only once an MPO tester is known to be connected.
    isEnabled: () => isMpo() && hasAvailableMPOCalibrationData(CurrentDeviceInfo),
  },
]
