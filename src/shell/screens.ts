import { isMPOFeatureEnabled } from '../core/constants'
import type { RouteTable } from '../ui/StackView'

const mpoScreens: RouteTable = {
  AdapterPolarity: { load: () => import('../jobs/adapter/AdapterPolarityScreen') },
  OptionalMPOLimits: {
    load: () => import('../jobs/limits/OptionalMPOLimitsScreen'),
    isTransparent: true,
  },
  WiremapConfigurationScreen: {
    load: () => import('../mpo/wiremap/WiremapConfigurationScreen'),
    isTransparent: true,
  },
  MPOLSPMScreen: { load: () => import('../testing/instruments/mpoChannels/MPOLSPMScreen') },
  VflScreen: { load: () => import('../testing/instruments/faultLocator/VflScreen') },
  MPOGoldenDeviceCalibrationScreen: {
    load: () => import('../factory/calibration/mpo/MPOGoldenDeviceCalibrationScreen'),
  },
  MPODUTCalibrationScreen: {
    load: () => import('../factory/calibration/mpo/MPODUTCalibrationScreen'),
  },
  MPOCalibrationData: {
    load: () => import('../factory/calibration/mpo/MPOCalibrationDataScreen'),
    isTransparent: true,
  },
}

/** Every screen, loaded when it is first opened. */
export const screens: RouteTable = {
  SplashScreen: { load: () => import('./SplashScreen') },
  CompatibilityCheckScreen: { load: () => import('./unused/CompatibilityCheckScreen') },
  AppStartPermissionScreen: { load: () => import('./AppStartPermissionScreen') },
  NewHomeScreen: { load: () => import('./NewHomeScreen') },
  ArchiveProjectList: { load: () => import('../projects/archives/ArchiveProjectListScreen') },
  LoginScreen: { load: () => import('../accounts/signIn/LoginScreen') },
  UserScreen: { load: () => import('../accounts/account/UserScreen') },
  ManageCloudUsersScreen: { load: () => import('../accounts/members/ManageCloudUsersScreen') },
  UserAndProjectManagementScreen: {
    load: () => import('../accounts/rights/UserAndProjectManagementScreen'),
  },
  UserManagementScreen: { load: () => import('../accounts/rights/UserManagementScreen') },
  ProjectManagementScreen: { load: () => import('../accounts/rights/ProjectManagementScreen') },
  SelectProjectForPermissionScreen: {
    load: () => import('../accounts/rights/SelectProjectForPermissionScreen'),
  },
  ProjectListScreen: { load: () => import('../projects/ProjectListScreen') },
  ProfileListScreen: { load: () => import('../jobs/list/ProfileListScreen') },
  BleScan: { load: () => import('../tester/BleScanScreen') },
  Home_AutoTest: { load: () => import('../testing/hub/TestHubScreen') },
  FiberInspection: { load: () => import('../inspection/FiberInspectionScreen') },
  SetReference: { load: () => import('../testing/setReference/SetReferenceScreen') },
  ToneGenerator: { load: () => import('../testing/instruments/tone/ToneGeneratorScreen') },
  SimplexFiberCableScreen: {
    load: () => import('../testing/instruments/simplex/SimplexFiberCableScreen'),
  },
  TRCTestConfigScreen: {
    load: () => import('../testing/instruments/cords/TRCTestConfigScreen'),
  },
  LearnLengthConstantScreen: {
    load: () => import('../testing/instruments/lengthConstants/LearnLengthConstantScreen'),
  },
  AutoTestProgressScreen: { load: () => import('../testing/unused/AutoTestScreen') },
  SummaryAutoTest: { load: () => import('../testing/unused/SummaryAutoTestScreen') },
  TestScreen: { load: () => import('../testing/liveTest/LiveTestScreen') },
  LightSource_PowerMeterScreen: {
    load: () => import('../testing/instruments/powerMeter/LightSource_PowerMeterScreen'),
  },
  ProfileDetailsScreen: { load: () => import('../jobs/details/ProfileDetailsScreen') },
  Limits: { load: () => import('../jobs/limits/LimitsScreen') },
  FiberLimit: { load: () => import('../jobs/limits/FiberLimitScreen') },
  Certification: { load: () => import('../jobs/limits/CertificationScreen') },
  CertificationListType: { load: () => import('../jobs/limits/CertificationListTypeScreen') },
  CertificationSelect: { load: () => import('../jobs/limits/CertificationSelectScreen') },
  LossBudget: { load: () => import('../jobs/limits/LossBudgetScreen') },
  AppCertiStandardList: { load: () => import('../jobs/limits/AppCertiStandardListScreen') },
  AppCertiLimitList: { load: () => import('../jobs/limits/AppCertiLimitListScreen') },
  AppNetworkCertification: { load: () => import('../jobs/limits/AppNetworkCertificationScreen') },
  CopperLimits: { load: () => import('../jobs/limits/CopperLimitsScreen') },
  TestResult: { load: () => import('../results/list/TestResultScreen') },
  ReportOptions: {
    load: () => import('../reports/options/ReportOptionsScreen'),
    isTransparent: true,
  },
  AutoSyncConfigurationScreen: {
    load: () => import('../sync/settings/AutoSyncConfigurationScreen'),
  },
  RecycleBinScreen: { load: () => import('../projects/recycleBin/RecycleBinScreen') },
  StatisticScreen: { load: () => import('../results/statistics/unused/StatisticScreen') },
  SettingScreen: { load: () => import('../settings/SettingScreen') },
  MasterDataScreen: { load: () => import('../settings/masterData/MasterDataScreen') },
  PowerStateScreen: { load: () => import('../settings/tester/PowerStateScreen') },
  UpdateFirmwareScreen: { load: () => import('../firmware/UpdateFirmwareScreen') },
  AvailableFirmwareVersionScreen: {
    load: () => import('../firmware/AvailableFirmwareVersionScreen'),
    isTransparent: true,
  },
  PrinterSetupScreen: { load: () => import('../settings/printers/PrinterSetupScreen') },
  ShareLogScreen: { load: () => import('../settings/support/ShareLogScreen') },
  ReportIssueScreen: { load: () => import('../settings/support/ReportIssueScreen') },
  HelpMenu: { load: () => import('../settings/support/HelpMenuScreen') },
  Aboutus: { load: () => import('../settings/support/AboutUsScreen') },
  AppStorage: { load: () => import('../settings/storage/AppStorageScreen') },
  FactoryMenuScreen: { load: () => import('../factory/menu/FactoryMenuScreen') },
  AutomatedAutoTestScreen: { load: () => import('../factory/tools/AutomatedAutoTestScreen') },
  CommonDataScreen: { load: () => import('../factory/tools/CommonDataScreen') },
  FiberTechnicalParameters: {
    load: () => import('../factory/tools/FiberTechnicalParametersScreen'),
  },
  debugScreen: { load: () => import('../factory/tools/DebugScreen') },
  PreProdCSVExportScreen: { load: () => import('../factory/tools/PreProdCSVExportScreen') },
  PreProdTestScreen: { load: () => import('../factory/station/PreProdTestScreen') },
  PreProdBleScanScreen: { load: () => import('../factory/intake/PreProdBleScanScreen') },
  ConfigureDeviceOption: { load: () => import('../factory/intake/ConfigureDeviceOptionScreen') },
  CalibrationScreen: { load: () => import('../factory/calibration/CalibrationScreen') },
  CalibrationOptionsScreen: {
    load: () => import('../factory/certificate/CalibrationOptionsScreen'),
  },
  CertificateDetailsScreen: {
    load: () => import('../factory/certificate/CertificateDetailsScreen'),
  },
  Cables: { load: () => import('../jobs/choices/CablesScreen') },
  SelectCablesType: { load: () => import('../jobs/choices/SelectCablesTypeScreen') },
  Connectors: { load: () => import('../jobs/choices/ConnectorsScreen') },
  ConnectorsList: { load: () => import('../jobs/choices/ConnectorsListScreen') },
  Configurations: {
    load: () => import('../jobs/choices/ConfigurationsScreen'),
    isTransparent: true,
  },
  TestOption: { load: () => import('../jobs/choices/TestOptionScreen'), isTransparent: true },
  PoEClassConfigurationScreen: {
    load: () => import('../testing/PoEClassConfigurationScreen'),
    isTransparent: true,
  },
  TestResultShow: { load: () => import('../results/detail/TestResultShowScreen') },
  CameraCaptureScreen: { load: () => import('../jobs/labels/CameraCaptureScreen') },
  CreateNewLabels: { load: () => import('../jobs/labels/CreateNewLabelsScreen') },
  ...(isMPOFeatureEnabled ? mpoScreens : {}),
}
