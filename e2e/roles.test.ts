import { expect, test } from 'vitest'
import { Account, type Key } from './accountScreens'
import { startCloud } from './cloudServer'
import { Members, ProjectMembers, tryActions } from './organisationScreens'
import { type Home, openHome, pressOk } from './screens'
import { openRoutes, readResults, takeFiberTester } from './testScreens'
import { withMpo } from './withMpo'

const mia = 'mia@marvex.example'
const ole = 'ole@marvex.example'
const vera = 'vera@marvex.example'

async function makeOrganisation(): Promise<Home> {
  const home = await openHome(withMpo)
  const account = new Account(home.app)
  await account.choose('LoginBtn')
  await account.openDrive()
  await account.answer('Fiber & Co')
  await home.app.byTestId('UserScreen').waitFor()
  return home
}

/** In a browser of his own. */
async function enter(email: string, key: Key): Promise<Home> {
  const home = await openHome(withMpo)
  const account = new Account(home.app)
  await account.choose('LoginBtn')
  await account.enterAddress(email)
  await account.loadKey(key)
  await account.organisation.getByText('Fiber & Co').waitFor()
  await account.goHome()
  return home
}

const soon = { timeout: 60_000 }

const forEverybody = {
  'Add Project': 'yes',
  Copy: 'yes',
  Report: 'yes',
  Archive: 'yes',
  Delete: 'yes',
  Export: 'yes',
}
const withJobs = { 'Add Job': 'yes', Copy: 'yes', Delete: 'yes' }

/** What the lists let each do, and whether the others get what he makes. */
const roles = [
  {
    email: mia,
    projectActions: {
      ...forEverybody,
      Rename: 'yes',
      'Lock / Unlock': 'yes',
      'Assign user': 'yes',
    },
    jobActions: { ...withJobs, Rename: 'yes', 'Lock / Unlock': 'yes' },
    isShared: true,
  },
  {
    email: ole,
    projectActions: { ...forEverybody, Rename: 'no' },
    jobActions: { ...withJobs, Rename: 'no' },
    isShared: true,
  },
  {
    email: vera,
    projectActions: { ...forEverybody, Rename: 'no' },
    jobActions: { ...withJobs, Rename: 'no' },
    isShared: false,
  },
]

test('an owner runs his organisation from a second phone, into which his digits let him', async () => {
  const cloud = startCloud()
  const members = new Members((await makeOrganisation()).app)
  await members.open()
  const key = await members.shareKey(cloud.owner, '604172')
  await expect.poll(() => cloud.texts()['Users.json'], soon).toContain(cloud.owner)

  const { app } = await openHome(withMpo)
  const account = new Account(app)
  await account.choose('LoginBtn')
  await account.enterAddress(cloud.owner)
  await account.loadKey(key)
  await app.byTestId('generalCancelBtn').click()
  await account.loadKey(key)
  await account.answer('604171')
  await app.byTestId('popupErrMsg').waitFor()
  await account.answer('604172')
  await app.byTestId('RoleLabel').getByText('Owner').waitFor()
  await account.goHome()
  const there = new Members(app)
  await there.open()
  await there.add('Ole', ole)
  await members.awaitMember(ole)
}, 240_000)

test('everybody can do what his role allows, until he is taken off the list', async () => {
  const cloud = startCloud()
  const owner = await makeOrganisation()
  const { app } = owner
  const members = new Members(app)
  await members.open()
  await members.add('Mia', mia, 'Manager')
  await members.add('Ole', ole)
  await members.add('Vera', vera)
  const keys: Key[] = []
  for (const { email } of roles) keys.push(await members.shareKey(email))
  await members.goHome()

  const projects = await owner.openProjects()
  const jobs = await projects.add('Tower')
  await jobs.name('Riser', 'MM Fiber Certification')
  await projects.goHome()
  await owner.openProjects()
  await projects.start('Lock / Unlock', 'Tower')
  await pressOk(app)
  await projects.start('Assign user', 'Tower')
  const team = new ProjectMembers(app)
  await team.add(ole, vera)
  await team.giveRole(vera, 'Viewer')
  await team.handOver(mia)
  const settings = () => cloud.texts()['Projects/Tower/projectsettings.json']
  await expect.poll(settings, soon).toContain(`"createdBy":"${mia}"`)

  const work = async (
    { email, projectActions, jobActions, isShared }: (typeof roles)[0],
    key: Key,
  ) => {
    const home = await enter(email, key)
    await home.awaitProject('Tower')
    const name = `By ${email}`
    const theirJobs = await (await home.openProjects()).open('Tower')
    await theirJobs.rows.getByText('Riser').waitFor(soon)
    await theirJobs.choose('Add Job')
    await theirJobs.name(name, 'Copper Test')
    const waits = () =>
      home.app.ask(async ({ files }) =>
        (await files.list('Marvex/QueueLogs')).some(({ isFolder }) => !isFolder),
      )
    await expect.poll(waits, soon).toBe(false)
    expect(Boolean(cloud.texts()[`Projects/Tower/${name}/jobsettings.json`])).toBe(isShared)

    const list = { name: 'ProfileListScreen', params: { itemName: 'Tower' } }
    expect(await tryActions(home.app, list, 'Riser')).toEqual(jobActions)
    expect(await tryActions(home.app, { name: 'ProjectListScreen' }, 'Tower')).toEqual(
      projectActions,
    )
    await openRoutes(home.app, { name: 'NewHomeScreen' })
    return home
  }
  const browsers = await Promise.all(roles.map((role, index) => work(role, keys[index]!)))

  // In a basement without network.
  const operator = browsers[1]!
  const theirJobs = await (await operator.openProjects()).open('Tower')
  await theirJobs.open('Riser')
  await theirJobs.goHome()
  const hub = await takeFiberTester(operator, 'Riser')
  await operator.app.context.setOffline(true)
  const label = await hub.saveResult()
  await team.remove(ole)
  await members.open()
  await members.delete(ole)
  await expect.poll(settings, soon).not.toContain(ole)
  await expect.poll(() => cloud.texts()['Users.json'], soon).not.toContain(ole)
  await operator.app.context.setOffline(false)
  await operator.app.page.getByText('You are logged out because').waitFor(soon)
  await pressOk(operator.app)
  await openRoutes(operator.app, { name: 'NewHomeScreen' })
  await new Account(operator.app).organisation.getByText('Marvex', { exact: true }).waitFor()
  const results = await readResults(operator.app, 'Marvex/Projects/Tower/Riser')
  expect(results.map(({ ID }) => ID.split('$&')[1])).toEqual([label])
  expect(Object.keys(cloud.texts()).filter(path => path.includes(`$&${label}$&`))).toEqual([])
}, 240_000)
