/*
 * Answers a copper tester's calls without hardware and inherits the rest from the simulated fiber
 * tester. The setters accept any value and keep nothing, so what is written never shows up in a
 * later answer.
 */
import { drawWhole } from '../core/numbers'
import { copperBatteryBarsToPercentage } from '../drivers/copperBattery'
import type { CopperTester } from '../drivers/testers'
import type { ToneGeneratorState } from '../packets/instruments'
import { demoCharge } from './demoTesters'
import { FiberTesterDemoManager } from './fiberTesterDemo'

/** A simulated copper tester. It finds one cable after the other, good ones and bad ones. */
export class CopperTestDemoManager extends FiberTesterDemoManager implements CopperTester {
  override async getBatteryPercentage(): Promise<number> {
    // The demo charge is held in bars, as a copper tester counts it, hence the conversion.
    return copperBatteryBarsToPercentage(demoCharge.copper)
  }
  async getUniqueDeviceMAC(): Promise<string> {
    return '0F1E2D3C4B5A6978'
  }
  async getToneGeneratorStatus(): Promise<ToneGeneratorState> {
    // Drawn anew at each call, so two readings may differ.
    return { status: drawWhole(0, 1), frequency: drawWhole(1, 7), wireOn: drawWhole(1, 255) }
  }
  async startOrStopToneGenerator(_state: ToneGeneratorState): Promise<void> {}
  async setPowerDeviceMode(_mode: number): Promise<boolean> {
    return true
  }
  async setPoEClass(_poeClass: number): Promise<boolean> {
    return true
  }
}
