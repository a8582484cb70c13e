import { expect, test, vi } from 'vitest'
import { makeKeyFile } from '../src/accounts/keys/keyFile'
import { CloudStorageType, Role } from '../src/core/constants'
import { Account } from './accountScreens'
import { startCloud } from './cloudServer'
import { Members } from './organisationScreens'
import { openHome, pressOk } from './screens'
import { withMpo } from './withMpo'

test.each(['GoogleDriveTab', 'OneDriveTab'])(
  'an owner makes his organisation (%s), renames it and leaves',
  async tab => {
    const cloud = startCloud()
    const { app } = await openHome(withMpo)
    const account = new Account(app)
    await account.choose('LoginBtn')
    await app.byTestId(tab).click()
    await account.openDrive('Decline')
    await app.byTestId('PopupModal').getByText('Failed to sign in').waitFor()
    await pressOk(app)

    await account.openDrive()
    await account.answer('Fiber')
    await app.byTestId('UserScreen').getByText(cloud.owner).waitFor()
    await app.byTestId('renameOrganization').click()
    await account.answer('Fiber & Co')
    await app.page.getByText('has been updated successfully').waitFor()
    // His colleagues hear of both.
    await vi.waitFor(() => expect(cloud.texts()['Users.json']).toContain('Fiber & Co'), 20_000)

    await app.restart()
    await account.organisation.getByText('Fiber & Co').waitFor()
    await account.choose('LogoutBtn')
    await pressOk(app)
    await account.organisation.getByText('Marvex', { exact: true }).waitFor()
  },
)

test('a member types his address and loads the key of a colleague', async () => {
  const cloud = startCloud()
  const email = 'ann@marvex.example'
  const sharer = { ...cloud.member(CloudStorageType.GOOGLE_DRIVE), organizationName: 'Fiber' }
  const makeKey = (recipient: string) => {
    const order = { sharer, recipient: { email: recipient, role: Role.MANAGER } }
    const { name, text } = makeKeyFile({ ...order, ExpiryTime: Date.now() + 60_000 })
    return { name, buffer: Buffer.from(text) }
  }
  const { app } = await openHome(withMpo)
  const account = new Account(app)
  await account.choose('LoginBtn')
  await app.byTestId('UserLogin').click()
  await account.answer('ann_b@marvex.example')
  await app.byTestId('popupErrMsg').waitFor()
  await app.byTestId('generalCancelBtn').click()
  await account.enterAddress('Ann@marvex.example')

  const toast = (text: string) => app.page.getByText(text).first().waitFor()
  const load = (recipient: string) => account.loadKey(makeKey(recipient))
  await load('bob@marvex.example')
  await toast('Invalid Access Key')
  await load(email)
  await toast('You are not in user list')
  const Users = [{ name: 'Ann', email, role: Role.MANAGER }]
  const text = JSON.stringify({ Data: { TotalNumberOfUsers: 1, Users } })
  cloud.tree.add({ name: 'Users.json', parent: cloud.folder.id, owner: cloud.owner, text })
  await load(email)
  await app.byTestId('RoleLabel').getByText('Manager').waitFor()
  expect(await app.byTestId('loadOrganizationKey').count()).toBe(0)
  await account.goHome()
  await account.organisation.getByText('Fiber').waitFor()
})

test('new colleagues get projects along with their keys, and those without any hear whom to ask', async () => {
  const cloud = startCloud()
  const owner = await openHome(withMpo)
  const account = new Account(owner.app)
  await account.choose('LoginBtn')
  await account.openDrive()
  await account.answer('Fiber')
  await owner.app.byTestId('UserScreen').waitFor()
  await account.goHome()
  const projects = await owner.openProjects()
  await (await projects.add('Tower')).name('Riser', 'MM Fiber Certification')
  const members = new Members(owner.app)
  await members.open()

  const enter = async (name: string, ...names: string[]) => {
    const email = `${name}@marvex.example`
    await members.add(name, email)
    await members.chooseProjects(...names)
    const key = await members.shareKey(email)
    await vi.waitFor(() => expect(cloud.texts()['Users.json']).toContain(email), 20_000)
    const home = await openHome(withMpo)
    const theirs = new Account(home.app)
    await theirs.choose('LoginBtn')
    await theirs.enterAddress(email)
    await theirs.loadKey(key)
    await theirs.organisation.getByText('Fiber').waitFor()
    await theirs.goHome()
    return home
  }
  const vera = await enter('vera')
  await vera.app.byTestId('NoProjectYet').getByText(cloud.owner).waitFor()
  const ole = await enter('ole', 'Tower')
  await ole.awaitProject('Tower')
  await ole.app.byTestId('NoProjectYet').waitFor({ state: 'detached' })
}, 120_000)
