/*
 * Drives the job list of a project through the running app and checks both what the screens show
 * and which folders the app's file store holds. The first test takes one project through adding,
 * copying, renaming and deleting, so each step relies on the names that the step before has left.
 * The second starts two browsers in turn on one profile, which is all that links them.
 */
import { expect, test } from 'vitest'
import { MortalBrowser, withProfile } from './kills'
import { openHome, openHomeIn } from './screens'

const TOWER = 'Marvex/Projects/Tower'

test('a project gets its jobs, which are copied, renamed and thrown away', async () => {
  const home = await openHome({ viewport: { width: 360, height: 640 } })
  const { app } = home
  const listFolders = async (path: string) => {
    // The callback gets the path as an argument because it runs in the page, where variables of
    // the test do not exist.
    const entries = await app.ask(({ files }, folder) => files.list(folder!), path)
    return entries.filter(({ isFolder }) => isFolder).map(({ name }) => name)
  }
  const jobs = await (await home.openProjects()).add('Tower')
  await jobs.answer('Cellar/1')
  await jobs.alert.getByText('Please enter a valid name.').waitFor()
  await jobs.name('Cellar', 'Copper Test')
  await jobs.goBack()
  await jobs.current.getByText('Cellar').waitFor()
  await jobs.choose('Add Job')
  await jobs.name('Floor 2', 'SM Fiber Certification')
  await jobs.goBack()

  await jobs.give('Copy', 'Floor 2', 'Floor 10')
  await jobs.rows.getByText('Floor 10').waitFor()
  await jobs.give('Rename', 'Floor 2', 'Cellar')
  await jobs.alert.getByText('Please enter a Unique Job name.').waitFor()
  await jobs.answer('Floor 1')
  await jobs.current.getByText('Floor 1').waitFor()
  // Floor 2 was copied to Floor 10 and, after Cellar was refused as taken, became Floor 1 itself.
  expect(await jobs.rows.allInnerTexts()).toEqual(['Cellar', 'Floor 1', 'Floor 10'])

  // The job in use makes way for another one first.
  await jobs.start('Delete', 'Floor 1', 'Cellar')
  await app.byTestId('SelectionRow').getByText('Floor 10').click()
  await expect.poll(() => jobs.rows.allInnerTexts()).toEqual(['Floor 10'])
  await jobs.current.waitFor()
  expect(await listFolders(TOWER)).toEqual(['Floor 10'])
  // Deleted jobs keep their folders, moved below the name of their project.
  expect(await listFolders('Marvex/RecycleBin/Tower')).toEqual(['Cellar', 'Floor 1'])
  await jobs.goHome()
  await home.job.getByText('Floor 10').waitFor()
})

test('the job that was opened last is tested after the app was killed', async () => {
  await withProfile(async profile => {
    const browser = await MortalBrowser.start(profile)
    const jobs = await (await openHomeIn(browser)).openJobs()
    await jobs.open('Copper Test')
    await browser.kill()

    const next = await MortalBrowser.start(profile)
    await (await openHomeIn(next)).job.getByText('Copper Test').waitFor()
    await next.close()
  })
})
