/*
 * Follows one result from the phone that measures it, through a simulated cloud, to a second phone
 * signed in to the same drive. The first phone makes the organisation, project and job; the second
 * makes none of them and has to find them.
 */
import { expect, test } from 'vitest'
import { Account } from './accountScreens'
import { startCloud } from './cloudServer'
import { type Home, openHome } from './screens'
import { takeFiberTester } from './testScreens'
import { withMpo } from './withMpo'

/** `organisation`: the name of a new one. */
async function signIn({ app }: Home, tab: string, organisation?: string): Promise<void> {
  const account = new Account(app)
  await account.choose('LoginBtn')
  await app.byTestId(tab).click()
  await account.openDrive()
  // The first phone gives a name for the new organisation; the second passes none, and so skips
  // this step.
  if (organisation) await account.answer(organisation)
  await app.byTestId('UserScreen').waitFor()
  await account.goHome()
}

test.each(['GoogleDriveTab', 'OneDriveTab'])(
  'what one phone tests is soon on the other (%s)',
  async tab => {
    const cloud = startCloud()
    const first = await openHome(withMpo)
    await signIn(first, tab, 'Fiber')
    const projects = await first.openProjects()
    const jobs = await projects.add('Tower')
    await jobs.name('Riser', 'MM Fiber Certification')
    await projects.goHome()
    // No page clock is installed on this path, so the tester and the exchange with the cloud run
    // in real time.
    const hub = await takeFiberTester(first, 'Riser')
    const label = await hub.saveResult()
    const findShared = () =>
      Object.keys(cloud.texts()).filter(path => path.includes(`$&${label}$&`))
    // The second phone starts only when the result has reached the cloud, so what follows tests
    // fetching alone. Exactly one file may carry the label.
    await expect.poll(findShared, { timeout: 60_000 }).toHaveLength(1)

    const second = await openHome(withMpo)
    await signIn(second, tab)
    await second.awaitProject('Tower')
    const theirJobs = await (await second.openProjects()).open('Tower')
    await theirJobs.open('Riser')
    await theirJobs.goHome()
    const results = await second.openResults()
    await results.open(label)
  },
  240_000,
)
