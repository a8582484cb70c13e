/*
 * Builds a passing copper result that tests alter where they need to. The cable argument is merged
 * into the job's Cable field by field, whereas changes come last and replace whole top-level
 * fields, the job included.
 */
import { ProfileType, Status, TestOptionType } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import type { CabelModel, CopperTestResult } from '../core/records'

/**
 * Lengths and resistances of each built result share this one array, so pass a new array instead
 * of altering an entry in place.
 */
const passed = Array<Status>(4).fill(Status.PASS)

/** A good cable of four pairs, but for the changes. */
export const copperResult = (
  changes: Partial<CopperTestResult> = {},
  cable: Partial<CabelModel> = {},
): CopperTestResult => ({
  ID: 'A-0001',
  TestTime: '2026-03-05T14:07:09Z',
  TimeStamp: 1,
  TestStatus: Status.PASS,
  ProjectProfileDetail: {
    ...CurrentProfile,
    ProfileType: ProfileType.LCU,
    TestOption: TestOptionType.CU_T568A,
    Cable: { ...CurrentProfile.Cable, PairCombinations: '12  36  45  78', ...cable },
    Limit: { Name: '', Length: '90', isLengthEnabled: true, Resistance: '25' },
  },
  isPatched: true,
  Main_Data: [0, 1, 2, 3, 4, 5, 6, 7],
  Remote_Data: [0, 1, 2, 3, 4, 5, 6, 7],
  Short_Data: Array(8).fill(8),
  Length: [84.4, 85.2, 86, 87],
  Length_TestStatus: passed,
  Resistance: ['8.4', '8.1', '8.2', '8.3'],
  Resistance_TestStatus: passed,
  ...changes,
})
