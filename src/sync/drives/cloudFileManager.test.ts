import { beforeEach, describe, expect, test, vi } from 'vitest'
import { decryptRefreshToken } from '../../core/ciphers'
import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser, setCurrentUser } from '../../core/current'
import type { UserInfo } from '../../core/records'
import { store } from '../../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { createResultEnvelope } from '../../storage/envelopes'
import { CloudFileManager } from './cloudFileManager'
import type { CloudFailure } from './cloudStore'
import { driveTrouble, endDriveTrouble } from './driveTrouble'
import { openCloudStore } from './openCloudStore'
import { FakeCloud } from './standIns/fakeCloud'

const { GOOGLE_DRIVE, ONE_DRIVE } = CloudStorageType
let cloud: FakeCloud
let memory: MemoryPlatform

beforeEach(() => {
  memory = useMemoryPlatform()
  cloud = new FakeCloud()
  memory.http.server = cloud.serve
})

const validate = () => new CloudFileManager().validateUserLogin()
const fails = (work: Promise<unknown>, kind: CloudFailure) =>
  expect(work).rejects.toMatchObject({ name: 'CloudError', kind })
const isLetIn = async () =>
  (await openCloudStore(CurrentUser).item(cloud.folder.id)).id === cloud.folder.id

describe.each([GOOGLE_DRIVE, ONE_DRIVE])('%s', kind => {
  const signIn = (more: UserInfo = {}) => setCurrentUser({ ...cloud.member(kind), ...more })

  test('a good token stays, and a missing or spent one is renewed and kept', async () => {
    signIn()
    const { token } = CurrentUser
    await validate()
    expect(CurrentUser.token).toBe(token)
    for (const lost of ['', undefined, 'unknown']) {
      signIn({ token: lost })
      await validate()
      expect(await isLetIn()).toBe(true)
    }
  })

  test('a token with less than ten minutes left is renewed', async () => {
    signIn({ token: '' })
    await validate()
    const { token } = CurrentUser
    const start = performance.now()
    vi.spyOn(performance, 'now').mockImplementation(() => start + 51 * 60_000)
    cloud.now = () => Date.now() + 51 * 60_000
    await validate()
    vi.restoreAllMocks()
    expect(CurrentUser.token).not.toBe(token)
  })

  test('a user who has signed out meanwhile gets no token', async () => {
    signIn({ token: '' })
    const validating = validate()
    setCurrentUser({ isLocal: true })
    await validating
    expect(CurrentUser).toEqual({ isLocal: true })
  })

  test('a drive that has closed is told each time, but not to those who never had a folder', async () => {
    const lose = async (more: UserInfo) => {
      signIn({ token: '', ...more })
      cloud.signIn.refreshTokens.clear()
      cloud.signIn.removeServiceAccount(cloud.serviceAccount)
      await fails(validate(), 'signedOut')
      return driveTrouble.read()?.kind
    }
    expect(await lose({ sharedfodlerurl: '' })).toBeUndefined()
    expect(await lose({ lastSyncTime: 1 })).toBe('signIn')
    await endDriveTrouble()
    expect(await lose({ lastSyncTime: 1 })).toBeUndefined()
    expect(await lose({ lastSyncTime: 2 })).toBe('signIn')
    signIn()
    await validate()
    expect(driveTrouble.read()).toBeUndefined()
  })

  test('the end of a key is told once, and takes the folder', async () => {
    const expired = { keyExpiryTime: Date.now() - 1 }
    const end = async () => {
      signIn(expired)
      await fails(validate(), 'signedOut')
      expect(CurrentUser.sharedfodlerurl).toBe('')
      // A phone whose clock was wrong finds it at the next start.
      expect(store.getState().userInfo.user_cloud_info.sharedfodlerurl).toBe(cloud.folder.id)
      return driveTrouble.read()?.kind
    }
    expect(await end()).toBe('expiredKey')
    await endDriveTrouble()
    expect(await end()).toBeUndefined()
    signIn({ ...expired, role: Role.SUPER_USER })
    await validate()
  })

  test('what cannot be renewed says why, and changes nothing', async () => {
    const check = async (failure: CloudFailure) => {
      const before = CurrentUser
      await fails(validate(), failure)
      expect(CurrentUser).toBe(before)
    }
    signIn({ token: '' })
    cloud.disturbNext('offline')
    await check('offline')
    cloud.disturbNext('failing')
    await check('broken')
    cloud.signIn.refreshTokens.clear()
    cloud.signIn.removeServiceAccount(cloud.serviceAccount)
    await check('signedOut')
    signIn({ token: '', oneDriveRefreshToken: 'damaged', serviceAccountPrivateKey: 'damaged' })
    await check('signedOut')
    vi.useFakeTimers()
    memory.network.setOnline(false)
    cloud.requests.length = 0
    const checked = check('offline')
    await vi.runAllTimersAsync()
    await checked
    vi.useRealTimers()
    expect(cloud.requests).toEqual([])
  })
})

