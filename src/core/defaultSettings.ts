import { AutoSaveOptions, LanguageOptions, TestResultFilterOptions, UnitOptions } from './constants'
import type { SettingInfoModel } from './records'

/** The settings of a new installation. */
export const DefaultSettingsInfo = {
  autoSave: AutoSaveOptions.NONE,
  autoStartTest: false,
  unitValue: UnitOptions.METER,
  demoMode: false,
  autoSync: true,
  includeTestResultsInSync: false,
  localization: LanguageOptions.ENGLISH,
  isSound: true,
  isAutoConnect: false,
  lengthEquationCorrectionDebug: true,
  isPowerUsingTemperature: true,
  testResultFilter: TestResultFilterOptions.DATE,
} as const satisfies SettingInfoModel
