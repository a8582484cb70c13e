import { LiveValue } from '../../../core/liveValue'
import { logInfo } from '../../../core/log'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { LightScource_WL, WaveLength, WaveLengthMap } from '../../../drivers/wavelengths'
import { InstrumentRun } from '../instrumentRun'

const ON = 1

interface ChannelPicker {
  /** The picked one; null for none. */
  read(): number | null
  /** The light was on already, in this one. */
  follow(channel: number): void
}

/** The light source of an MPO tester, which sends one wavelength into one channel. */
export class ChannelLight {
  /** Where its light is, as the tester has said; another channel may be picked. */
  readonly litChannel = new LiveValue<number | null>(null)
  readonly instrument: InstrumentRun

  constructor(channel: ChannelPicker) {
    this.instrument = new InstrumentRun<string>(
      {
        lock: 'SET_IS_LS_STARTING',
        isLaser: true,
        stopsToChange: true,
        ask: async (choice, step) => {
          const source = await step(DeviceManagerProxy().getLightSource_WaveLength())
          if (!source || !('lightSource_Channel' in source)) throw new Error('It has no channels')
          if (source.lightSource_Mode !== ON) return null
          this.litChannel.set(source.lightSource_Channel)
          channel.follow(source.lightSource_Channel)
          return LightScource_WL[source.lightSource_WaveLength] ?? choice
        },
        start: async wavelength => {
          const picked = channel.read()
          logInfo('Write MOP Light Source Start Command: WaveLength, Start Command, Channel')
          await DeviceManagerProxy().writeLightSource([WaveLengthMap[wavelength]!, ON, picked!])
          this.litChannel.set(picked)
        },
        stop: async () => {
          logInfo('Write MOP Light Source Stop Command: 0')
          await DeviceManagerProxy().writeStopLightSource()
        },
      },
      WaveLength.ShortWaveLength_SM,
    )
  }
}