test('a phone with a wrong clock is told so by Google', async () => {
  setCurrentUser({ ...cloud.member(GOOGLE_DRIVE), token: '' })
  cloud.now = () => Date.now() - 3_600_000
  await fails(validate(), 'clock')
  expect(driveTrouble.read()?.kind).toBe('clock')
  await endDriveTrouble()
  await fails(validate(), 'clock')
  expect(driveTrouble.read()).toBeUndefined()
})

test('a refresh token is replaced by the newer one', async () => {
  setCurrentUser({ ...cloud.member(ONE_DRIVE), token: '' })
  const before = decryptRefreshToken(CurrentUser.oneDriveRefreshToken)
  await validate()
  const after = decryptRefreshToken(CurrentUser.oneDriveRefreshToken)
  expect(after).not.toBe(before)
  expect(cloud.signIn.refreshTokens.has(after)).toBe(true)
})

describe('the files of the organisation', () => {
  const open = (kind: CloudStorageType) => new CloudFileManager(cloud.member(kind))
  const addFile = (parent: string, name: string, content: unknown) =>
    cloud.tree.add({ name, parent, text: JSON.stringify(content), owner: cloud.owner })

  test('are found by name, where OneDrive ignores letter case and Google hides what is deleted', async () => {
    const { folder } = cloud
    for (const name of ['Site', '$&DELETED_Site']) cloud.addFolder(folder, name)
    const find = async (kind: CloudStorageType, ...search: [string?, boolean?]) =>
      (await open(kind).getFolderList(folder.id, ...search)).files.map(({ name }) => name)
    expect(await find(GOOGLE_DRIVE)).toEqual(['Projects', 'Site'])
    expect(await find(GOOGLE_DRIVE, '', true)).toEqual(['Projects', 'Site', '$&DELETED_Site'])
    expect(await find(GOOGLE_DRIVE, 'site')).toEqual([])
    expect(await find(ONE_DRIVE, 'site')).toEqual(['Site'])
    expect(await find(ONE_DRIVE)).toHaveLength(3)
  })

  test('tell the results of a job by their own names', async () => {
    const manager = open(GOOGLE_DRIVE)
    const find = () => manager.getTestResultsByProjectAndProfile('Site', 'Riser')
    await expect(find()).rejects.toThrow('Cloud ProjectFolder Not Found')
    const site = cloud.addFolder(cloud.tree.at(cloud.folder, 'Projects')!, 'Site')
    await expect(find()).rejects.toThrow('Cloud ProfileFolder Not Found')
    const job = cloud.addFolder(site, 'Riser')
    expect(await find()).toEqual([])
    addFile(cloud.addFolder(job, 'TestResults').id, 'A_UB_2A.json', {})
    expect(await find()).toEqual(['A_B*.json'])
  })

  test('are read in the words of the app, and only if their checksum is right', async () => {
    const read = (file: unknown) =>
      open(ONE_DRIVE).readFileContents(addFile(cloud.folder.id, 'a.json', file).id)
    const result = { ProjectProfileDetail: { Connector: {}, Limit: {} }, IsLocal: false }
    const file = createResultEnvelope(result)
    expect((await read(file)).Data).toMatchObject(result)
    await expect(read({ ...file, Checksum: 'other' })).rejects.toThrow('corrupted')
    const inspection = { Type: 'Test Result', InspectionData: [1] }
    expect(await read(inspection)).toEqual(inspection)
  })
})
