/*
 * Keeps the state of measuring: reference setting, auto test, light source and power meter,
 * network limits with the rows computed from them, and the label preview. Most actions here put
 * their payload into the one field that the reducer's table names for them; the handlers after the
 * table serve actions that change several fields, check their payload or compute a result. Order
 * matters for the networks: a link is judged by the limits held at that moment, so the limits have
 * to be stored first, and storing new ones leaves the earlier results as they were.
 */
import { type DeviceConfigurationType, type JumperType, SelectedSetup } from '../constants'
import {
  calculateMPONetworkRows,
  calculateNetworkRows,
  type MPONetworkLimitRow,
  type MPONetworkPayload,
  type MPONetworkResultRow,
  type NetworkLimitRow,
  type NetworkPayload,
  type NetworkResultRow,
} from '../networkLimits'
import type { PowerMeterSetRefs, SetRefDetail, SetRefrenceModel } from '../records'
import { createReducer } from './createReducer'

/**
 * Accepts `{}` but no field with a value, so the initial state can say that nothing has been
 * stored yet without inventing a setup.
 */
type Empty = Record<string, never>

/**
 * The setup type is a parameter because the two kinds of reference choose from different lists:
 * `SelectedSetup` for the auto test, `DeviceConfigurationType` for simplex.
 */
interface ReferenceDetails<Setup> {
  selectedSetup: Setup
  selectedJumper?: JumperType
}

/**
 * Set reference, auto test, light source and power meter. Never read: `autoTestServiceValue`,
 * `setRefDate`, `setRefDay`, `setRefOnlyDate`, `setRefDetailsDate`, `setRefTime`,
 * `setReferenceButtonStatus`, `totalCableResult`, `saveSetRefDetails`, `autoMatedAutoTest`,
 * `setReferenceDone`, `saveSimplexSetRefDetails`, `simplexSetRefDate`, `isAutoTestFullyCompleted`. Never
 * sent: `SET_SET_REFERENCE_FAR_VALUE`, `SET_REFERENCE_BUTTONE_STATUS`, `SET_REF_DATE`,
 * `SET_REF_ONLY_DATE`, `SET_REF_DAY`, `SET_REF_DETAIL_DATE`, `SET_REF_TIME`,
 * `SET_TOTAL_CABLE_RESULT_VALUE`, `AUTO_TEST_COMPLETED`.
 */
interface AutoConnectInfo {
  setReferenceValue: SetRefDetail
  /** The battery flag is 0 when the far tester is below 20 %. */
  setReferenceFarValue: SetRefDetail & { batteryFar_Status?: number }
  autoTestServiceValue: Empty
  /** Day/month/year hours:minutes:seconds, without leading zeros. */
  setRefDate: string
  /**
   * The empty text until a reference has been set; a number would be taken for a real day.
   */
  setRefDay: number | ''
  /** Day/month/year. */
  setRefOnlyDate: string
  /** Such as "Wed, Dec 17, 2025". */
  setRefDetailsDate: string
  /** Hours:minutes:seconds, two digits each. */
  setRefTime: string
  setReferenceButtonStatus: string
  totalCableResult: object
  /**
   * Starts as `DE` although the type also allows the empty text, so a setup is selected before
   * anyone chooses.
   */
  selectedsetRef: SelectedSetup | ''
  setRefLoading: boolean
  startAutoTest: boolean
  saveSetRefDetails: ReferenceDetails<SelectedSetup | ''> | Empty
  autoMatedAutoTest: boolean
  setReferenceDone: boolean
  /** A wavelength, or "Auto". */
  lastselectedWaveLength_LS: string
  lastselectedWaveLength_PM: string
  powerMeterSetRefInfo: PowerMeterSetRefs
  simplexSetRefInfo: SetRefrenceModel
  saveSimplexSetRefDetails: ReferenceDetails<DeviceConfigurationType> | Empty
  /** Day of the month. */
  simplexSetRefDate: number | ''
  /** DD/MM/YYYY, HH:MM:SS. */
  simplexSetRefInfoDate: string
  autoModeLS_PM: boolean
  isAutoTestFullyCompleted: boolean
}

