import { Directory, Filesystem } from '@capacitor/filesystem'
import { type DfuUpdate, NordicDfu } from '@microbit/capacitor-community-nordic-dfu'
import { toBase64 } from './base64'
import { type RadioUpdate, RadioUpdateNotStarted } from './radioUpdate'

/** Android can end the service that does the work, which then says nothing more. */
const SILENCE_MS = 120_000
const file = { path: 'radioFirmware.zip', directory: Directory.Cache }
const options = {
  packetReceiptNotificationsEnabled: true,
  packetsReceiptNotificationsValue: 12,
  numberOfRetries: 3,
  mtu: 23,
}

/** Hears the plugin until the update has ended in one way or the other. */
function followUpdate(onPercent: (percent: number) => void) {
  let hear = (_update: DfuUpdate): void => {}
  const ended = new Promise<void>((resolve, reject) => {
    const giveUp = () => reject(new Error('The update of the radio says nothing more'))
    let timer = setTimeout(giveUp, SILENCE_MS)
    hear = ({ state, data }) => {
      clearTimeout(timer)
      if (state === 'DFU_COMPLETED') resolve()
      else if (state === 'DFU_FAILED' || state === 'DFU_ABORTED') {
        reject(new Error(`${state} ${JSON.stringify(data)}`))
      } else {
        timer = setTimeout(giveUp, SILENCE_MS)
        if (state === 'DFU_PROGRESS' && data.percent !== undefined) onPercent(data.percent)
      }
    }
  })
  // Nobody waits for the end of an update that does not begin.
  ended.catch(() => {})
  return { hear, ended }
}

/** The Android project has to ask for FOREGROUND_SERVICE, which the plugin's manifest forgets. */
export function createCapacitorRadioUpdate(): RadioUpdate {
  return {
    async install(address, firmware, onPercent) {
      const { hear, ended } = followUpdate(onPercent)
      const listener = await NordicDfu.addListener('DFUStateChanged', hear)
      try {
        try {
          const { uri } = await Filesystem.writeFile({ ...file, data: toBase64(firmware) })
          const filePath = decodeURIComponent(new URL(uri).pathname)
          await NordicDfu.startDFU({
            deviceAddress: address,
            deviceName: '',
            filePath,
            dfuOptions: options,
          })
        } catch (error) {
          throw new RadioUpdateNotStarted(String(error))
        }
        await ended
      } finally {
        await listener.remove()
        // What stays in the cache folder costs nothing but room.
        await Filesystem.deleteFile(file).catch(() => {})
      }
    },
  }
}
