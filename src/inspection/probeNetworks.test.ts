import { beforeEach, expect, test } from 'vitest'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import {
  disconnectOnLeaveEnabled,
  isProbeSsid,
  ProbeNetworks,
  phoneMemory,
  setDisconnectOnLeave,
} from './probeNetworks'

let phone: MemoryPlatform
let networks: ProbeNetworks
beforeEach(() => {
  phone = useMemoryPlatform()
  networks = new ProbeNetworks(phone.probe.wifi)
})

test('only networks with the names of probes are those of probes', () => {
  const names = ['TCH_1', 'PFI_2', 'tch_1', 'Home TCH_1', undefined]
  expect(names.filter(isProbeSsid)).toEqual(['TCH_1', 'PFI_2'])
})

test('the last eight probes are remembered, the last one first', async () => {
  for (const number of [1, 2, 3, 4, 5, 6, 7, 8, 9, 3]) {
    await phoneMemory.rememberProbe(`TCH_${number}`)
  }
  expect(await phoneMemory.rememberProbe('Office')).toBe(false)
  const known = [3, 9, 8, 7, 6, 5, 4, 2].map(number => `TCH_${number}`)
  expect(await phoneMemory.knownProbes()).toEqual(known)
  expect(await phoneMemory.lastProbeSsid()).toBe('TCH_3')
})

test.each([
  ['["Office","PFI_1",7]', ['PFI_1']],
  ['{}', []],
  ['[', []],
])('a stored list %s offers only probes', async (stored, expected) => {
  await phone.keyValue.set('@fiberProbe.knownSsids', stored)
  expect(await phoneMemory.knownProbes()).toEqual(expected)
})

test.each([
  ['a chosen probe', 'TCH_7', ['TCH_1', 'TCH_2'], 'JOINED', 'TCH_7'],
  ['the last probe', undefined, ['TCH_1', 'TCH_2'], 'JOINED', 'TCH_LAST'],
  ['the only one in range', null, ['Office', 'TCH_1'], 'JOINED', 'TCH_1'],
  ['none of several', null, ['TCH_1', 'TCH_2'], 'FAILED', undefined],
  ['none where there is none', null, ['Office'], 'FAILED', undefined],
  ['no other network', 'Office', ['Office'], 'FAILED', undefined],
])('the phone joins %s', async (_, name, inRange, outcome, joined) => {
  phone.probe.wifi!.inRange = inRange
  if (name === undefined) await phoneMemory.rememberProbe('TCH_LAST')
  expect(await networks.joinProbe(name)).toMatchObject({ outcome })
  expect(phone.probe.wifi!.joined).toBe(joined)
})

test('a phone that fails is answered for', async () => {
  const { wifi } = phone.probe
  wifi!.outcome = new Error('no radio')
  const fail = () => Promise.reject(wifi!.outcome)
  Object.assign(wifi!, { isOn: fail, findNetworks: fail, currentWifi: fail })
  expect(await networks.joinProbe('TCH_1')).toMatchObject({ outcome: 'FAILED', detail: 'no radio' })
  expect(await networks.wifiEnabled()).toBe(true)
  expect(await networks.scanProbeNetworks()).toEqual([])
  expect(await networks.probeWifiState()).toEqual({ ssid: null, onProbe: false, readable: false })
})

test('where only the user can join networks, the app does not try', async () => {
  networks = new ProbeNetworks(undefined)
  expect(await networks.joinProbe()).toMatchObject({ outcome: 'NOT_PERMITTED' })
  expect(phone.permissions.requested).toEqual([])
})

test('the phone leaves the network of the last probe on exit, unless the user wants to stay', async () => {
  const { wifi } = phone.probe
  await phoneMemory.rememberProbe('TCH_1')
  await networks.joinProbe()
  await setDisconnectOnLeave(false)
  expect([await networks.leaveProbeOnExit(null), wifi!.joined]).toEqual([false, 'TCH_1'])
  await phone.keyValue.remove('@fiberProbe.disconnectOnLeave')
  expect(await disconnectOnLeaveEnabled()).toBe(true)
  expect([await networks.leaveProbeOnExit(null), wifi!.joined]).toEqual([true, undefined])
})