const autoConnectInfo: AutoConnectInfo = {
  setReferenceValue: {},
  setReferenceFarValue: {},
  autoTestServiceValue: {},
  setRefDate: '',
  setRefDay: '',
  setRefOnlyDate: '',
  setRefDetailsDate: '',
  setRefTime: '',
  setReferenceButtonStatus: '1',
  totalCableResult: {},
  selectedsetRef: SelectedSetup.DE,
  setRefLoading: false,
  startAutoTest: false,
  saveSetRefDetails: {},
  autoMatedAutoTest: false,
  setReferenceDone: false,
  lastselectedWaveLength_LS: '',
  lastselectedWaveLength_PM: '',
  powerMeterSetRefInfo: {},
  simplexSetRefInfo: {},
  saveSimplexSetRefDetails: {},
  simplexSetRefDate: '',
  simplexSetRefInfoDate: '',
  autoModeLS_PM: false,
  isAutoTestFullyCompleted: false,
}

/**
 * Each action replaces one field and leaves the others alone. Values that belong together, such as
 * the simplex references and their two dates, therefore take one action each, and a reader can see
 * the state between two of them.
 */
export const autoTestModuleReducer = createReducer(
  autoConnectInfo,
  {
    SET_SET_REFERENCE_ALL_VALUE: 'setReferenceValue',
    SET_SET_REFERENCE_FAR_VALUE: 'setReferenceFarValue',
    SET_SET_REFERENCE_DETAILS: 'saveSetRefDetails',
    SET_SELECT_SETREFS: 'selectedsetRef',
    SET_SETREFERENCE_LOADING: 'setRefLoading',
    SET_SETREFERENCE_DONE: 'setReferenceDone',
    SET_AUTOMATED_AUTOTEST: 'autoMatedAutoTest',
    SET_REFERENCE_BUTTONE_STATUS: 'setReferenceButtonStatus',
    SET_REF_DATE: 'setRefDate',
    SET_REF_ONLY_DATE: 'setRefOnlyDate',
    SET_REF_DAY: 'setRefDay',
    SET_REF_DETAIL_DATE: 'setRefDetailsDate',
    SET_REF_TIME: 'setRefTime',
    SET_TOTAL_CABLE_RESULT_VALUE: 'totalCableResult',
    START_AUTOTEST: 'startAutoTest',
    AUTO_TEST_COMPLETED: 'isAutoTestFullyCompleted',
    SET_SELECTED_WAVELENGTH_LS: 'lastselectedWaveLength_LS',
    SET_SELECTED_WAVELENGTH_PM: 'lastselectedWaveLength_PM',
    AUTOMODE_LSPM: 'autoModeLS_PM',
    SET_PM_SETREF_DATA: 'powerMeterSetRefInfo',
    SET_SIMPLEX_SET_REF_DATA: 'simplexSetRefInfo',
    SAVE_SIMPLEX_SETREF_DETAILS: 'saveSimplexSetRefDetails',
    LAST_SIMPLEX_SETREF_DATE: 'simplexSetRefDate',
    SIMPLEX_SETREF_INFO_DATE: 'simplexSetRefInfoDate',
  },
  {},
)

/**
 * Never read: `isAutoToLSSequence`, `isStep1`, `isStep2`, `isStep3`, `isStep4`. Never sent:
 * `COMPLETE_STEP_2`.
 */
const lspmCommandSequenceInfo = {
  isAutoToLSSequence: false,
  isStep1: false,
  isStep2: false,
  isStep3: false,
  isStep4: false,
  isLSStarting: false,
  isPMStarting: false,
  isSimplexSetRefInProgress: false,
}

/**
 * Taken from the initial state, whose `false` values widen to boolean, so a new flag has to be
 * added in one place.
 */
type CommandSequence = typeof lspmCommandSequenceInfo

