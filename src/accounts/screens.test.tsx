// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { CloudStorageType, Role } from '../core/constants'
import { CurrentUser, setCurrentUser } from '../core/current'
import type { UserInfo } from '../core/records'
import { ProjectRoleRepo } from '../repositories/projectRoles'
import { TriggerManager } from '../repositories/syncState'
import { writeUsers } from '../storage/usersFile'
import { DriveNotice } from '../sync/drives/DriveNotice'
import { isSignInLost, loseSignIn } from '../sync/drives/driveTrouble'
import { navigationRef } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { phone, press, setUpPhone, show, showScreen, textOf, until, wait } from '../ui/testFrame'
import UserScreen from './account/UserScreen'
import { KeyDialog } from './keys/KeyDialog'
import { MemberNeeds } from './MemberNeeds'
import ManageCloudUsersScreen from './members/ManageCloudUsersScreen'
import LoginScreen from './signIn/LoginScreen'
import { TopHeaderComponent } from './TopHeaderComponent'

setUpPhone()

const owner: UserInfo = {
  isLocal: false,
  isSuperUser: true,
  role: Role.SUPER_USER,
  Email: 'ann@marvex.example',
  organizationName: ' Fiber ',
  sharedfodlerurl: 'folder',
  cloudStorageType: CloudStorageType.ONE_DRIVE,
}
const signIn = (user: UserInfo) => act(async () => setCurrentUser(user))

const Home = () => (
  <>
    <TopHeaderComponent />
    <DriveNotice />
  </>
)
const routes = {
  NewHomeScreen: { load: async () => ({ default: Home }) },
  LoginScreen: { load: async () => ({ default: LoginScreen }) },
  UserScreen: { load: async () => ({ default: UserScreen }) },
}

beforeEach(async () => {
  await signIn({ isLocal: true })
  TriggerManager.isActive = false
  isSignInLost.set(false)
})

async function open(): Promise<void> {
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(0)
}
const route = () => navigationRef.getCurrentRoute()?.name

test('the header tells for whom the phone works and whether his cloud is there', async () => {
  const ask = vi.spyOn(phone.network, 'isOnline')
  await open()
  expect(textOf('OrganisationName')).toBe('Marvex')
  expect(screen.getByTestId('AccountBtn')).toHaveProperty('disabled', true)
  await wait(10_000)
  expect(ask).not.toHaveBeenCalled()

  await signIn(owner)
  const picture = () => screen.getByTestId('AccountBtn').querySelector('img')?.src
  const online = picture()
  expect(textOf('OrganisationName')).toBe('Fiber')
  phone.network.setOnline(false)
  await wait(5000)
  expect(picture()).not.toBe(online)

  // One question at a time, and none from beneath another screen.
  ask.mockClear()
  await wait(15_000)
  expect(ask).toHaveBeenCalledTimes(3)
  press('AccountBtn')
  await wait(15_000)
  expect([route(), ask.mock.calls.length]).toEqual(['UserScreen', 3])
  press('ProjectHomeBtn')
  await wait(10_000)
  expect(ask).toHaveBeenCalledTimes(6)
})

test('the account menu offers a login to those who need one', async () => {
  await open()
  const offers = async () => {
    press('AccountMenu')
    const ids = ['AccountEmail', 'LoginBtn', 'ManageProfileBtn', 'LogoutBtn']
    const found = ids.filter(id => screen.queryByTestId(id))
    act(() => screen.getByRole('dialog').click())
    return found
  }
  expect(await offers()).toEqual(['LoginBtn'])
  await signIn(owner)
  expect(await offers()).toEqual(['AccountEmail', 'ManageProfileBtn', 'LogoutBtn'])
  act(() => isSignInLost.set(true))
  expect(await offers()).toContain('LoginBtn')
  press('AccountMenu')
  press('LoginBtn')
  await wait(0)
  // He only opens his own drive once more.
  expect(screen.queryByTestId('GoogleDriveTab')).toBeNull()
  expect(screen.queryByTestId('UserLogin')).toBeNull()
})

