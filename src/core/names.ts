import { isQeb } from './edition'

/** Names of files and folders, and of what every phone has at first. */
export const Name = {
  Jobsettings: 'jobsettings.json',
  SettingsJson: '.settings.json',
  Projectsettings: 'projectsettings.json',
  ProjectFolderName: isQeb ? 'Tarnello' : 'Marvex',
  UsersFileName: 'Users.json',
  UsersBackupFileName: 'Users.json.bak',
  Labels: 'Label.json',
  CurrentLabel: 'CurrentLabel.json',
  ServiceAccount: 'ServiceAccount.json',
  CloudIDFile: '.cloudId.json',
  OrganizationKeyFile: 'OrganizationKey',
  /** Begins the name of a cloud item that a user who does not own it has deleted. */
  DeletePrefix: '$&DELETED_',
  /** Begins the name of what the user deleted from the recycle bin; the sync purges it. */
  LocalPDeleted: 'LOCAL*P*DELETED_',
  companyLogo: 'companyLogo',
  /** By these names phones find the project and the jobs of their first start, or make them anew. */
  DefaultProjectName: 'Local Default',
  DefaultAdhocLabelName: 'Adhoc Label',
  DefaultMMProfileName: 'MM Fiber Certification',
  DefaultSMProfileName: 'SM Fiber Certification',
  DefaultATProfileName: 'AT Fiber Certification',
  DefaultCopperProfileName: 'Copper Test',
  DefaultMPOProfileName: 'MPO Fiber Certification',
} as const

/** Kept by the phone once the user was asked for what the app may use. */
export const PERMISSIONS_SHOWN_KEY = '@hasShownPermissionScreen'
