/*
 * Takes loadKey through its whole course, from the picked file to the user's new record and the
 * first sync, with a platform in memory and a fake cloud. Each test puts a list of users into the
 * shared folder or leaves it out, makes a key from what the cloud gives a member, and loads it.
 * The results are read from CurrentUser, from the phone's files and from the cloud's tree. `phone`
 * and `cloud` are shared by the helpers and set anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { ProjectRepo } from '../../repositories/projectRepo'
import { listAside } from '../../repositories/queueLog'
import { TriggerManager } from '../../repositories/syncState'
import { readUsers } from '../../storage/usersFile'
import { FakeCloud } from '../../sync/drives/standIns/fakeCloud'
import { endSession } from '../../sync/organisation/session'
import { syncNow } from '../../sync/syncService'
import { signInMember } from '../signIn/memberSignIn'
import type { Drive } from '../signIn/ownerSignIn'
import { type KeyOrder, makeKeyFile } from './keyFile'
import { type KeyQuestions, loadKey } from './loadKey'

const { GOOGLE_DRIVE, ONE_DRIVE } = CloudStorageType
const drives = [GOOGLE_DRIVE, ONE_DRIVE] as const
const ann = 'ann@marvex.example'
/**
 * A signal that nobody aborts, for loads that run to their end.
 */
const never = new AbortController().signal
/**
 * Answers each question with a no: without a code loadKey ends in 'givenUp', and projects left
 * from another folder stay behind.
 */
const giveUp: KeyQuestions = { askCode: async () => undefined, areProjectsOf: async () => false }

let phone: MemoryPlatform
let cloud: FakeCloud

/**
 * The organisation is called "Fiber & Co" here but "Fiber" in the keys of makeKey, so a test can
 * tell which of the two names was taken.
 */
const listAs = (role: Role, ...emails: string[]) => {
  const Users = emails.map(email => ({ name: email, email, role }))
  const text = JSON.stringify({ Data: { OrganizationName: 'Fiber & Co', Users } })
  return cloud.tree.add({ name: 'Users.json', parent: cloud.folder.id, owner: cloud.owner, text })
}

const listUsers = (...emails: string[]) => listAs(Role.VIEWER, ...emails)

/** Makes a job in a project, as the app does when there is none of that name. */
function makeJob(ProjectName: string, ProfileName: string) {
  const job = copyTemplateJob('MMF')!
  const Project = { ...job.Project, Name: ProjectName }
  return ProfileRepo.createProfile({ ...job, ProfileName, Project }, false, { isQueued: true })
}

const listJobs = () => Object.keys(cloud.texts()).filter(path => path.endsWith('jobsettings.json'))

/**
 * Whatever `order` holds replaces the defaults, the end in a minute included. The result is a
 * File, as loadKey reads size, name, type and text from one.
 */
function makeKey(drive: Drive, order: Partial<KeyOrder> = {}): File {
  const sharer = { ...cloud.member(drive), organizationName: 'Fiber' }
  const recipient = { email: ann, role: Role.MANAGER }
  const ExpiryTime = Date.now() + 60_000
  const { name, text } = makeKeyFile({ sharer, recipient, ExpiryTime, ...order })
  return new File([text], name, { type: 'application/json' })
}

// The member signs in for OneDrive and with a capital letter. A key for Google Drive therefore has
// to replace the drive, and the address has to match the key and the list whatever its case.
beforeEach(async () => {
  phone = useMemoryPlatform()
  cloud = new FakeCloud()
  phone.http.server = cloud.serve
  await endSession()
  await signInMember(ONE_DRIVE, 'Ann@marvex.example')
})

test.each(drives)('a key for %s lets its member in', async drive => {
  listUsers('bob@marvex.example', 'Ann@Marvex.example')
  expect(await loadKey(makeKey(drive), giveUp, never)).toBe('loaded')
  // The name comes from the list in the cloud, which goes before the one in the key.
  expect(CurrentUser).toMatchObject({
    Email: ann,
    role: Role.MANAGER,
    cloudStorageType: drive,
    sharedfodlerurl: cloud.folder.id,
    organizationName: 'Fiber & Co',
  })
  expect(TriggerManager.syncEnabled).toBe(true)
  expect((await readUsers()).map(({ email }) => email)).toEqual(['bob@marvex.example', ann])
  expect(await phone.files.exists('Marvex/QueueLogs')).toBe(false)
})

