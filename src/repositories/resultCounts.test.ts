import { beforeEach, expect, test } from 'vitest'
import { ActionFileType } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { StorageManager } from '../storage/storageManager'
import { findLabel, readResultNames } from './resultCounts'
import { generateFileName } from './resultNames'

const labels = ['A-1', 'A-1-1', 'A-10', '03', 'Rack 1.5', 'Lobby', '']

test.each([
  ['A-1', 'A-1'],
  ['A-1-1', 'A-1-1'],
  ['A-1-2', 'A-1'],
  ['A-10', 'A-10'],
  ['A-10-B', 'A-10'],
  ['A-12', undefined],
  ['A-1-10', 'A-1'],
  ['03-A', '03'],
  ['031', undefined],
  ['Rack 1.50', undefined],
  ['Lobby 2', 'Lobby'],
  ['lobby', undefined],
  ['', undefined],
])('a result of "%s" belongs to the label %o', (name, label) => {
  expect(findLabel(new Set(labels), name)).toBe(label)
})

beforeEach(() => void useMemoryPlatform())

test('a second reading has the results that are new, and not those that are gone', async () => {
  const job = { ProjectName: 'Tower', ProfileName: 'Riser' }
  const read = async () => (await readResultNames(job)).map(({ LabelName }) => LabelName)
  expect(await read()).toEqual([])
  const storage = new StorageManager()
  const ID = generateFileName({ label: 'Rack 1/2' })
  const result = { ID, ProjectProfileDetail: CurrentProfile }
  await storage.writeFile(result, ActionFileType.TESTRESULT, job)
  expect(await read()).toEqual(['Rack 1/2'])
  await storage.deleteFileOrFolder(ActionFileType.TESTRESULT, { ...job, TestResultName: ID })
  expect(await read()).toEqual([])
})
