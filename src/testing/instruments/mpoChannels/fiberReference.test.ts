import { beforeEach, expect, test } from 'vitest'
import { CurrentProfile } from '../../../core/currentProfile'
import { store } from '../../../core/store'
import { getStreamLimit } from '../../../drivers/mpoStream'
import { raiseTesterEvent } from '../../../drivers/testerEvents'
import { readTrunkFiber } from '../../../measurement/mpoFixture'
import { findFiberReference } from '../../../measurement/mpoReference'
import { parseNotificationInfo } from '../../../packets/mpo'
import { useMemoryPlatform } from '../../../platform/standIns/memory'
import { connectMpoTester, wait } from '../mpoTesterFixture'
import { FiberReference } from './fiberReference'

const calibration = Array.from({ length: 12 }, () => ({ Offset_Error: 0 }))

let reference: FiberReference
beforeEach(async () => {
  useMemoryPlatform()
  const light = { Ref_Voltage: 2.5, ADC_Resolution: 14, Tia_Gain_RF: 40_200 }
  const responsivity = { Responsivity_W1: 1, Responsivity_W2: 1 }
  const rows = { CALIBRATION_1310: calibration, CALIBRATION_1550: calibration }
  await connectMpoTester({ ...light, ...responsivity, ...rows })
  store.dispatch({ type: 'SET_DEVICEID', payload: 'A' })
  reference = new FiberReference()
})

/** The tester goes round its fibers once, and begins anew. */
async function read(weak: number): Promise<void> {
  for (const fiber of [...calibration.keys(), 0]) {
    const bytes = readTrunkFiber(fiber + 1, { fibers: 12, weak })
    raiseTesterEvent('MPO_WIREMAP_RAW_STATUS', parseNotificationInfo(bytes))
    await wait(0)
  }
}

const level = (fiber: number) =>
  Number(findFiberReference(fiber)?.NearMeasurement?.Loss_ShortWaveLength).toFixed(0)
const shown = () => reference.state.read().run

test('what arrives becomes the reference, once for two taps', async () => {
  reference.press()
  reference.press()
  expect(shown()).toBe('taking')
  await read(3)
  expect([shown(), level(2), level(3)]).toEqual(['idle', '-13', '-16'])
  expect(reference.state.read().takenAt).not.toBeNull()
  await read(4)
  expect([level(3), level(4)]).toEqual(['-16', '-13'])
})

test.each([
  ['a tester that tells nothing', () => wait(getStreamLimit(CurrentProfile)), 'missing'],
  ['a screen that closes', async () => reference.close(), 'idle'],
])('%s leaves the reference as it was', async (_, end, state) => {
  reference.press()
  await read(3)
  reference.press()
  await end()
  expect(shown()).toBe(state)
  await read(4)
  expect([level(3), level(4)]).toEqual(['-16', '-13'])
})
