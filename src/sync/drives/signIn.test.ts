import { beforeEach, expect, test } from 'vitest'
import { decryptRefreshToken } from '../../core/ciphers'
import { CloudStorageType } from '../../core/constants'
import type { GoogleAccount } from '../../platform/googleAccount'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { managerOf, renewToken } from './driveManagers'
import { findOwnersToken } from './googleSignIn'
import { openCloudStore } from './openCloudStore'
import { FakeCloud } from './standIns/fakeCloud'

const { GOOGLE_DRIVE, ONE_DRIVE } = CloudStorageType
const DRIVE = 'https://www.googleapis.com/auth/drive'
const never = new AbortController().signal
let cloud: FakeCloud

function useBrowser() {
  const memory = useMemoryPlatform({ googleAccount: undefined as GoogleAccount | undefined })
  memory.http.server = cloud.serve
  return memory
}

beforeEach(() => {
  cloud = new FakeCloud()
})

test.each([GOOGLE_DRIVE, ONE_DRIVE])('an owner signs in to %s in a browser', async kind => {
  const { signIn } = useBrowser()
  const { login } = managerOf({ cloudStorageType: kind })
  signIn.provider = page => cloud.signIn.allow(page, cloud.owner)
  const account = await login(never)
  expect(account).toMatchObject({ email: cloud.owner, hasEnoughScopes: true })
  const user = { cloudStorageType: kind, ...account }
  expect((await openCloudStore(user).item(cloud.folder.id)).name).toBe(cloud.folder.name)

  signIn.provider = page => cloud.signIn.allow(page, undefined)
  expect(await login(never)).toBeUndefined()
  signIn.provider = () => `${signIn.returnAddress}?error=server_error`
  await expect(login(never)).rejects.toMatchObject({ kind: 'refused' })
  const cancelling = new AbortController()
  signIn.provider = () => new Promise(() => {})
  const cancelled = login(cancelling.signal)
  cancelling.abort()
  await expect(cancelled).rejects.toThrow('abort')
})

test('the page opens in the moment of the tap', () => {
  const { signIn } = useBrowser()
  for (const kind of [GOOGLE_DRIVE, ONE_DRIVE]) {
    let opened = 0
    signIn.open = () => {
      opened++
      return new Promise(() => {})
    }
    void managerOf({ cloudStorageType: kind }).login(never)
    expect(opened).toBe(1)
  }
})

test('a OneDrive account brings what renews its token, for months', async () => {
  const { signIn } = useBrowser()
  signIn.provider = page => cloud.signIn.allow(page, cloud.owner)
  const account = await managerOf({ cloudStorageType: ONE_DRIVE }).login(never)
  expect(account?.driveId).toBe(cloud.google.driveOf(cloud.owner).id)
  expect(account?.oneDriveRefreshToken).toMatch(/^odrt:v1:/)
  expect(decryptRefreshToken(account?.oneDriveRefreshToken)).toMatch(/^refresh-/)
  const renewed = await renewToken({ cloudStorageType: ONE_DRIVE, ...account, token: '' })
  expect(cloud.signIn.emailOf(renewed.token!)).toBe(cloud.owner)
})

test('who grants Google less than the whole drive is told apart', async () => {
  const { signIn } = useBrowser()
  signIn.provider = page => cloud.signIn.allow(page, cloud.owner, [`${DRIVE}.file`])
  expect(await managerOf({ cloudStorageType: GOOGLE_DRIVE }).login(never)).toMatchObject({
    email: cloud.owner,
    hasEnoughScopes: false,
  })
})

test("another app's token lets nobody in", async () => {
  const { signIn } = useBrowser()
  signIn.provider = page => {
    page.searchParams.set('client_id', 'another app')
    return cloud.signIn.allow(page, cloud.owner)
  }
  await expect(managerOf({ cloudStorageType: GOOGLE_DRIVE }).login(never)).rejects.toMatchObject({
    kind: 'refused',
  })
})

test("the owner's own token is found until it ends or he signs out", async () => {
  const { signIn } = useBrowser()
  const google = managerOf({ cloudStorageType: GOOGLE_DRIVE })
  signIn.provider = page => cloud.signIn.allow(page, cloud.owner)
  const account = await google.login(never)
  const find = (Email: string) => findOwnersToken({ Email })
  expect(await find(cloud.owner)).toBe(account?.token)
  expect(await find('other@marvex.example')).toBeUndefined()
  cloud.signIn.tokens.clear()
  expect(await find(cloud.owner)).toBeUndefined()
  await google.login(never)
  await google.logOut()
  expect(await find(cloud.owner)).toBeUndefined()
})

test('on a phone the owner chooses one of its accounts', async () => {
  const { googleAccount, http } = useMemoryPlatform()
  http.server = cloud.serve
  const google = managerOf({ cloudStorageType: GOOGLE_DRIVE })
  expect(await google.login(never)).toBeUndefined()
  googleAccount.account = {
    email: cloud.owner,
    accessToken: cloud.signIn.newToken(cloud.owner),
    grantedScopes: [DRIVE, `${DRIVE}.file`],
  }
  const account = await google.login(never)
  expect(account).toMatchObject({ email: cloud.owner, hasEnoughScopes: true })
  expect(await findOwnersToken({ Email: cloud.owner })).toBe(account?.token)
})
