/*
 * Runs BatteryRegisters against a scripted tester under simulated time. It checks that a quick
 * stop and start does not lead to a second loop, that a stopped cycle is still completed, and that
 * reading resumes after an error.
 */
import { expect, test, vi } from 'vitest'
import { fiberAnswers } from '../../ble/scriptedFiberTester'
import { central, connect, peripheral, setUpRadio } from '../../tester/connectFixture'
import { BatteryRegisters } from './batteryRegisters'

setUpRadio()

test('the registers are read until somebody stops it, also after a failure', async () => {
  // Two bytes per register, the lower one first: [16, 14] is 14 * 256 + 16 = 3600, and [1, 1] is
  // 257.
  const battery = {
    9902: [7, 0],
    9903: [1, 1],
    9904: [2, 0],
    9905: [16, 14],
    9906: [80, 0],
    9907: [5, 0],
  }
  for (const [target, answer] of Object.entries(fiberAnswers)) {
    central.respond(`read ${target}`, answer)
  }
  for (const [id, answer] of Object.entries(battery)) central.respond(`read 180F/${id}`, answer)
  await connect(peripheral('MM-7', 0, 62))
  const registers = new BatteryRegisters()
  const { state } = registers
  const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
  const all =
    'voltage: 3600\ninputVoltage: 2\nbatteryPercentage: 80\nbatteryTimeToFullRaw: 5\n' +
    'batteryTimeToEmptyRaw: 257\ncurrentRaw: 7\n'
  registers.start()
  // Six reads with five pauses of 20 ms take at least 100 ms, so by now one cycle is counted and
  // the second is under way.
  await wait(200)
  expect(state.read()).toMatchObject({ count: 1, isReading: true })
  registers.stop()
  // The loop that is about to end goes on: there is never a second one.
  registers.start()
  registers.stop()
  await wait(1000)
  expect(state.read()).toEqual({ count: 2, values: all, isReading: false })

  // This register is the third to be read, so a failing cycle leaves two lines and does not raise
  // the count.
  central.respond('read 180F/9906', new Error('busy'))
  registers.start()
  await wait(1000)
  expect(state.read()).toMatchObject({ count: 2, values: 'voltage: 3600\ninputVoltage: 2\n' })
  central.respond('read 180F/9906', [81, 0])
  // Long enough for the 500 ms pause after a failure and a full cycle.
  await wait(700)
  expect(state.read().count).toBeGreaterThan(2)
  registers.stop()
})
