// Results of each kind, as they are stored.

import { FiberDeviceType, ProfileType, Status } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import {
  type CopperTestResult,
  DeviceInfoModel,
  type MPOFiberResult,
  type MPOTestResult,
  TestResultModel,
} from '../core/records'
import { copperResult } from '../results/copperFixture'

const local = (...time: [number, number, number, number, number, number]) =>
  new Date(...time).getTime()

export const tester = (FiberDeviceType: FiberDeviceType, changes: Partial<DeviceInfoModel> = {}) =>
  Object.assign(new DeviceInfoModel(), { FiberDeviceType, ...changes })

const graded = (LossData: number, TestResult: Status = Status.PASS) => ({
  TestResult,
  LossData,
  Limit: '2.50',
  Margin: 1.25,
})

export const fiberResult = (changes: Partial<TestResultModel> = {}): TestResultModel =>
  Object.assign(new TestResultModel(), {
    TestTime: new Date(2025, 2, 5, 14, 7, 9).toISOString(),
    TestStatus: Status.PASS,
    Length: 10,
    Delay: 49.5,
    Networks: ['10GBASE-SR', '1000BASE-SX'],
    ProjectProfileDetail: {
      ...CurrentProfile,
      Cable: { ...CurrentProfile.Cable, CableId: 'A-0001', RefractiveIndex2: '-' },
    },
    DeviceInfoDetail: tester(FiberDeviceType.MM, {
      SerialNumber: 'M104\0\0',
      Responsivity_W1: 0.9,
    }),
    CalibrationDate: local(2024, 0, 2, 3, 4, 5) / 1000,
    CalibrationInfo: {
      Calibration_850: { Reference_Power: -20 },
      Calibration_1300: { Reference_Power: -21 },
      Calibration_1310: 0,
      Calibration_1550: 0,
    },
    F1Long_MR_TestDetail: graded(1.1),
    F1Short_MR_TestDetail: graded(1.2, Status.FAIL),
    F22Short_RM_TestDetail: graded(1.3),
    ADC_Count_NearLong: 9000,
    ADC_Count_NearShort: 8000,
    F1MainRefPower: '-20.10',
    F2MainRefPower: '-21.10',
    ...changes,
  })

/** A port with power over Ethernet. */
export const port: CopperTestResult = {
  ...copperResult(),
  Main_Data: undefined,
  TestStatus: Status.INFO,
  PoEData: {
    isPoE: true,
    type: 2,
    class: 4,
    dcHigh: 0,
    dcLow: 0,
    dc: 0,
    voltage: 48.1,
    pair: '12-36',
  },
}

export const mpoFiber = (fiber: number, remote = fiber): MPOFiberResult => ({
  lossLimitMarginData: {
    main: { longData: graded(fiber), shortData: graded(fiber + 0.5) },
    remote: { longData: graded(fiber + 0.1), shortData: graded(fiber + 0.6, Status.FAIL) },
  },
  delay: 50 + fiber,
  rawDelay: 0,
  darkVoltageADCCount: 0,
  TIA_Gain: 0,
  delaySkew: fiber,
  mainMeasurement: {
    fiberCount: fiber,
    LengthMeasurement: 10,
    Loss_LongWaveLength: -16,
    OP_AMP_Gain2_Short: 7,
    Temperature: 25,
    TimeStamp: local(2025, 2, 5, 14, 7, 9),
  },
  remoteMeasurement: { fiberCount: remote, ADC_Count_Long: 9000, Power_ShortWaveLength: -18 },
})

export const mpoResult = (fibers: MPOFiberResult[], changes: Partial<MPOTestResult> = {}) =>
  ({
    TestStatus: Status.PASS,
    ProjectProfileDetail: { ...CurrentProfile, ProfileType: ProfileType.MPOF },
    fiberResults: fibers,
    SetRefDetail: [],
    Networks: [],
    DeviceInfoDetail: { batteryStatus: 80 },
    ...changes,
  }) as MPOTestResult
