/*
 * Runs the job actions and takeUpJob against an in-memory phone and checks three things: what is
 * stored, what is queued for the cloud and which job is in use. Each test starts with the project
 * Tower and its job Floor, which is in use. Several tests compare the whole storage before and
 * after a refused or failed action, so a stray write anywhere would show. The last group also
 * connects a tester with prepared answers, since these decide whether another job may be taken up.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { DeviceConfigurationType, ProfileType } from '../../core/constants'
import { setCurrentDeviceInfo, setCurrentUser } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { DeviceInfoModel } from '../../core/records'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll } from '../../platform/standIns/watchedFiles'
import { createDefaultData } from '../../projects/defaultData'
import { ProfileRepo } from '../../repositories/profileRepo'
import { ProjectRepo } from '../../repositories/projectRepo'
import { addJob, copyJob, findNameFault, renameJob, throwAway } from './jobActions'
import { takeUpJob } from './openJob'

const floor = { ProjectName: 'Tower', ProfileName: 'Floor' }
const read = (name: string) => ProfileRepo.getProjectProfile('Tower', name)
const current = () => [CurrentProfile.Project.Name, CurrentProfile.ProfileName]
let phone: MemoryPlatform

// The order matters: the project must be there before its job, and the job before it is taken up.
// The new DeviceInfoModel also undoes the connected one that the last group sets.
beforeEach(async () => {
  phone = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  setCurrentDeviceInfo(new DeviceInfoModel())
  await createDefaultData()
  await ProjectRepo.createProject({ Name: 'Tower' })
  await addJob(floor, ProfileType.SMF)
  await takeUpJob(floor)
})

// 'floor' is free beside 'Floor', so names are compared with their case. 'Local Default' is free
// as well, being the name of a project and not of a job in Tower.
test.each([
  ['Floor', 'taken'],
  ['floor', undefined],
  ['Local Default', undefined],
  ['', 'invalid'],
  ['a/b', 'invalid'],
  ['x $&deleted_y', 'invalid'],
])('a job called %j is %s, and only then not made', async (ProfileName, fault) => {
  const before = await readAll(phone.files)
  expect(await findNameFault({ ...floor, ProfileName })).toBe(fault)
  expect(await addJob({ ...floor, ProfileName }, ProfileType.LPCU)).toBe(fault)
  // With a fault the storage must be the same as before, byte for byte of what readAll returns.
  // Without one the type LPCU proves that the new job was written, as Floor itself is SMF.
  if (fault) expect(await readAll(phone.files)).toEqual(before)
  else expect(await read(ProfileName)).toMatchObject({ ProfileType: ProfileType.LPCU })
})

test('a new job belongs to the user who makes it, and goes to the cloud', async () => {
  // Set after the common set-up, so Tower and Floor were made by a phone user and Roof is the
  // first job made by this one.
  setCurrentUser({ isLocal: false, Email: 'ann@example.com', sharedfodlerurl: 'id' })
  await addJob({ ...floor, ProfileName: 'Roof' }, ProfileType.MMF)
  expect(await read('Roof')).toMatchObject({
    Operator: 'ann@example.com (ann@example.com)',
    OperatorDetails: { userName: 'ann@example.com', email: 'ann@example.com' },
    createdBy: 'ann@example.com',
    Project: { Name: 'Tower' },
  })
  const queue = Object.values(await readAll(phone.files, 'Marvex/QueueLogs'))
  expect(queue.at(-1)).toContain('Projects/Tower/Roof/jobsettings.json')
})

test('a job that has lost its record is copied as it was', async () => {
  // copyJob restores the record of Floor before it copies; without that step there would be no
  // record to take the type SMF from.
  await phone.files.remove('Marvex/Projects/Tower/Floor/jobsettings.json')
  await copyJob(floor, 'Roof', false, {})
  expect(await read('Roof')).toMatchObject({ ProfileType: ProfileType.SMF })
})

describe('a rename', () => {
  test('takes the job in use along, and leaves one of its name in another project', async () => {
    await renameJob(floor, 'Roof')
    expect(current()).toEqual(['Tower', 'Roof'])
    await ProjectRepo.createProject({ Name: 'Annex' })
    const other = { ProjectName: 'Annex', ProfileName: 'Roof' }
    // Has the name of the job in use, but in Annex. Following a rename by job name alone would
    // turn Tower, Roof into Cellar.
    await addJob(other, ProfileType.SMF)
    await renameJob(other, 'Cellar')
    expect(current()).toEqual(['Tower', 'Roof'])
  })

  test('of a job that is gone fails: the cloud hears nothing, and the job in use stays', async () => {
    await ProfileRepo.deleteWithID(['Floor'], 'Tower')
    // Read after the deletion, so whatever the deletion wrote is part of the comparison and the
    // failed rename has to add nothing to it.
    const before = await readAll(phone.files)
    await expect(renameJob(floor, 'Roof')).rejects.toThrow('There is no Tower, Floor')
    expect([current(), await readAll(phone.files)]).toEqual([['Tower', 'Floor'], before])
  })
})

test('the job in use is not thrown away, also when a tester brings it meanwhile', async () => {
  await addJob({ ...floor, ProfileName: 'Roof' }, ProfileType.SMF)
  const roof = await read('Roof')
  // Not awaited: the job becomes current while the deletion is under way. A check made just at the
  // start would find Floor in use and let Roof go.
  const deletion = throwAway({ ...floor, ProfileName: 'Roof' })
  setCurrentProfile(roof)
  await expect(deletion).rejects.toThrow('in use')
  // Floor can go now, because Roof has taken its place as the job in use.
  await throwAway(floor)
  expect(await phone.files.list('Marvex/RecycleBin/Tower')).toMatchObject([
    { name: 'Floor' },
    { name: 'projectsettings.json' },
  ])
})

describe('before another job is taken up', () => {
  const copper = { ProjectName: 'Local Default', ProfileName: 'Copper Test' }
  const light = 'read 6600/6644'
  const meter = 'read 6600/6645'

  beforeEach(async () => {
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true }))
    await DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
  })

  // Each row gives the answer to the light read, the answer to the meter read and the expected
  // problem; an Error makes that read fail. With [1, 1] and [0, 0] the job is refused as
  // simplexRuns. A failed light read does not hide what the meter says, and a tester that answers
  // neither read does not stop the job.
  test.each([
    ['sends light through a single fiber', [1, 1], [0, 0], 'simplexRuns'],
    ['measures a single fiber', [0, 0], [1, 3], 'simplexRuns'],
    ['does so without a word about its light', new Error('dead'), [1, 3], 'simplexRuns'],
    ['does neither', [0, 0], [0, 0], undefined],
    ['is silent', new Error('dead'), new Error('dead'), undefined],
  ])('the tester is asked: one that %s', async (_, lightState, meterState, problem) => {
    phone.ble.respond(light, lightState)
    phone.ble.respond(meter, meterState)
    expect(await takeUpJob(copper)).toBe(problem)
    // A refusal must leave the job in use as it was: Tower, Floor stays unless there is no
    // problem.
    expect(current()).toEqual(problem ? ['Tower', 'Floor'] : ['Local Default', 'Copper Test'])
  })

  test('a tester that answers late does not bring a job back after another was chosen', async () => {
    const job = await read('Floor')
    // Floor is stored again as a job for single fibers, the kind that the next test shows can be
    // taken up whatever the tester is running.
    await ProfileRepo.createProfile({ ...job, Configuration: DeviceConfigurationType.SIMPLEX })
    phone.ble.respond(light, [0, 0])
    phone.ble.respond(meter, [0, 0])
    // Started first and awaited last, so its answers arrive after Floor has been chosen. If it
    // still took effect, Local Default, Copper Test would be current at the end.
    const late = takeUpJob(copper)
    await takeUpJob(floor)
    await late
    expect(current()).toEqual(['Tower', 'Floor'])
  })

  test('a job for single fibers goes along with one that measures such', async () => {
    // The same answer that stops Copper Test in the table above.
    phone.ble.respond(light, [1, 1])
    const job = await read('Floor')
    await ProfileRepo.createProfile({ ...job, Configuration: DeviceConfigurationType.SIMPLEX })
    expect(await takeUpJob(floor)).toBeUndefined()
  })
})