// A missing list and a list without him end alike, as findMember answers undefined for both. A
// broken list throws something other than a CloudError, so it gets the general text.
test.each<[string, () => unknown, RegExp]>([
  ['no network', () => (cloud.disturb = () => 'offline'), /^No Internet Connection/],
  ['a failing drive', () => (cloud.disturb = () => 'failing'), /^Something went wrong/],
  ['a broken list', () => (listUsers(ann).text = '{"Data":'), /^Something went wrong/],
  ['no list', () => {}, /^You are not in user list/],
  ['a list without him', () => listUsers('bob@marvex.example'), /^You are not in user list/],
  ['a folder that is closed to him', () => cloud.folder.roles.clear(), /^You are not authorized/],
  ['a deleted account', () => cloud.signIn.removeServiceAccount(cloud.serviceAccount), /^Invalid/],
])('with %s nothing changes, and he hears why', async (_, arrange, text) => {
  // The key is made before the cloud is disturbed, so the key itself is good and the failure comes
  // from the cloud.
  const key = makeKey(GOOGLE_DRIVE)
  arrange()
  const before = CurrentUser
  expect(await loadKey(key, giveUp, never)).toMatchObject({ text: expect.stringMatching(text) })
  // Compares identity: the user's record must not even be replaced by an equal one. loadKey calls
  // keepUser after all that can turn him away.
  expect(CurrentUser).toBe(before)
  expect(await readUsers()).toEqual([])
  expect(TriggerManager.syncEnabled).toBe(false)
})

test('a key that opens nothing is refused before anybody is asked', async () => {
  const load = (file: File) => loadKey(file, giveUp, never)
  const another = makeKey(GOOGLE_DRIVE, {
    recipient: { email: 'bob@x.example', role: Role.VIEWER },
  })
  expect(await load(another)).toEqual({ text: expect.stringMatching(/^Invalid Access Key/) })
  // An end at this very moment is over by the time the key is read, since the end must lie ahead
  // of the clock.
  const spent = makeKey(GOOGLE_DRIVE, { ExpiryTime: Date.now() })
  expect(await load(spent)).toEqual({ text: expect.stringMatching(/^Invalid Access Key/) })
  const picture = new File(['x'], 'a.png', { type: 'image/png' })
  expect(await load(picture)).toMatchObject({
    title: 'Alert',
    text: expect.stringMatching(/outdated/),
  })
  // Each of the three files is refused from its own content, before findMember would ask the cloud
  // for a token or the list.
  expect(cloud.requests).toEqual([])
})

test('an owner comes in with his six digits', async () => {
  listUsers(ann)
  const recipient = { email: ann, role: Role.SUPER_USER }
  const key = makeKey(GOOGLE_DRIVE, { recipient, code: '604172' })
  expect(await loadKey(key, giveUp, never)).toBe('givenUp')
  // `find` gives undefined for a wrong code instead of throwing, so whoever asks can try again:
  // 604171 opens nothing, then 604172 does.
  const askCode: KeyQuestions['askCode'] = async find => find('604171') ?? find('604172')
  expect(await loadKey(key, { ...giveUp, askCode }, never)).toBe('loaded')
  expect(CurrentUser.role).toBe(Role.SUPER_USER)
})

