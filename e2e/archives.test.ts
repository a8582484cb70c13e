import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import type { App } from './app'
import { openHome } from './screens'

const TOWER = 'Marvex/Projects/Tower'

/** A word for each content: some are too long to be shown when they differ. */
const digest = (text: string) => createHash('sha256').update(text).digest('hex')
const digestAll = (texts: readonly (readonly [path: string, text: string])[]) =>
  Object.fromEntries(texts.map(([path, text]) => [path, digest(text)]))

/** All files of the project. */
async function readTower(app: App): Promise<Record<string, string>> {
  const texts = await app.ask(async ({ files }, root) => {
    const found: [string, string][] = []
    const read = async (folder: string) => {
      for (const { path, isFolder } of await files.list(folder)) {
        if (isFolder) await read(path)
        else found.push([path.slice('Marvex/'.length), await files.readText(path)])
      }
    }
    if (await files.exists(root)) await read(root)
    return found
  }, TOWER)
  return digestAll(texts)
}

test('a project is archived wholly or not at all, comes back as it was, and leaves as one file', async () => {
  const home = await openHome()
  const { app } = home
  const [own, copied] = ['Marvex/Projects/Local Default', 'Marvex/Projects/Mill']
  await app.ask(({ files }, [from, to]) => files.copy(from!, to!), [own, copied])
  const projects = await home.openProjects()
  await projects.give('Copy', 'Mill', 'Tower')
  await projects.rows.getByText('Tower').waitFor()
  const before = await readTower(app)

  // The app ends while it packs.
  await app.ask(async ({ files }) => {
    files.append = () => new Promise(() => {})
  })
  await projects.start('Archive', 'Tower')
  await app.byTestId('ArchiveProject').click()
  await app.byTestId('PleaseWaitCancel').waitFor()
  await app.restart()
  await home.openProjects()
  await projects.rows.getByText('Tower').waitFor()
  expect(await readTower(app)).toEqual(before)

  await projects.start('Archive', 'Tower')
  await app.byTestId('ArchiveProject').click()
  await projects.rows.getByText('Tower').waitFor({ state: 'detached' })
  expect(await readTower(app)).toEqual({})
  await projects.start('Archive')
  await app.byTestId('ViewArchive').click()
  await app.byTestId('archivedProject').getByText('Tower').click()
  await app.byTestId('UnarchiveBtn').click()
  await projects.rows.getByText('Tower').waitFor()
  expect(await readTower(app)).toEqual(before)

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
