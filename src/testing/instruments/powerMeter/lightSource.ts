/*
 * Drives the light source of the connected tester, at one wavelength or in the automatic mode, as
 * the commands an InstrumentRun works with. createLightSource settles a first choice from the
 * store, publishes it and hands the commands to a new run. Start and stop branch on Auto: the
 * automatic mode goes through simplexLight, a single wavelength straight to the device manager.
 * What the tester itself reports is read back as a choice, or as null when no light is on.
 */
import { CurrentSettingsInfo } from '../../../core/current'
import { logInfo, toJson } from '../../../core/log'
import { store } from '../../../core/store'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { Mode } from '../../../drivers/runMode'
import { Auto, Duty_Cycle_LS, LightScource_WL, WaveLengthMap } from '../../../drivers/wavelengths'
import { type Instrument, InstrumentRun, readAutoMode } from '../instrumentRun'
import { firstSlot, sourceChoices } from './wavelengthSlots'

const ON = 1

const isOffered = (choice: string): boolean => sourceChoices().some(({ value }) => value === choice)

/** Tells the log what became of a command. */
async function logged<T>(work: Promise<T>, success: string, failure: string): Promise<T> {
  try {
    const answer = await work
    logInfo(success)
    return answer
  } catch (error) {
    logInfo(failure)
    // Thrown on after the log entry, so the caller still learns that the command failed.
    throw error
  }
}

function writeSimplex(command: number[], text: string): Promise<unknown> {
  logInfo(`Write Simplex Light Source ${text}, Duty_Cycle${command}`)
  return DeviceManagerProxy().writeSimplexLightSource(command)
}

/** Sends both wavelengths in turn. */
export const simplexLight = {
  isOn: async () =>
    (await DeviceManagerProxy().getSimplexLightSource())?.simplex_LightSource_Mode === ON,
  start: () => writeSimplex([ON, Duty_Cycle_LS.simplex_DutyCycle], 'Start Command: Start Command'),
  stop: () => writeSimplex([0, 0], 'Stop Command: Stop Command'),
}

const lightSource = {
  lock: 'SET_IS_LS_STARTING',
  hasWarning: true,

  async ask(choice, step) {
    const tester = DeviceManagerProxy()
    logInfo('Start Read Light Source:')
    const source = await step(tester.getLightSource_WaveLength())
    logInfo('Read Light Source Data:', undefined, toJson(source))
    const simplex = await step(readAutoMode(() => tester.getSimplexLightSource()))
    logInfo(`Read Simplex Light Source:${toJson(simplex)}`)
    // Looked at before the answer for a single wavelength, so the automatic mode wins if both
    // report a light.
    if (simplex?.simplex_LightSource_Mode === ON) {
      // Its light is on, whether or not the tester takes the command once more.
      await step(
        simplexLight.start().catch(error => logInfo(`It is not renewed | ${toJson(error)}`)),
      )
      logInfo('Simplex Light Source on When selected mode is Auto when Stop LightSource')
      return Auto
    }
    if (!source || source.lightSource_Mode !== ON) return null
    const wavelength = LightScource_WL[source.lightSource_WaveLength]
    // For a wavelength the table does not know, the current choice stands in. Auto cannot, since
    // the simplex light was just found off, so it becomes '850' or '1310'.
    return wavelength ?? (choice === Auto ? firstSlot() : choice)
  },

  start(choice) {
    if (choice === Auto) return simplexLight.start()
    // The order counts: wavelength, on, duty cycle. Auto has returned above and needs no entry in
    // WaveLengthMap.
    const command = [WaveLengthMap[choice]!, ON, Duty_Cycle_LS.DutyCycle]
    return logged(
      DeviceManagerProxy().writeLightSource(command),
      'Write Light Source Start Command: WaveLength, Start Command, Duty_Cycle',
      'Error While Write Light Source Start Command',
    )
  },

  stop(running) {
    // Follows what runs, not what is chosen, because the two modes stop by different commands.
    if (running === Auto) return simplexLight.stop()
    return logged(
      DeviceManagerProxy().writeStopLightSource(),
      'Write Light Source Stop Command: 0',
      'Error While Write Light Source Stop Command: 0',
    )
  },

  onChoice(choice) {
    store.dispatch({ type: 'AUTOMODE_LSPM', payload: choice === Auto })
    store.dispatch({ type: 'SET_SELECTED_WAVELENGTH_LS', payload: choice })
  },

  onRunning(running) {
    if (!CurrentSettingsInfo.demoMode) return
    // Both flags are written together, so at most one is true: '1310' gives true and false, Auto
    // false and true, null clears both.
    Mode.IsDemoLSON = running !== null && running !== Auto
    Mode.IsDemoSimplexLSON = running === Auto
  },
} satisfies Instrument

/** Begins with what was chosen last, as far as the connected tester has it. */
export function createLightSource(): InstrumentRun {
  const { lastselectedWaveLength_LS: last, autoModeLS_PM } = store.getState().autoConnectInfo
  const first = autoModeLS_PM ? Auto : firstSlot()
  // A last choice of '1550' is not offered by a multimode tester, so it gives way to '850', or to
  // Auto if that mode was on.
  const choice = isOffered(last) ? last : first
  lightSource.onChoice(choice)
  return new InstrumentRun(lightSource, choice)
}
