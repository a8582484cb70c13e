// The verdict of a test, as the technician hears it and the tester shows it.

import { LogCategory, Status } from '../core/constants'
import { deepCopy } from '../core/json'
import { isSimpleFiberJob } from '../core/kinds'
import { logError, logInfo, toJson } from '../core/log'
import { pause } from '../core/pause'
import type {
  AnyTestResult,
  AutoTestFarMeasurement,
  AutoTestNearMeasurement,
  DeviceInfoModel,
  ProjectProfileModel,
  SetRefrenceModel,
} from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import {
  findPriorityStatus,
  getFinalStatus,
  isPassed,
  normalizeTRCTestStatus,
  type ResultEntry,
} from '../measurement/grading'
import { hasCordLimits, type TestedJob } from '../measurement/jobLimits'
import { SoundManager } from '../ui/soundManager'

/** A measured link, its values graded: one result becomes one stored record. */
export interface MeasuredRun {
  results: ResultEntry[]
  /** Nanoseconds. */
  Delay?: number
  NearMeasurement?: AutoTestNearMeasurement
  FarMeasurement?: AutoTestFarMeasurement
  /** The second direction of a bidirectional test. */
  BiNearMeasurement?: AutoTestNearMeasurement
  BiFarMeasurement?: AutoTestFarMeasurement
  /** What was subtracted; none when the user went on without. */
  reference?: SetRefrenceModel
  /** Who measured, if that was not just now: another tester may be connected since, or none. */
  tester?: DeviceInfoModel
}

export interface GradedRun extends MeasuredRun {
  results: (ResultEntry & { TestStatus: Status })[]
}

const testerCodes: Readonly<Record<Status, number>> = {
  [Status.PASS]: 1,
  [Status.FAIL]: 2,
  [Status.PASS_BORDER]: 3,
  [Status.FAIL_BORDER]: 4,
  [Status.INFO]: 0,
}
const END_OF_DISPLAY = 9
const DISPLAY_MS = 900

/** Shows a verdict on the connected fiber tester. A tester that does not take it spoils nothing. */
export async function writeTesttatus(status: Status, job: ProjectProfileModel): Promise<void> {
  if (!isSimpleFiberJob(job)) return
  const tester = DeviceManagerProxy()
  const write = async (code: number, failure: string): Promise<boolean> => {
    try {
      await tester.writeTestState([code])
      return true
    } catch (error) {
      logError(`${failure} | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
      return false
    }
  }
  const isShown = await write(testerCodes[status], 'in error of sending pass status back to device')
  if (!isShown) return
  await pause(DISPLAY_MS)
  await write(END_OF_DISPLAY, 'failed to send status 9 back to device')
}

function tellTester(code: number): void {
  DeviceManagerProxy()
    .writeTestState([code])
    .catch(error => {
      logError(`The tester shows no state ${code} | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
    })
}

export const endTesterDisplay = (): void => tellTester(END_OF_DISPLAY)

interface Display {
  /** Milliseconds from now. */
  from: number
  until: number
}

/** The same for as long as something is shown here; answers with the end of it. */
export function showOnTester(
  status: Status,
  job: ProjectProfileModel,
  { from, until }: Display,
): () => void {
  if (!isSimpleFiberJob(job)) return () => {}
  let isOver = false
  const end = () => {
    if (isOver) return
    isOver = true
    for (const timer of timers) clearTimeout(timer)
    endTesterDisplay()
  }
  const timers = [setTimeout(tellTester, from, testerCodes[status]), setTimeout(end, until)]
  return end
}

/** For a technician who looks at the cable, not at the phone. */
export function playVerdict(status: string): void {
  const sounds = new SoundManager()
  if (isPassed(status)) sounds.resultPassSound()
  else sounds.resultFailSound()
}

/** That of a result. A live port has none. */
export function soundVerdict({ TestStatus }: Pick<AnyTestResult, 'TestStatus'>): void {
  if (TestStatus !== Status.INFO) playVerdict(TestStatus)
}

export interface VerdictOptions {
  /** On, unless somebody else does that. */
  isTesterTold?: boolean
}

/**
 * Gives each result its status. The worst one is the verdict, which sounds and goes to the tester: a pair
 * of fibers fails with either of them.
 */
export async function calculateMajorityPassFailInfo(
  run: MeasuredRun,
  tested: TestedJob,
  { isTesterTold = true }: VerdictOptions = {},
): Promise<GradedRun> {
  const isCord = hasCordLimits(tested)
  const results = run.results.map(result => ({
    ...result,
    TestStatus: normalizeTRCTestStatus(findPriorityStatus(result), isCord),
  }))
  if (results.length === 0) throw new Error('The test has no result to judge')
  const verdict = getFinalStatus(results.map(({ TestStatus }) => TestStatus))

  playVerdict(verdict)
  if (isTesterTold) void writeTesttatus(verdict, tested.job)
  logInfo(`Final Majority pass/fail resolved | status:${verdict}`, LogCategory.TEST_FINAL_PASS_FAIL)
  return deepCopy({ ...run, results })
}