export const lspmCommandSequenceReducer = createReducer(
  lspmCommandSequenceInfo,
  {
    SET_IS_LS_STARTING: 'isLSStarting',
    SET_IS_PM_STARTING: 'isPMStarting',
    SET_IS_SIMPLEX_SET_REF_IN_PROGRESS: 'isSimplexSetRefInProgress',
  },
  {
    COMPLETE_STEP_2: (state): CommandSequence => ({ ...state, isStep2: true }),
    // Ends the sequence by clearing its own five flags in one step, so no reader sees it half
    // reset. The starting flags and the simplex flag stay as they are, because their own actions
    // set and clear them.
    COMPLETE_AUTO_TO_WAVE_LENGTH_SEQUENCE: (state): CommandSequence => ({
      ...state,
      isAutoToLSSequence: false,
      isStep1: false,
      isStep2: false,
      isStep3: false,
      isStep4: false,
    }),
  },
)

/** Never read: `cableConnectivityStatus`. */
export const cabelReducer = createReducer(
  { cableConnectivityStatus: '' },
  { SET_CABLE_CONNECTIVITY_VALUE: 'cableConnectivityStatus' },
  {},
)

interface NetworkInfo {
  networkMasterDataList: NetworkLimitRow[]
  networkResultList: NetworkResultRow[]
}

const networkInfo: NetworkInfo = { networkMasterDataList: [], networkResultList: [] }

export const networkMasterReducer = createReducer(
  networkInfo,
  { SET_NETWORK_MASTER_DATA: 'networkMasterDataList' },
  {
    // Takes the limits from the state, not from the action, and replaces the whole result list. A
    // link sent before `SET_NETWORK_MASTER_DATA` is computed against the empty initial list, and
    // has to be sent again once the limits are there.
    GET_RESULTED_NETWORK_DATA: (state, link: NetworkPayload): NetworkInfo => ({
      ...state,
      networkResultList: calculateNetworkRows(state.networkMasterDataList, link),
    }),
  },
)

/** Never read: `mpoNetworkResultList`. Never sent: `GET_MPO_NETWORK_RESULT_DATA`. */
interface MPONetworkInfo {
  mpoNetworkMasterDataList: MPONetworkLimitRow[]
  mpoNetworkResultList: MPONetworkResultRow[]
}

const mpoNetworkInfo: MPONetworkInfo = { mpoNetworkMasterDataList: [], mpoNetworkResultList: [] }

export const mpoNetworkReducer = createReducer(
  mpoNetworkInfo,
  {},
  {
    // A payload that is no array, such as null or undefined, is stored as an empty list, so that
    // the calculation below is handed an array in any case. The results of an earlier link stay
    // until the next one is computed.
    SET_MPO_NETWORK_MASTER_DATA: (state, rows: MPONetworkLimitRow[]): MPONetworkInfo => ({
      ...state,
      mpoNetworkMasterDataList: Array.isArray(rows) ? rows : [],
    }),
    GET_MPO_NETWORK_RESULT_DATA: (state, link: MPONetworkPayload): MPONetworkInfo => ({
      ...state,
      mpoNetworkResultList: calculateMPONetworkRows(state.mpoNetworkMasterDataList, link),
    }),
  },
)

/** Never read: `nextLabelPreview`. */
interface OnGoingTestData {
  /** The label that the next test will use. */
  nextLabelPreview: string | null
}

const onGoingTestData: OnGoingTestData = { nextLabelPreview: null }

/**
 * The action type is written out in the table and again in `setNextLabelPreview`; both have to
 * change together, or the preview is no longer stored.
 */
export const onGoingTestDataReducer = createReducer(
  onGoingTestData,
  { 'onGoingTestData/setNextLabelPreview': 'nextLabelPreview' },
  {},
)

/**
 * `as const` keeps the type as this exact text. Widened to string, it would no longer tell this
 * action from the others.
 */
export const setNextLabelPreview = (payload: string | null) =>
  ({ type: 'onGoingTestData/setNextLabelPreview', payload }) as const

/**
 * Null means that there is no preview, which differs from a label that is an empty text.
 */
export const clearNextLabelPreview = () => setNextLabelPreview(null)
