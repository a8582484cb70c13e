import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../core/constants'
import { deepCopy } from '../core/json'
import type { LimitModel } from '../core/records'
import { LimitRepo } from '../repositories/limitRepo'
import {
  applyDefaultFiberCertificationLimits,
  copyTemplateJob,
  DefaultProfiles,
  initializeDefaultFiberLimits,
} from './templateJobs'

const { FiberSMProfile, FiberMMProfile, FiberATProfile, CopperProfile, FiberMPOProfile } =
  DefaultProfiles

let shipped: LimitModel[]

beforeEach(async () => {
  shipped = await LimitRepo.getCertificationMasterData()
})

const automotive = (limit: LimitModel) =>
  limit.Name === 'TIA-568-C.3 MultiMode STD Grade' && limit.Type === 'OM4'

test.each([
  ['is missing', (limits: LimitModel[]) => limits.filter(limit => !automotive(limit))],
  [
    'has a blank loss',
    (limits: LimitModel[]) =>
      limits.map(limit => (automotive(limit) ? { ...limit, SpliceLoss: '0.3' } : limit)),
  ],
  [
    'has a negative loss',
    (limits: LimitModel[]) =>
      limits.map(limit => (automotive(limit) ? { ...limit, LongLoss: -1 } : limit)),
  ],
])('no template gets a limit when the row of one %s', (_, spoil) => {
  const before = deepCopy(DefaultProfiles)
  expect(() => applyDefaultFiberCertificationLimits(spoil(shipped))).toThrow(
    'Missing or invalid default certification limit: TIA-568-C.3 MultiMode STD Grade (OM4)',
  )
  expect(deepCopy(DefaultProfiles)).toEqual(before)
})

test('the fiber templates take their losses from the shipped limits of their grade', async () => {
  const copper = deepCopy(CopperProfile)
  await initializeDefaultFiberLimits()
  const losses = [FiberMMProfile, FiberSMProfile, FiberATProfile, FiberMPOProfile].map(
    ({ Limit }) => [Limit.ProfileType, Limit.Type, Limit.EndAdapterLoss, Limit.ShortLoss],
  )
  expect(losses).toEqual([
    ['MMF', 'OM4', 0.5, 3],
    ['SMF', 'OS2', 0.75, 1],
    ['MMF', 'OM4', 0.75, 3.5],
    ['MPOF', 'OS2', 0.75, 1],
  ])
  expect(deepCopy(CopperProfile)).toEqual(copper)
})

test('the members of a template stand in the order of the job files', () => {
  expect(Object.keys(CopperProfile).join()).toBe(
    'IsSimplex,Id,jobModificationTime,ProfileName,ProfileType,Operator,OperatorDetails,TestOption,' +
      'Project,LabelScheme,Cable,Connector,Limit,IsLocal,LastSyncedOn,OrganizationId,IsLock,' +
      'ProjectId,createdBy,companyLogoURI,LengthConstants',
  )
  expect(Object.keys(FiberMPOProfile).join()).toBe(
    'IsSimplex,Id,jobModificationTime,ProfileName,ProfileType,ProfileId,Operator,OperatorDetails,' +
      'Configuration,JumperMethod,TestOption,TestOptionDetails,Project,LabelScheme,Cable,Connector,' +
      'Limit,ProfileLimit,adapterType,fiberCount,polarityType,wiremapConfiguration,customWiremap,' +
      'learnConfigurationSupported,IsLocal,LastSyncedOn,OrganizationId,IsLock,ProjectId,createdBy,' +
      'companyLogoURI',
  )
  expect('ProfileId' in FiberSMProfile).toBe(false)
})

test('a new job is a copy of its type, and changing it leaves the template alone', () => {
  const job = copyTemplateJob(ProfileType.LCU)!
  expect(job.ProfileType).toBe(ProfileType.LPCU)
  job.Limit.Length = '1'
  expect(copyTemplateJob(ProfileType.LPCU)!.Limit.Length).toBe('120')
  expect(copyTemplateJob(ProfileType.CUPOE)).toBeUndefined()
})
