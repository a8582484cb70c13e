import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType } from '../core/constants'
import { deepCopy } from '../core/json'
import { Name } from '../core/names'
import type { LimitModel, ProjectProfileModel } from '../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { StorageManager } from '../storage/storageManager'
import { migrateStoredDefaultCopperLimits, migrateStoredDefaultFiberLimits } from './limitUpgrade'
import { DefaultProfiles, initializeDefaultFiberLimits } from './templateJobs'

const { CopperProfile, FiberATProfile, FiberMMProfile, FiberSMProfile } = DefaultProfiles

const oldLosses = {
  EndAdapterLoss: 0.75,
  AdapterLoss: '0.75',
  SpliceLoss: 0.3,
  LongLoss: 1,
  ShortLoss: '1',
}
const oldSingleMode = { Type: 'OS1', ...oldLosses }
const oldAutomotive = { Type: 'OM1', ...oldLosses, LongLoss: 1.5, ShortLoss: 3.5 }

const pathOf = ({ ProfileName }: ProjectProfileModel) => ({
  ProjectName: Name.DefaultProjectName,
  ProfileName,
})

const storage = new StorageManager()
let phone: MemoryPlatform

async function storeWithLimit(template: ProjectProfileModel, limit: Partial<LimitModel>) {
  const job = deepCopy(template)
  Object.assign(job.Limit, limit)
  await storage.writeFile({ ...job, ModifiedOn: 1 }, ActionFileType.JOBSETTING, pathOf(job), true)
}

const read = (template: ProjectProfileModel): Promise<ProjectProfileModel> =>
  storage.readFile(ActionFileType.JOBSETTING, pathOf(template))

beforeEach(async () => {
  phone = useMemoryPlatform()
  await initializeDefaultFiberLimits()
})

describe('the default copper job', () => {
  test.each([
    ['both old values', { Length: '400', Resistance: '50' }, { Length: '120', Resistance: '25' }],
    ['an old length', { Length: '399.9', Resistance: '40' }, { Length: '120', Resistance: '40' }],
  ])('gets the limits of today for %s', async (_, stored, expected) => {
    await storeWithLimit(CopperProfile, stored)
    await migrateStoredDefaultCopperLimits(storage)
    expect((await read(CopperProfile)).Limit).toMatchObject(expected)
  })

  test('is not written when the user changed its limits', async () => {
    await storeWithLimit(CopperProfile, { Length: '400.5', Resistance: '50.1' })
    await migrateStoredDefaultCopperLimits(storage)
    expect((await read(CopperProfile)).ModifiedOn).toBe(1)
  })
})

describe('the default fiber jobs', () => {
  test('get the limits of today in place of the old ones', async () => {
    await storeWithLimit(FiberSMProfile, oldSingleMode)
    await storeWithLimit(FiberATProfile, oldAutomotive)
    await migrateStoredDefaultFiberLimits(storage)
    expect((await read(FiberSMProfile)).Limit).toEqual(deepCopy(FiberSMProfile.Limit))
    expect((await read(FiberATProfile)).Limit).toEqual(deepCopy(FiberATProfile.Limit))
  })

  test.each([
    ['a changed loss', FiberSMProfile, { ...oldSingleMode, LongLoss: 0.8 }],
    ['a blank loss', FiberSMProfile, { ...oldSingleMode, ShortLoss: ' ' }],
    ['another standard', FiberSMProfile, { ...oldSingleMode, Standard: 'ISO' }],
    ["another default job's limit", FiberMMProfile, { ...FiberATProfile.Limit, ...oldAutomotive }],
  ])('keep %s, and the next job is migrated all the same', async (_, template, limit) => {
    await storeWithLimit(template, limit)
    await storeWithLimit(FiberATProfile, oldAutomotive)
    await migrateStoredDefaultFiberLimits(storage)
    expect((await read(template)).ModifiedOn).toBe(1)
    expect((await read(FiberATProfile)).Limit.Type).toBe('OM4')
  })

  test('are migrated although the first of them is broken', async () => {
    await storeWithLimit(FiberATProfile, oldAutomotive)
    const { ProjectName, ProfileName } = pathOf(FiberMMProfile)
    await phone.files.write(`Marvex/Projects/${ProjectName}/${ProfileName}/jobsettings.json`, '{')
    await expect(migrateStoredDefaultFiberLimits(storage)).rejects.toThrow(SyntaxError)
    expect((await read(FiberATProfile)).Limit.Type).toBe('OM4')
  })

  test('may all be missing', async () => {
    await expect(migrateStoredDefaultFiberLimits(storage)).resolves.toBeUndefined()
    await expect(migrateStoredDefaultCopperLimits(storage)).resolves.toBeUndefined()
  })
})
