/*
 * Checks how direction and wavelength settings become the loss shown at either end: true for both
 * wavelengths, a one-item list for a single one, false for none.
 */
import { expect, test } from 'vitest'
import { initialWiremapDisplaySettings } from '../../core/state/mpoWiremapDisplay'
import { getWireDetailConfigFromDisplaySettings } from './wireValues'

test.each([
  [{}, true, true],
  [{ showLoss: false }, false, false],
  [{ direction: 'REMOTE_TO_MAIN', wavelengths: 'W2' }, false, ['W2']],
  [{ direction: 'MAIN_TO_REMOTE', wavelengths: 'W1' }, ['W1'], false],
] as const)('wiremap display %j shows main %j and remote %j', (changes, main, remote) => {
  // The empty change in the first row therefore pins what the initial settings show.
  const settings = { ...initialWiremapDisplaySettings, ...changes }
  expect(getWireDetailConfigFromDisplaySettings(settings)).toEqual({
    showDelay: true,
    showLength: true,
    showFields: true,
    showMainLoss: main,
    showRemoteLoss: remote,
  })
})
