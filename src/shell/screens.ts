import type { RouteTable } from '../ui/StackView'

/** Every screen, loaded when it is first opened. */
export const screens: RouteTable = {
  SplashScreen: { load: () => import('./SplashScreen') },
  CompatibilityCheckScreen: { load: () => import('./CompatibilityCheckScreen') },
  AppStartPermissionScreen: { load: () => import('./AppStartPermissionScreen') },
  NewHomeScreen: { load: () => import('./NewHomeScreen') },
  ProjectListScreen: { load: () => import('../projects/ProjectListScreen') },
  ProfileListScreen: { load: () => import('../jobs/list/ProfileListScreen') },
  BleScan: { load: () => import('../tester/BleScanScreen') },
  Home_AutoTest: { load: () => import('../testing/hub/TestHubScreen') },
  SetReference: { load: () => import('../testing/setReference/SetReferenceScreen') },
  TestScreen: { load: () => import('../testing/liveTest/LiveTestScreen') },
  ProfileDetailsScreen: { load: () => import('../jobs/details/ProfileDetailsScreen') },
  Limits: { load: () => import('../jobs/limits/LimitsScreen') },
  SettingScreen: { load: () => import('../settings/SettingScreen') },
  Cables: { load: () => import('../jobs/choices/CablesScreen') },
  SelectCablesType: { load: () => import('../jobs/choices/SelectCablesTypeScreen') },
  Connectors: { load: () => import('../jobs/choices/ConnectorsScreen') },
  ConnectorsList: { load: () => import('../jobs/choices/ConnectorsListScreen') },
  CreateNewLabels: { load: () => import('../jobs/labels/CreateNewLabelsScreen') },
}
