import { ProfileType } from '../constants'
import type {
  AnyTestResult,
  AppCertificationNetWorkModel,
  ProjectListEntry,
  ProjectProfileModel,
} from '../records'
import { createReducer } from './createReducer'

/**
 * Never read: `projectProfileDefault`, `defaultProject`, `pdfExportLoading`, `modalDelete`, `deletedId`,
 * `addNewProject`. Never sent: `SET_PROJECT_PROFILE_DEFAULT`, `SET_PDFEXPORT_LOADING`, `SET_DELETE_MODAL`,
 * `SET_DELETE_ID`, `SET_MODAL_ADD_PROJECT`.
 */
interface ProjectInfo {
  /** The current job; an empty list before any. */
  projectProfileDefault: ProjectProfileModel | []
  allProjectProfileData: ProjectListEntry[]
  defaultProject: string
  pdfExportLoading: boolean
  /** The result opened for display. */
  TestResults: AnyTestResult | Record<string, never>
  modalDelete: boolean
  /** Names of the projects to delete. */
  deletedId: string[] | ''
  addNewProject: boolean
}

const projectInfo: ProjectInfo = {
  projectProfileDefault: [],
  allProjectProfileData: [],
  defaultProject: '',
  pdfExportLoading: false,
  TestResults: {},
  modalDelete: false,
  deletedId: [],
  addNewProject: false,
}

export const projectReducer = createReducer(
  projectInfo,
  {
    SET_PROJECT_PROFILE_DEFAULT: 'projectProfileDefault',
    SET_ALL_PROJECT_PROFILE_DATA: 'allProjectProfileData',
    SET_TEST_RESULTS_DATA: 'TestResults',
    SET_DEFAULT_PROJECT: 'defaultProject',
    SET_PDFEXPORT_LOADING: 'pdfExportLoading',
    SET_DELETE_MODAL: 'modalDelete',
    SET_DELETE_ID: 'deletedId',
    SET_MODAL_ADD_PROJECT: 'addNewProject',
  },
  {},
)

/**
 * Never read: `firstTime`, `projectProfile`, `defaultProfile`, `projectProfileSM`, `goBack`. Never sent:
 * `SET_PROFILE_DATA`, `SET_GO_BACK_VALUE`.
 */
interface ProfileInfo {
  firstTime: boolean
  /** The current job; an empty list before any. */
  projectProfile: ProjectProfileModel | []
  /** The current project's name. */
  projectProfileId: string
  /** The current job's name. */
  currentProfileId: string
  defaultProfile: ProjectProfileModel[]
  projectProfileSM: ProjectProfileModel[]
  /** The type chosen for a new job. */
  radioValue: ProfileType
  goBack: boolean
  appCertificationInfo: AppCertificationNetWorkModel
}

const profileInfo: ProfileInfo = {
  firstTime: true,
  projectProfile: [],
  projectProfileId: '',
  currentProfileId: '',
  defaultProfile: [],
  projectProfileSM: [],
  radioValue: ProfileType.MMF,
  goBack: false,
  appCertificationInfo: {},
}

export const projectProfileReducer = createReducer(
  profileInfo,
  {
    SET_PROJECT_PROFILE_ID: 'projectProfileId',
    SET_PROFILE_ID: 'currentProfileId',
    SET_PROFILE_DATA: 'projectProfile',
    SET_RADIO_VALUE: 'radioValue',
    SET_GO_BACK_VALUE: 'goBack',
    SET_APP_CERTIFICATION_DATA: 'appCertificationInfo',
    SET_FIRST_TIME: 'firstTime',
  },
  {},
)

/** Never read: `bottomValue`. Never sent: `SET_USER_BOTTOM_VALUE`. */
export const operatorsReducer = createReducer(
  { bottomValue: '' },
  { SET_USER_BOTTOM_VALUE: 'bottomValue' },
  {},
)
