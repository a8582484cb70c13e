/*
 * Runs `stopInstruments` against a scripted Bluetooth central and looks at what it wrote. Setup
 * connects a tester outside demo mode, then empties the call record. The table varies what the
 * four outputs answer when asked for their state; the last test lets the link refuse a stop twice.
 */
import { beforeEach, expect, test } from 'vitest'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import type { ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { DeviceManagerProxy } from './deviceManager'
import { stopInstruments } from './stopInstruments'

let central: ScriptedCentral

beforeEach(async () => {
  central = useMemoryPlatform().ble
  setCurrentSettingsInfo({ demoMode: false })
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true }))
  await DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
  // Connecting leaves calls of its own, which would mix with those under test.
  central.calls.length = 0
})

const lightSource = '6600/6604'
const powerMeter = '6600/6605'
const simplexLightSource = '6600/6644'
const simplexPowerMeter = '6600/6645'
const all = [lightSource, powerMeter, simplexLightSource, simplexPowerMeter]

test.each([
  ['none is on', [], []],
  ['a light source is on', [lightSource], [lightSource]],
  ['both of a simplex test are on', all.slice(2), all.slice(2)],
  ['none can be read', undefined, all],
])('when %s, just what may run is stopped', async (_, running, stopped) => {
  for (const target of all) {
    // Not a number when nothing can be read, but the error branch then ignores it.
    const isOn = Number(running?.includes(target))
    if (running) central.respond(`read ${target}`, [isOn, isOn, isOn])
    else central.respond(`read ${target}`, new Error('silent'))
  }
  await stopInstruments()
  const writes = central.calls.filter(({ operation }) => operation === 'write')
  // The outputs are stopped side by side, so the order of writes is no promise; `all` is already
  // in sorted order.
  expect(writes.map(({ target }) => target).sort()).toEqual(stopped)
  expect(writes.every(({ value }) => String(value) === '0,0')).toBe(true)
})

test('what a busy link refuses is stopped a moment later', async () => {
  for (const target of all) central.respond(`read ${target}`, [0, 0, 0])
  central.respond(`read ${lightSource}`, [0, 1, 50])
  let refusals = 2
  central.respond(`write ${lightSource}`, () => (refusals-- > 0 ? new Error('busy') : undefined))
  await stopInstruments()
  expect(central.written(lightSource)).toEqual([
    [0, 0],
    [0, 0],
    [0, 0],
  ])
  // Two refusals count 2 down to 0, the accepted third write makes it -1; a fourth would give -2.
  expect(refusals).toBe(-1)
})