test('an owner whose drive has closed is led to the login, and a member hears that he has to log out first', async () => {
  await open()
  await signIn({ ...owner, isSuperUser: false, role: Role.MANAGER })
  act(() => loseSignIn(CurrentUser))
  await until(() => expect(textOf('PopupModal')).toContain('Log out, then log in again'))
  expect(screen.queryByTestId('errCancelBtn')).toBeNull()
  await signIn(owner)
  expect(textOf('PopupModal')).toContain('Please log in again')
  press('errOkBtn')
  await until(() => expect(route()).toBe('LoginScreen'))
  expect(screen.queryByTestId('PopupModal')).toBeNull()
})

test('a user who logs out works alone at once', async () => {
  await open()
  await signIn(owner)
  press('AccountMenu')
  press('LogoutBtn')
  press('errOkBtn')
  await until(() => expect(screen.queryByTestId('PopupModal')).toBeNull())
  expect(textOf('OrganisationName')).toBe('Marvex')
})

test('a member without a key is led to it, and without a project hears whom to ask', async () => {
  await writeUsers([
    { name: 'Ole', email: 'ole@marvex.example', role: Role.VIEWER },
    { name: 'Ann', email: 'ann@marvex.example', role: Role.SUPER_USER },
  ])
  await ProjectRoleRepo.clear()
  const ole: UserInfo = { ...owner, isSuperUser: false, role: Role.VIEWER, lastSyncTime: 0 }
  await signIn({ ...ole, sharedfodlerurl: '' })
  await showScreen(MemberNeeds)
  expect(screen.queryByTestId('KeyToLoad')).not.toBeNull()
  await signIn(ole)
  expect(screen.queryByTestId('KeyToLoad')).toBeNull()
  const isTold = () => screen.queryByTestId('NoProjectYet') !== null
  await wait(100)
  // Not before the first sync is through.
  expect(isTold()).toBe(false)
  await signIn({ ...ole, lastSyncTime: 1 })
  await until(() => expect(textOf('NoProjectYet')).toContain('ask ann@marvex.example'))
  await ProjectRoleRepo.create('Tower', Role.OPERATOR)
  await signIn({ ...ole, lastSyncTime: 2 })
  await until(() => expect(isTold()).toBe(false))
})

test.each<[string, UserInfo, boolean]>([
  ['has opened only a part of his drive', { sharedfodlerurl: '' }, false],
  ['has a folder, though no key for OneDrive can be made here', {}, true],
])('an owner who %s', async (_, more, canAdd) => {
  phone.device.system = 'web'
  await signIn({ ...owner, ...more })
  await showScreen(ManageCloudUsersScreen)
  expect(screen.getByTestId('AddUser')).toHaveProperty('disabled', !canAdd)
})

test('the list of users shows who is added by colleagues, or after the user has given up', async () => {
  await signIn(owner)
  await showScreen(ManageCloudUsersScreen)
  await act(() => writeUsers([{ name: 'Ole', email: 'ole@marvex.example', role: Role.VIEWER }]))
  await until(() => expect(textOf('userItem')).toContain('Ole'))
})

test.each<[CloudStorageType, string, boolean]>([
  [CloudStorageType.ONE_DRIVE, '3 Months', false],
  [CloudStorageType.ONE_DRIVE, '6 Months', true],
  [CloudStorageType.GOOGLE_DRIVE, '12 Months', false],
])('a key for %s and %s has to be loaded soon: %s', async (cloudStorageType, end, isTold) => {
  await signIn({ ...owner, cloudStorageType })
  show(<KeyDialog needsCode={false} onShare={async () => {}} onCancel={() => {}} />)
  press('KeyEnd')
  act(() => screen.getByText(end).click())
  expect(screen.queryByText(/within 90 days/) !== null).toBe(isTold)
})

test('a copy of the app without a cloud says so before anybody signs in', async () => {
  await open()
  press('AccountMenu')
  press('LoginBtn')
  await wait(0)
  press('ownerLogin')
  expect(textOf('PopupModal')).toContain('not set up for this cloud drive')
})
