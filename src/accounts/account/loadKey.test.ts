/*
 * Runs `loadKey` against a phone in memory and a fake cloud, and looks at what it returns and what
 * it leaves behind in `CurrentUser`, the users file and the sync switch. The outcome is 'loaded',
 * 'givenUp' or an object with a text for the user. `beforeEach` makes phone and cloud anew and
 * signs a member in; each test then lists users, makes a key and loads it.
 */
import { beforeEach, expect, test } from 'vitest'
import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { TriggerManager } from '../../repositories/syncState'
import { readUsers } from '../../storage/usersFile'
import { FakeCloud } from '../../sync/drives/standIns/fakeCloud'
import { type KeyOrder, makeKeyFile } from '../../sync/organisation/keyFile'
import { endSession } from '../../sync/organisation/session'
import { syncNow } from '../../sync/syncService'
import { signInMember } from '../signIn/memberSignIn'
import type { Drive } from '../signIn/ownerSignIn'
import { type AskCode, loadKey } from './loadKey'

const { GOOGLE_DRIVE, ONE_DRIVE } = CloudStorageType
const drives = [GOOGLE_DRIVE, ONE_DRIVE] as const
const ann = 'ann@marvex.example'
/**
 * A signal that nobody aborts, for tests in which the loading isn't cancelled.
 */
const never = new AbortController().signal
/**
 * Answers the question for digits as somebody who closes the dialog.
 */
const giveUp: AskCode = async () => undefined

let phone: MemoryPlatform
let cloud: FakeCloud

/**
 * Returns the file in the fake drive, so that a test can spoil its text afterwards, as the broken
 * list does.
 */
const listUsers = (...emails: string[]) => {
  const Users = emails.map(email => ({ name: email, email, role: Role.VIEWER }))
  const text = JSON.stringify({ Data: { OrganizationName: 'Fiber & Co', Users } })
  return cloud.tree.add({ name: 'Users.json', parent: cloud.folder.id, owner: cloud.owner, text })
}

/**
 * Makes a manager's key for `ann` that ends in a minute. `order` is spread last, so a test
 * replaces just the parts it names. The organisation is called 'Fiber' here but 'Fiber & Co' in
 * the list, which shows whose name is taken.
 */
function makeKey(drive: Drive, order: Partial<KeyOrder> = {}): File {
  const sharer = { ...cloud.member(drive), organizationName: 'Fiber' }
  const recipient = { email: ann, role: Role.MANAGER }
  const ExpiryTime = Date.now() + 60_000
  const { name, text } = makeKeyFile({ sharer, recipient, ExpiryTime, ...order })
  return new File([text], name, { type: 'application/json' })
}

beforeEach(async () => {
  phone = useMemoryPlatform()
  cloud = new FakeCloud()
  phone.http.server = cloud.serve
  // Ends what the test before has left signed in, as `CurrentUser` is shared by the whole module.
  // Phone and server have to stand before this and the sign-in.
  await endSession()
  await signInMember(ONE_DRIVE, 'Ann@marvex.example')
})

