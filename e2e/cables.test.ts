import { expect, test } from 'vitest'
import type { App } from './app'
import { Home, openHome } from './screens'
import { multimode, openRoutes, simulateTests } from './testScreens'

/** The choice of the cable that the current job tests. */
class Cables {
  readonly current
  readonly alert
  constructor(readonly app: App) {
    this.current = app.byTestId('CurrentChoice').filter({ visible: true })
    this.alert = app.byTestId('PopupModal')
  }

  async choose(maker: string, name: string): Promise<void> {
    await this.app.byTestId('Cable_Manufacturer_Name').getByText(maker).click()
    await this.app.byTestId('CableItemName').getByText(name).click()
  }

  /** The cable that the job has on disk. */
  readStored(): Promise<object> {
    return this.app.ask(async ({ files }) => {
      const path = 'Marvex/Projects/Local Default/MM Fiber Certification/jobsettings.json'
      return JSON.parse(await files.readText(path)).Data.Cable
    })
  }
}

const ownCables = [
  'Cable Name,Manufacturer Name,Cable Type,Refractive Index 1,Refractive Index 2,Performance Grade',
  'Blue trunk,House brand,MMF,1.48,1.47,OM4',
  'New trunk,House brand,MMF,1.48,1.47,OM9',
]

/** For a user who has a cable of their own besides the shipped ones. */
async function openHomeWithCable(): Promise<Home> {
  const { app } = await openHome()
  await app.ask(
    async ({ files }, text) => files.write('Marvex/MASTER/Cable/own.csv', text),
    ownCables.join('\n'),
  )
  await app.restart()
  await app.byTestId('JobCard').waitFor()
  return new Home(app)
}

async function openCables(): Promise<Cables> {
  const { app } = await openHomeWithCable()
  await openRoutes(app, { name: 'ProfileDetailsScreen' }, { name: 'Cables' })
  return new Cables(app)
}

test('a job gets the cable that is chosen, with another limit if its own is not for it', async () => {
  const cables = await openCables()
  const { app } = cables
  await cables.choose('House brand', 'Blue trunk')
  await app.byTestId('JobCable').getByText('Blue trunk').waitFor()
  expect(await cables.readStored()).toMatchObject({ Name: 'Blue trunk', CableId: '0' })

  await app.byTestId('JobCable').click()
  await cables.choose('Generic MMF', 'MultiMode OM1')
  await cables.alert.getByText('The current OM4 limit is not compatible').waitFor()
  await app.byTestId('errOkBtn').click()
  const limit = 'ISO/IEC 14763-3 MultiMode REF Grade OM1'
  for (const name of ['ISO/IEC', 'ISO/IEC 14763-3:2014', limit]) {
    expect(await cables.readStored()).toMatchObject({ Name: 'Blue trunk' })
    await app.page.getByRole('button', { name, exact: true }).click()
  }
  await app.byTestId('LimitRow').getByText('ISO/IEC 14763-3').waitFor()
  expect(await cables.readStored()).toMatchObject({ Name: 'MultiMode OM1' })
})

test('a cable of a grade that no standard knows gets a loss budget', async () => {
  const cables = await openCables()
  const { app } = cables
  await cables.choose('House brand', 'New trunk')
  await app.byTestId('errOkBtn').click()
  await app.page.getByText('OM9: No Data Available').waitFor()
  await app.page.getByRole('button', { name: 'Loss Budget' }).click()
  await app.byTestId('SaveButton').click()
  await app.byTestId('JobCable').getByText('New trunk').waitFor()
  await app.byTestId('JobLimit').getByText('Loss Budget').waitFor()
  expect(await cables.readStored()).toMatchObject({ Name: 'New trunk' })
})

test('a cable that cannot be saved is not taken for the one of the job', async () => {
  const cables = await openCables()
  const before = await cables.readStored()
  await cables.app.refuseSaves()
  await cables.choose('House brand', 'Blue trunk')
  await cables.alert.getByText('your Cable value is not changed').waitFor()
  await cables.app.byTestId('errOkBtn').click()
  expect(await cables.current.innerText()).toBe('MultiMode OM4')
  expect(await cables.readStored()).toEqual(before)
})

test('the next test is made as the job was just changed, and its results say so', async () => {
  const home = await openHomeWithCable()
  const { app } = home
  const hub = await simulateTests(home, multimode)
  await hub.setReference()
  await app.page.getByRole('button', { name: 'Home' }).click()
  const projects = await home.openProjects()
  const jobs = await projects.open('Local Default')
  await jobs.open(multimode.job)

  await app.byTestId('JobCable').click()
  await new Cables(app).choose('House brand', 'Blue trunk')
  await app.byTestId('JobConnector').click()
  await app.byTestId('connectorManufacturer').getByText('NORDEN').click()
  await app.byTestId('ConnectorItem').getByText('Optinor SC MM').click()
  await app.byTestId('JobConfiguration').click()
  await app.byTestId('configuration-LL').click()
  await app.byTestId('JobTestOption').click()
  await app.byTestId('TestOptionCard').getByText('Separate').click()
  await app.byTestId('TestOptionDetail').getByText('Append -A/-B').click()
  await app.byTestId('JobTestOption').getByText('Separate').waitFor()
  await jobs.goHome()

  await app.byTestId('AutotestBtn').click()
  const refused = await hub.startAutoTest()
  await refused.acceptNotice('Current Selection : Dual Ended')
  await hub.setReference()
  const live = await hub.startAutoTest()
  await live.verdict.getByText('Pass').waitFor()
  await live.save()
  await live.saved.getByText('A-0002').waitFor()
  const job = {
    Cable: { Name: 'Blue trunk' },
    Connector: { Name: 'Optinor SC MM' },
    Configuration: 'LL',
  }
  expect(await hub.readResults()).toMatchObject([
    { Id: 'A-0001-A', Length: 85.73, ProjectProfileDetail: job },
    { Id: 'A-0001-B', Length: 85.73, ProjectProfileDetail: job },
  ])
})
