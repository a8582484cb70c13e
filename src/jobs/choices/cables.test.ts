/*
 * Checks which makers and cables a job is offered, and what a cable of another grade means for its
 * limit. Every test starts on a new in-memory platform, but rows that the repositories have read
 * outlast a test, so the order of the tests matters and tables are reloaded where their content
 * counts. The lookups take the job from CurrentProfile, which is why it is set before they are
 * called.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileLimit_Type, ProfileType } from '../../core/constants'
import { setCurrentProfile } from '../../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { AppCertificationNetWorkRepo } from '../../repositories/applicationRepos'
import { CablesRepo } from '../../repositories/cablesRepo'
import {
  findApplicationFor,
  findCableMakers,
  findCables,
  isSameCable,
  needsOtherLimit,
} from './cables'

const { MMF, SMF, ATF, LPCU, MPOF } = ProfileType

let phone: MemoryPlatform

beforeEach(() => {
  phone = useMemoryPlatform()
})

// It comes first, while there are none.
test('cables that could not be read when the app started are read once they can be', async () => {
  setCurrentProfile(copyTemplateJob(MMF)!)
  // With no rows in memory, findForJob reloads, the reading fails, the second lookup is empty too,
  // and the reason is thrown. After mockRestore the same call reads the table with success.
  const read = vi.spyOn(phone.assets, 'readText').mockRejectedValue(new Error('EIO'))
  await expect(findCableMakers()).rejects.toThrow('EIO')
  read.mockRestore()
  expect(await findCableMakers()).toEqual(['Generic MMF'])
})

const header =
  'Cable Name,Manufacturer Name,Cable Type,Refractive Index 1,Refractive Index 2,Performance Grade'

/**
 * The table is reloaded here because a lookup reads it anew only when it finds no rows at all.
 */
async function addCables(...makers: string[]): Promise<void> {
  const rows = makers.map(maker => `One,${maker},MMF,1.5,1.5,OM3`)
  await phone.files.write('Marvex/MASTER/Cable/own.csv', [header, ...rows].join('\n'))
  await CablesRepo.loadCable()
}

test('makers are listed by name, whatever the letter case, after the generic ones', async () => {
  setCurrentProfile(copyTemplateJob(MMF)!)
  // 'Not generic' has the word in the wrong place for /^generic/i, so it is sorted among the
  // ordinary makers.
  await addCables('zeta', 'Ömer', 'Alpha', 'GENERIC A', 'alpha', 'Oslo', 'Not generic')
  expect(await findCableMakers()).toEqual([
    ...['GENERIC A', 'Generic MMF'],
    ...['Alpha', 'alpha', 'Not generic', 'Ömer', 'Oslo', 'zeta'],
  ])
})

test.each([
  [MMF, ['Generic MMF']],
  [ATF, ['Generic MMF']],
  [SMF, ['Generic SMF']],
  [MPOF, ['Generic MMF', 'Generic SMF']],
  [LPCU, ['Generic']],
])('a job of type %s takes cables of %o, its own among them', async (type, makers) => {
  // Reading both tables again from the new platform drops the makers that the test before had
  // added.
  await Promise.all([CablesRepo.loadCable(), CablesRepo.loadCopperCable()])
  const job = copyTemplateJob(type)!
  setCurrentProfile(job)
  expect(await findCableMakers()).toEqual(makers)
  const cables = await findCables(job.Cable.Manufacture)
  // No match would mean that the job's own cable is not on offer; two, that maker, name and grade
  // do not tell cables apart.
  expect(cables.filter(cable => isSameCable(cable, job.Cable))).toHaveLength(1)
  // What it takes does not narrow what it can take next.
  setCurrentProfile({ ...job, Cable: cables[0]! })
  expect(await findCableMakers()).toEqual(makers)
})

const { Certification, LossBudget, AppCertification } = ProfileLimit_Type

// ' om4 ' is trimmed and put in capitals before it is compared, so it equals 'OM4'. An empty or
// undefined grade is unknown and fits, and a loss budget does not depend on the grade.
test.each([
  [Certification, 'OM4', 'OM1', true],
  [Certification, 'OM4', ' om4 ', false],
  [Certification, 'OM4', '', false],
  [Certification, undefined, 'CAT6A', false],
  [LossBudget, 'OM4', 'OM1', false],
  [AppCertification, 'OM4', 'OM1', true],
])('a %s limit for %s and a cable of grade "%s": another limit is needed, %s', (...facts) => {
  const [kind, Type, PerformanceGrade, isNeeded] = facts
  const { Limit, ProfileLimit } = copyTemplateJob(MMF)!
  const job = { Limit: { ...Limit, Type }, ProfileLimit: { ...ProfileLimit, Type: kind } }
  expect(needsOtherLimit(job, { PerformanceGrade })).toBe(isNeeded)
})

// The job's limit is for OM4, yet the search puts each application's own grade in its place, so
// OM1 finds 275. No application fits OS2, and a Certification limit is not searched for at all.
test.each([
  ['#1000BASE-SX#', AppCertification, 'OM1', 275],
  ['1000BASE-SX', AppCertification, 'OS2', undefined],
  ['1000BASE-SX', Certification, 'OM1', undefined],
])('a job for %s by %s and a cable of grade %s: up to %s m', async (Name, Type, grade, length) => {
  // findApplicationFor does not wait for anything, so the applications have to be read before it
  // is called.
  await AppCertificationNetWorkRepo.loadNetworkAppCer()
  const { Limit, ProfileLimit } = copyTemplateJob(MMF)!
  const job = {
    Limit: { ...Limit, Name, Standard: 'IEEE 802.3', Type: 'OM4' },
    ProfileLimit: { ...ProfileLimit, Type },
  }
  expect(findApplicationFor(job, { PerformanceGrade: grade })?.Length).toBe(length)
})