// The addresses differ in their capitals between sign-in, list and key. They must still count as
// one person, and the kept users have the address in small letters.
test.each(drives)('a key for %s lets its member in', async drive => {
  listUsers('bob@marvex.example', 'Ann@Marvex.example')
  expect(await loadKey(makeKey(drive), giveUp, never)).toBe('loaded')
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

test.each<[string, () => unknown, RegExp]>([
  ['no network', () => (cloud.disturb = () => 'offline'), /^No Internet Connection/],
  ['a failing drive', () => (cloud.disturb = () => 'failing'), /^Something went wrong/],
  ['a broken list', () => (listUsers(ann).text = '{"Data":'), /^Something went wrong/],
  ['no list', () => {}, /^You are not in user list/],
  ['a list without him', () => listUsers('bob@marvex.example'), /^You are not in user list/],
  ['a folder that is closed to him', () => cloud.folder.roles.clear(), /^You are not authorized/],
  ['a deleted account', () => cloud.signIn.removeServiceAccount(cloud.serviceAccount), /^Invalid/],
])('with %s nothing changes, and he hears why', async (_, arrange, text) => {
  // Made before `arrange`, so that the key itself is sound and the trouble comes after it.
  const key = makeKey(GOOGLE_DRIVE)
  arrange()
  const before = CurrentUser
  expect(await loadKey(key, giveUp, never)).toMatchObject({ text: expect.stringMatching(text) })
  // Compares identity: even an equal copy put in place of `CurrentUser` would fail.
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
  // An end that equals the present moment is already too late.
  const spent = makeKey(GOOGLE_DRIVE, { ExpiryTime: Date.now() })
  expect(await load(spent)).toEqual({ text: expect.stringMatching(/^Invalid Access Key/) })
  const picture = new File(['x'], 'a.png', { type: 'image/png' })
  expect(await load(picture)).toMatchObject({
    title: 'Alert',
    text: expect.stringMatching(/outdated/),
  })
  // All three were refused from the file alone, without a request to the cloud.
  expect(cloud.requests).toEqual([])
})

test('an owner comes in with his six digits', async () => {
  listUsers(ann)
  const recipient = { email: ann, role: Role.SUPER_USER }
  const key = makeKey(GOOGLE_DRIVE, { recipient, code: '604172' })
  // Giving up spoils nothing: the same key loads two lines on.
  expect(await loadKey(key, giveUp, never)).toBe('givenUp')
  // `find` gives undefined for wrong digits, so 604171 falls through to 604172, which yields the
  // key.
  const answer: AskCode = async find => find('604171') ?? find('604172')
  expect(await loadKey(key, answer, never)).toBe('loaded')
  expect(CurrentUser.role).toBe(Role.SUPER_USER)
})

// By the key `ann` is a viewer, but the project's settings list her as an operator. After the
// first sync she signs out and in again, makes a profile in that project without the key, and then
// loads it. The second sync has to bring the queued profile up to the drive.
test('who comes back with his key is at once where he was, with what he has made without it', async () => {
  listUsers(ann)
  const { folder, tree } = cloud
  const tower = cloud.addFolder(tree.at(folder, 'Projects')!, 'Tower')
  const settings = {
    projectId: 'tower',
    createdBy: 'bob@marvex.example',
    Users: { [ann]: 'OPERATOR' },
  }
  const text = JSON.stringify({ Version: 1, Type: 'Project', Data: settings })
  tree.add({ name: 'projectsettings.json', parent: tower.id, owner: cloud.owner, text })
  const key = makeKey(GOOGLE_DRIVE, { recipient: { email: ann, role: Role.VIEWER } })
  await loadKey(key, giveUp, never)
  expect(await syncNow()).toBe('done')

  await endSession()
  await signInMember(GOOGLE_DRIVE, ann)
  const job = copyTemplateJob('MMF')!
  const Project = { ...job.Project, Name: 'Tower' }
  await ProfileRepo.createProfile({ ...job, ProfileName: 'Riser', Project }, false, {
    isQueued: true,
  })
  await loadKey(key, giveUp, never)
  expect(await syncNow()).toBe('done')
  // The path is given as an array because a plain string would be split at the dot of the file
  // name.
  expect(cloud.texts()).toHaveProperty(['Projects/Tower/Riser/jobsettings.json'])
})

test('a browser says why it cannot use a key for OneDrive', async () => {
  listUsers(ann)
  const key = makeKey(ONE_DRIVE)
  cloud.signIn.refreshTokens.clear()
  phone.device.system = 'web'
  // The refusal comes as an outcome with a text, not as a rejection.
  expect(await loadKey(key, giveUp, never)).toMatchObject({
    text: expect.stringMatching(/only in the app on a phone/),
  })
})
