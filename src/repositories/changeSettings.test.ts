import { expect, test, vi } from 'vitest'
import { ActionFileType, UnitOptions } from '../core/constants'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../core/current'
import { store } from '../core/store'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { StorageManager } from '../storage/storageManager'
import { changeSettings } from './changeSettings'

test('the settings that were changed last are kept, however long a write takes', async () => {
  const { files } = useMemoryPlatform()
  const { write } = files
  let finish = () => {}
  files.write = async (...file) => {
    files.write = write
    await new Promise<void>(resolve => (finish = resolve))
    return write(...file)
  }
  changeSettings({ unitValue: UnitOptions.FEET })
  changeSettings({ unitValue: UnitOptions.METER })
  await new Promise(resolve => setTimeout(resolve))
  finish()
  const readUnit = async () =>
    (await new StorageManager().readIfSound(ActionFileType.SETTINGS, {}))?.unitValue
  await vi.waitFor(async () => expect(await readUnit()).toBe(UnitOptions.METER))
})

test('switches of the maker’s bench hold until the app ends, whatever is changed beside them', async () => {
  useMemoryPlatform()
  setCurrentSettingsInfo({ lspmDebug: true, lengthEquationCorrectionDebug: false })
  changeSettings({ isPowerUsingTemperature: false })
  expect(CurrentSettingsInfo).toMatchObject({
    lspmDebug: true,
    lengthEquationCorrectionDebug: false,
    isPowerUsingTemperature: false,
  })
  const kept = { lengthEquationCorrectionDebug: true, isPowerUsingTemperature: false }
  const inStore = store.getState().settingInfo.currentSettingInfo
  expect(inStore).toMatchObject(kept)
  expect(inStore.lspmDebug).toBeUndefined()
  const readFile = () => new StorageManager().readIfSound(ActionFileType.SETTINGS, {})
  await vi.waitFor(async () => expect(await readFile()).toMatchObject(kept))
  expect(await readFile()).not.toHaveProperty('lspmDebug')
})
