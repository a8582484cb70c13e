// What a fiber tester measured through the reference cords becomes the reference of later tests.

import { DeviceRole, FiberDeviceType, LogCategory, SelectedSetup } from '../../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, toJson } from '../../core/log'
import { readNumber } from '../../core/numbers'
import type { SetRefrenceModel } from '../../core/records'
import { store } from '../../core/store'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { Mode } from '../../drivers/runMode'
import { hasNoxelFirmwareVersionMismatch } from '../../measurement/compatibility'
import { readLoopEnd, referenceFields } from '../../measurement/endPowers'
import {
  formulaCalFar,
  getReferenceSetup,
  isReferenceCableTooLong,
  setOwnReference,
} from '../../measurement/setReference'
import type { DualEndedData, LoopbackData, TestData } from '../../packets/testData'
import { getTesterContext } from '../../tester/testerContext'
import { isAnswerToOther } from '../../testRun/whoseAnswer'
import type { ReferenceEvent } from './setReferenceFlow'

/** After a test, or a reference: its data have arrived; its display may end. */
const TestState = { TAKEN: 0, END: 9 } as const

const levels = ['Loss_LongWaveLength', 'Loss_ShortWaveLength'] as const

/** Simulated testers make the data of a reference only when they know that one is taken. */
export function prepareSimulatedReference(): void {
  if (!CurrentSettingsInfo.demoMode) return
  Mode.IsSetRef = true
  Mode.IsMM = CurrentDeviceInfo.FiberDeviceType !== FiberDeviceType.SM
}

function releaseTester(): void {
  const tester = DeviceManagerProxy()
  for (const state of [TestState.TAKEN, TestState.END]) {
    tester
      .writeTestState([state])
      .catch(error =>
        logError(
          `Test state ${state} not written | ${toJson(error)}`,
          LogCategory.BLECOMMUNICATION,
        ),
      )
  }
  getTesterContext().startNotificationWireMapStatus()
}

type Reference = Partial<SetRefrenceModel>

/** The tester may have repeated an older answer before it is asked. */
const chooseOwn = <D extends TestData>(read: D | null | undefined, answer: D | undefined) =>
  read && answer && isAnswerToOther(read, answer) ? answer : read

async function readLoopback(answer?: TestData): Promise<Reference> {
  const data = chooseOwn<LoopbackData>(await DeviceManagerProxy().getLoop_back(), answer)
  releaseTester()
  if (!data) throw new Error('The tester has no loopback data')
  return {
    Delay: data.delay,
    ReferenceSetup: SelectedSetup.LL,
    NearMeasurement: {
      DateTimeSetRef: new Date().toISOString(),
      ...referenceFields(readLoopEnd(data)),
    },
    TimeStamp: data.timeStamp,
  }
}

async function readDualEnded(answer?: TestData): Promise<Reference> {
  const ofLink = answer && 'adc_CountF_LongWL' in answer ? answer : undefined
  const data = chooseOwn<DualEndedData>(await DeviceManagerProxy().get_SetRef_6634(), ofLink)
  releaseTester()
  if (!data) throw new Error('The tester has no dual-ended data')
  const { dualNearMes, dualFarMes, delay, timeStamp } = await formulaCalFar(data)
  return {
    Delay: delay,
    ReferenceSetup: SelectedSetup.DE,
    NearMeasurement: dualNearMes,
    FarMeasurement: dualFarMes,
    TimeStamp: timeStamp,
  }
}

/**
 * Reads the reference that the tester has just taken, as `answer` told. It fails when there is no
 * level in it.
 */
export async function readReference(setup: SelectedSetup, answer?: TestData): Promise<Reference> {
  prepareSimulatedReference()
  const read = setup === SelectedSetup.LL ? readLoopback : readDualEnded
  const reference = await read(answer)
  const ends = [reference.NearMeasurement, reference.FarMeasurement]
  const isMeasured = ends.some(end => levels.some(name => readNumber(end?.[name]) !== undefined))
  if (!isMeasured) throw new Error('The tester measured no light')
  return reference
}

const storedAs: Partial<Record<DeviceRole, ReferenceEvent>> = {
  [DeviceRole.Main]: 'storedByMain',
  [DeviceRole.Remote]: 'storedByRemote',
}

/** Makes it the reference that tests subtract from, and tells how that went. */
export function storeReference(reference: Reference): ReferenceEvent {
  const { NearMeasurement, FarMeasurement } = reference
  const isReal = CurrentSettingsInfo.demoMode !== true
  const hasFarEnd = NearMeasurement && FarMeasurement
  if (isReal && hasFarEnd && hasNoxelFirmwareVersionMismatch(NearMeasurement, FarMeasurement)) {
    return 'differentFirmware'
  }
  const { JumperMethod } = CurrentProfile
  setOwnReference({ ...reference, JumperMethod })
  const selectedSetup = getReferenceSetup(reference)
  const payload = { selectedSetup, selectedJumper: JumperMethod }
  store.dispatch({ type: 'SET_SET_REFERENCE_DETAILS', payload })
  if (isReferenceCableTooLong(reference, selectedSetup)) return 'tooLong'
  return storedAs[store.getState().fiberDeviceWireMap.deviceRole] ?? 'stored'
}
