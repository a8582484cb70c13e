import { expect, test } from 'vitest'
import type { App } from './app'
import { Home, openHome } from './screens'
import { openRoutes } from './testScreens'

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
