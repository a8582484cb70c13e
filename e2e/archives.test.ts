import { readFile } from 'node:fs/promises'
import { unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { openHome } from './screens'
import { digestAll, readFiles } from './storedFiles'

const TOWER = 'Marvex/Projects/Tower'

test('a project is archived wholly or not at all, comes back as it was, and leaves as one file', async () => {
  const home = await openHome()
  const { app } = home
  const [own, copied] = ['Marvex/Projects/Local Default', 'Marvex/Projects/Mill']
  await app.ask(({ files }, [from, to]) => files.copy(from!, to!), [own, copied])
  const projects = await home.openProjects()
  await projects.give('Copy', 'Mill', 'Tower')
  await projects.rows.getByText('Tower').waitFor()
  const before = await readFiles(app, TOWER)

  // The app ends while it packs.
  await app.ask(async ({ files }) => {
    files.append = () => new Promise(() => {})
  })
  await projects.archive('Tower')
  await app.byTestId('PleaseWaitCancel').waitFor()
  await app.restart()
  await home.openProjects()
  await projects.rows.getByText('Tower').waitFor()
  expect(await readFiles(app, TOWER)).toEqual(before)

  await projects.archive('Tower')
  await projects.rows.getByText('Tower').waitFor({ state: 'detached' })
  expect(await readFiles(app, TOWER)).toEqual({})
  await projects.unarchive('Tower')
  expect(await readFiles(app, TOWER)).toEqual(before)

  await projects.start('Export', 'Tower')
  const downloading = app.page.waitForEvent('download')
  await projects.answer('site')
  const download = await downloading
  expect(download.suggestedFilename()).toBe('site.mvx')
  const exported = unzipSync(await readFile(await download.path()))
  const texts = Object.entries(exported).map(
    ([path, content]) => [path, new TextDecoder().decode(content)] as const,
  )
  // Empty folders are there as well.
  expect(digestAll(texts)).toMatchObject(before)
})
