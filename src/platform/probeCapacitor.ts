import { fromBase64 } from './base64'
import type { SendRequest } from './http'
import { createProbe, type Probe, type ProbeWifi } from './probe'
import { type ProbePlugin, Probe as plugin } from './probePlugin'
import { untilAborted } from './untilAborted'

function createWifi(phone: ProbePlugin): ProbeWifi {
  let joined: string | undefined
  void phone.addListener('left', () => {
    joined = undefined
  })
  const findNetworks = async () => {
    // Only to an app that may know the precise place does Android tell their names.
    const { location } = await phone.requestPermissions()
    return location === 'granted' ? (await phone.networks()).names : []
  }
  return {
    isOn: async () => (await phone.isWifiOn()).isOn,
    findNetworks,
    async join(ssid) {
      if (ssid === joined) return 'ALREADY'
      if (document.hidden) return 'BACKGROUNDED'
      joined = undefined
      const { isJoined } = await phone.join({ ssid })
      if (!isJoined) {
        // Android tells a refusal and a probe that is off in the same way.
        if ((await findNetworks()).includes(ssid)) return 'DECLINED'
        throw new Error(`${ssid} is out of reach`)
      }
      joined = ssid
      return 'JOINED'
    },
    async leave(ssid) {
      if (ssid !== joined) return false
      await phone.leave()
      joined = undefined
      return true
    },
    currentWifi: async () => joined,
  }
}

/** Asks through the network of the probe. The answer comes as fast as the caller reads it. */
const createRequest =
  (phone: ProbePlugin): SendRequest =>
  async (url, { signal } = {}) => {
    const connection = { id: crypto.randomUUID() }
    // One that has ended already needs no end.
    const close = () => void phone.close(connection).catch(() => {})
    signal?.addEventListener('abort', close)
    try {
      const { status, type } = await phone.open({ ...connection, url })
      signal?.throwIfAborted()
      const content = new ReadableStream<Uint8Array>(
        {
          async pull(reader) {
            const { bytes } = await untilAborted(signal, phone.read(connection))
            if (bytes) return reader.enqueue(fromBase64(bytes))
            reader.close()
            close()
          },
          cancel: close,
        },
        { highWaterMark: 0 },
      )
      return new Response(content, { status, headers: type ? { 'content-type': type } : {} })
    } catch (error) {
      close()
      throw error
    }
  }

export const createPhoneProbe = (phone: ProbePlugin = plugin): Probe => ({
  ...createProbe(createRequest(phone)),
  wifi: createWifi(phone),
})
