/*
 * Label schemes and the settings are written through their repositories to a platform in memory,
 * then read back through the repository or as the raw file. Each test starts with a new platform,
 * so no file passes from one to the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { LabelInfo } from '../core/current'
import { DefaultSettingsInfo } from '../core/defaultSettings'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { LabelsRepo } from './labelsRepo'
import { SettingRepo } from './settingRepo'

let platform: MemoryPlatform

beforeEach(() => {
  platform = useMemoryPlatform()
})

test('saved label schemes are listed under their names, whatever these contain', async () => {
  expect(await LabelsRepo.getAllLable()).toEqual([])
  for (const Name of ['Rack 1.5', 'A/B: "C"', 'x.json']) {
    await LabelsRepo.createLabels({ ...LabelInfo, Name, DataArray: ['X'] })
  }
  // The same name again replaces the scheme, so three remain, not four.
  await LabelsRepo.createLabels({ ...LabelInfo, Name: 'x.json', End: 'A-0002' })
  const schemes = await LabelsRepo.getAllLable()
  expect(schemes.map(({ Name, End }) => [Name, End])).toEqual([
    ['A/B: "C"', 'A-5000'],
    ['Rack 1.5', 'A-5000'],
    ['x.json', 'A-0002'],
  ])
  // `DataArray` was stored, but the listing picks six fields and leaves it out.
  expect(Object.keys(schemes[0]!)).not.toContain('DataArray')
  await expect(LabelsRepo.createLabels({ ...LabelInfo, Name: '' })).rejects.toBeDefined()
  // A file that is no JSON is passed over and doesn't spoil the list.
  await platform.files.write('Marvex/Labels/Broken.json', '{')
  expect(await LabelsRepo.getAllLable()).toEqual(schemes)
})

test('the settings file holds the settings in their order', async () => {
  await SettingRepo.WriteSettingFile(DefaultSettingsInfo)
  // Compared as text, because `toEqual` on objects would overlook the order of the keys.
  expect(await platform.files.readText('Marvex/.settings.json')).toBe(
    '{"Version":1,"Type":"Settings","Data":{"autoSave":"NONE","autoStartTest":false,' +
      '"unitValue":"METER","demoMode":false,"autoSync":true,"includeTestResultsInSync":false,' +
      '"localization":"ENGLISH","isSound":true,"isAutoConnect":false,' +
      '"lengthEquationCorrectionDebug":true,"isPowerUsingTemperature":true,' +
      '"testResultFilter":"Date"}}',
  )
})
