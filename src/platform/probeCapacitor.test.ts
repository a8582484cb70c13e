import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toBase64 } from './base64'
import { createPhoneProbe } from './probeCapacitor'
import type { ProbePlugin } from './probePlugin'

const picture = Uint8Array.of(0xff, 0xd8, 0xff, 0xd9)

/** A phone near a probe that sends a picture for each new connection, and then nothing more. */
function createPhone() {
  const phone = {
    place: 'granted' as 'granted' | 'denied',
    accepts: true,
    names: ['Office', 'TCH_1'],
    isJoined: false,
    lose: () => {},
    opened: 0,
    open: new Map<string, { isRead: boolean; end: () => void }>(),
  }
  const plugin: ProbePlugin = {
    isWifiOn: async () => ({ isOn: true }),
    networks: async () => ({ names: phone.names }),
    requestPermissions: async () => ({ location: phone.place }),
    async join() {
      phone.isJoined = phone.accepts
      return { isJoined: phone.isJoined }
    },
    async leave() {
      phone.isJoined = false
    },
    async open({ id }) {
      if (!phone.isJoined) throw new Error('No probe is joined')
      phone.opened++
      phone.open.set(id, { isRead: false, end: () => {} })
      return { status: 200, type: 'multipart/x-mixed-replace; boundary=cut' }
    },
    async read({ id }) {
      const connection = phone.open.get(id)
      if (!connection) throw new Error('The connection has ended')
      if (connection.isRead) {
        await new Promise<void>(resolve => {
          connection.end = resolve
        })
        return {}
      }
      connection.isRead = true
      return { bytes: toBase64(picture) }
    },
    async close({ id }) {
      phone.open.get(id)?.end()
      phone.open.delete(id)
    },
    async addListener(_, listener) {
      phone.lose = listener
      return { remove: async () => {} }
    },
  }
  return Object.assign(phone, { plugin })
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', { hidden: false })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('networks are found only with the precise place, and joined by the user', async () => {
  const phone = createPhone()
  const wifi = createPhoneProbe(phone.plugin).wifi!
  expect(await wifi.findNetworks()).toEqual(['Office', 'TCH_1'])
  phone.place = 'denied'
  expect(await wifi.findNetworks()).toEqual([])

  Object.assign(phone, { place: 'granted', accepts: false })
  expect([await wifi.join('TCH_1'), await wifi.currentWifi()]).toEqual(['DECLINED', undefined])
  phone.names = ['Office']
  await expect(wifi.join('TCH_1')).rejects.toThrow('out of reach')
  phone.accepts = true
  expect([await wifi.join('TCH_1'), await wifi.join('TCH_1')]).toEqual(['JOINED', 'ALREADY'])
  phone.lose()
  expect(await wifi.currentWifi()).toBe(undefined)

  vi.stubGlobal('document', { hidden: true })
  expect(await wifi.join('TCH_1')).toBe('BACKGROUNDED')
  vi.stubGlobal('document', { hidden: false })
  await wifi.join('TCH_1')
  expect([await wifi.leave('TCH_2'), await wifi.leave('TCH_1')]).toEqual([false, true])
  expect([phone.isJoined, await wifi.currentWifi()]).toEqual([false, undefined])
})

test('a video that stalls is opened again, and each connection is closed', async () => {
  const phone = createPhone()
  const probe = createPhoneProbe(phone.plugin)
  const ending = new AbortController()
  const video = await probe.watch('http://192.168.1.1/stream', ending.signal)
  await vi.advanceTimersByTimeAsync(100)
  expect(phone.opened).toBe(0)

  await probe.wifi!.join('TCH_1')
  await vi.advanceTimersByTimeAsync(2000)
  expect([video.picture, phone.open.size]).toEqual([picture, 1])
  await vi.advanceTimersByTimeAsync(5000)
  expect([video.picture, phone.open.size]).toEqual([undefined, 0])
  await vi.advanceTimersByTimeAsync(2000)
  expect([video.picture, phone.open.size, phone.opened]).toEqual([picture, 1, 2])
  ending.abort()
  await vi.advanceTimersByTimeAsync(10_000)
  expect([phone.open.size, phone.opened]).toEqual([0, 2])
})