test('who comes back to a phone has what he has made there in the cloud soon, and nobody else does', async () => {
  const bob = 'bob@marvex.example'
  listUsers(ann, bob)
  const { folder, tree } = cloud
  const tower = cloud.addFolder(tree.at(folder, 'Projects')!, 'Tower')
  const Users = { [ann]: 'OPERATOR', [bob]: 'OPERATOR' }
  const settings = { projectId: 'tower', createdBy: cloud.owner, Users }
  const text = JSON.stringify({ Version: 1, Type: 'Project', Data: settings })
  tree.add({ name: 'projectsettings.json', parent: tower.id, owner: cloud.owner, text })
  const keyOf = (email: string) =>
    makeKey(GOOGLE_DRIVE, { recipient: { email, role: Role.VIEWER } })
  // One key serves for all three of her visits; loading it does not use it up.
  const annsKey = keyOf(ann)
  const sync = async (key: File) => {
    expect(await loadKey(key, giveUp, never)).toBe('loaded')
    expect(await syncNow()).toBe('done')
  }

  await sync(annsKey)
  // The session ends before any sync, so this job is still waiting on the phone when the next
  // member signs in.
  await makeJob('Tower', 'With key')
  await endSession()
  await signInMember(GOOGLE_DRIVE, bob)
  await sync(keyOf(bob))
  // Bob's sync is done and yet Ann's waiting job has not gone up: it must not reach the cloud
  // under his name.
  expect(listJobs()).toEqual([])

  await endSession()
  await signInMember(GOOGLE_DRIVE, ann)
  // Made after signing in but before the key is loaded. loadKey has stampCreators run before
  // startSync, or the sync would take this job for somebody else's.
  await makeJob('Tower', 'Without')
  await sync(annsKey)
  expect(listJobs()).toHaveLength(2)

  // At once again: nothing has changed in the cloud meanwhile.
  await endSession()
  await signInMember(GOOGLE_DRIVE, ann)
  await makeJob('Tower', 'Third')
  await sync(annsKey)
  expect(listJobs()).toHaveLength(3)
})

test.each([
  ['comes along', true],
  ['stays where it is', false],
])('what a manager has made for a folder that took nothing %s', async (_, areTheirs) => {
  cloud.serviceAccountsHaveQuota = false
  // He has to be a manager, since loadKey looks for projects left behind for managers alone.
  listAs(Role.MANAGER, ann)
  expect(await loadKey(makeKey(GOOGLE_DRIVE), giveUp, never)).toBe('loaded')
  await ProjectRepo.createProject({ Name: 'Tower' }, {}, { isQueued: true })
  await makeJob('Tower', 'Riser')
  // The accounts have no quota, so the sync finds no room and the project and its job stay on the
  // phone.
  expect(await syncNow()).toBe('full')
  await endSession()

  // The owner has followed the advice of the app.
  cloud = new FakeCloud({ isInSharedDrive: true })
  // Still no quota of their own; this time the folder lies in a shared drive, and the sync gets
  // through.
  cloud.serviceAccountsHaveQuota = false
  // The phone would go on talking to the first cloud without this.
  phone.http.server = cloud.serve
  listAs(Role.MANAGER, ann)
  await signInMember(GOOGLE_DRIVE, ann)
  const areProjectsOf = vi.fn(async () => areTheirs)
  const key = makeKey(GOOGLE_DRIVE)
  expect(await loadKey(key, { ...giveUp, areProjectsOf }, never)).toBe('loaded')
  // He is asked once, about all projects together, and with the name from the new organisation's
  // list.
  expect(areProjectsOf.mock.calls).toEqual([['Fiber & Co', ['Tower']]])
  expect(await syncNow()).toBe('done')
  expect(listJobs()).toEqual(areTheirs ? ['Projects/Tower/Riser/jobsettings.json'] : [])
  // If he says no, what was made for the other folder is neither uploaded nor dropped: two entries
  // are set aside.
  expect(await listAside()).toHaveLength(areTheirs ? 0 : 2)
})

test('a browser says why it cannot use a key for OneDrive', async () => {
  listUsers(ann)
  const key = makeKey(ONE_DRIVE)
  // The key still holds its token, so loadKey gets past its check for a missing one and fails at
  // the renewal. In a browser that failure has a text of its own.
  cloud.signIn.refreshTokens.clear()
  phone.device.system = 'web'
  expect(await loadKey(key, giveUp, never)).toMatchObject({
    text: expect.stringMatching(/only in the app on a phone/),
  })
})
