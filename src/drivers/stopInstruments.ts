import { CurrentDeviceInfo } from '../core/current'
import { logInfo } from '../core/log'
import { pause } from '../core/pause'
import { store } from '../core/store'
import { mpoVflOff } from '../packets/mpo'
import { DeviceManagerProxy } from './deviceManager'
import { forgetDemoInstruments } from './runMode'
import type { Tester } from './testers'

type Call = (tester: Tester) => Promise<unknown>

interface Output {
  name: string
  read: Call
  /** In what was read, 0 while the output is off. */
  field: string
  stop: Call
}

const outputs: readonly Output[] = [
  {
    name: 'Light Source',
    read: tester => tester.getLightSource_WaveLength(),
    field: 'lightSource_Mode',
    stop: tester => tester.writeStopLightSource(),
  },
  {
    name: 'Simplex Light Source',
    read: tester => tester.getSimplexLightSource(),
    field: 'simplex_LightSource_Mode',
    stop: tester => tester.writeSimplexLightSource([0, 0]),
  },
  {
    name: 'Simplex Power Meter',
    read: tester => tester.getSimplexPowerMeter(),
    field: 'simplex_PowerMeter_Mode',
    stop: tester => tester.writeSimplexPowerMeter([0, 0]),
  },
  {
    name: 'Power Meter',
    read: tester => tester.getPowerMeter(),
    field: 'powerMeter_Status',
    stop: tester => tester.writeStopPowerMeter(),
  },
]

const reports: readonly Call[] = [
  tester => tester.stopPowerMeterNotification(),
  tester => tester.stopSimplexPowerMeterNotification(),
]

/** A tester that cannot be asked or told is no reason to leave the others on. */
const attempt = (call: Call, name: string): Promise<unknown> =>
  call(DeviceManagerProxy()).catch(error => logInfo(`Error with ${name}`, undefined, error))

/** A busy link refuses a command; the light would stay on. */
const TRIES = 3
const RETRY_MS = 500

/** Answers whether it may have been on. */
async function stopUnlessOff({ name, read, field, stop }: Output): Promise<boolean> {
  const { MacAddress } = CurrentDeviceInfo
  const state = (await attempt(read, name)) as Record<string, unknown> | null | undefined
  if (state?.[field] === 0) return false
  for (let tries = 0; tries < TRIES; tries++) {
    if (tries > 0) await pause(RETRY_MS)
    const isThere = CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MacAddress === MacAddress
    if (!isThere) break
    try {
      await stop(DeviceManagerProxy())
      break
    } catch (error) {
      logInfo(`Error While Write ${name} Stop Command: ${error}`)
    }
  }
  return true
}

/**
 * Ends whatever light source or power meter still runs on the connected fiber tester: it goes on when
 * its screen is left, and would stand in the way of tests. It never fails.
 */
export async function stopInstruments(): Promise<void> {
  if (CurrentDeviceInfo.IsConnected && !CurrentDeviceInfo.CopperTesterON) {
    await Promise.all([
      ...reports.map(stop => attempt(stop, 'Power Meter Notification')),
      ...outputs.map(stopUnlessOff),
    ])
  }
  store.dispatch({ type: 'COMPLETE_AUTO_TO_WAVE_LENGTH_SEQUENCE' })
  forgetDemoInstruments()
}

const faultLocator: Output = {
  name: 'Fault Locator',
  read: tester => tester.getVFL(),
  field: 'vflON',
  stop: async tester => tester.writeVFL_MPO?.(mpoVflOff),
}

/**
 * Has a connected MPO tester read its fibers again, which it does not while its fault locator is on: that
 * goes on when its screen is left. It never fails, and answers whether the locator may have been on.
 */
export async function stopFaultLocator(): Promise<boolean> {
  return (
    CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.MPOTesterON && stopUnlessOff(faultLocator)
  )
}
