import { expect, test } from 'vitest'
import type { App } from './app'
import { readPictures, readTexts, withoutSpaces } from './pdfTexts'
import { chooseFormat, readReport, readTable } from './reportFiles'
import { type Home, openHome, pressOk, simulateTesters } from './screens'
import { addStoredResults } from './storedResults'

/** A wide green drawing with round ends, and with a script as drawings from the web can have. */
const drawnLogo = `<svg xmlns="http://www.w3.org/2000/svg" width="80" height="20">
  <script>throw new Error('A script of a logo ran')</script>
  <rect width="80" height="20" rx="10" fill="#00c040"/></svg>`

/** Gives the reports a logo, which a file that is no picture does not replace. */
async function chooseLogo(home: Home): Promise<void> {
  const { app } = home
  const settings = await home.openSettings()
  const shown = () => settings.logo.getAttribute('src')
  await settings.chooseLogo('logo.svg', 'image/svg+xml', drawnLogo)
  await pressOk(app)
  await expect.poll(shown).toMatch(/^data:image\/png;base64,iVBOR/)
  const chosen = await shown()
  await settings.chooseLogo('broken.png', 'image/png', 'no picture')
  await app.page.getByText('An unexpected error occurred while processing').waitFor()
  expect(await shown()).toBe(chosen)
  await settings.close()
}

test('selected results become a table and a PDF, and a project a table of all its jobs', async () => {
  const home = await openHome({ viewport: { width: 360, height: 720 } })
  const { app } = home
  await addStoredResults(app, { count: 8, kinds: ['loop', 'cord'], inspected: ['A-0003'] })
  await addStoredResults(app, { count: 2, kinds: ['copper'], job: 'Copper Test' })
  await chooseLogo(home)
  const results = await home.openResults()

  await results.start('Report', 'A-0001', 'A-0003')
  await chooseFormat(app, 'CSV')
  await app.byTestId('Network').click()
  await app.byTestId('btnCSVExport').click()
  const [header, ...rows] = await readTable(app, /^MultipleTestdata_.*\.csv$/)
  expect(rows.map(([label]) => label)).toEqual(['A-0001', 'A-0003'])
  expect(header).toContain('Job')
  await app.byTestId('CSVExportModal').waitFor({ state: 'detached' })

  await results.start('Report', 'A-0001', 'A-0003')
  await app.byTestId('includeInspections').click()
  await app.byTestId('includeStatistics').waitFor({ state: 'detached' })
  await chooseFormat(app, 'PDF')
  const pdf = await readReport(app, /^Local Default_MM Fiber.*\.pdf$/)
  expect(await readPictures(pdf)).toContainEqual({ width: 480, height: 120, color: [0, 192, 64] })
  const pages = await readTexts(pdf)
  expect(pages.map(text => text.slice(0, 16))).toEqual(
    ['Cable ID: A-0001Test', 'Cable ID: A-0003Test', 'Inspection: A-0003Project'].map(start =>
      withoutSpaces(start).slice(0, 16),
    ),
  )
  expect(pages[0]).toMatch(/Version:\d+\.\d+\.\d+ReportPrinted/)
  await app.byTestId('ExportModal').waitFor({ state: 'detached' })
  await results.goHome()

  const projects = await home.openProjects()
  await projects.start('Report', 'Local Default')
  await chooseFormat(app, 'CSV')
  await app.byTestId('btnCSVExport').click()
  const all = await readTable(app, /^Local Default_Report\.csv$/)
  expect(all.filter(([first]) => first === 'Label')).toHaveLength(2)
  expect(all).toHaveLength(2 + 8 + 2)
})

test('a tester measures its light, and gets its certificate of calibration', async () => {
  const home = await openHome({ viewport: { width: 360, height: 720 } })
  const { app } = home
  await simulateTesters(home)
  const testers = await home.openTesters()
  await testers.connect('MM-demo-tester')
  await home.tester.getByText('MM-demo-tester').waitFor()
  await home.openSettings()
  await app.byTestId('CalibrationNavigationBtn').click()
  // The whole row is the button.
  await app.page.getByText('Print Calibration Certificate').click()
  await pressOk(app)
  const pages = await readTexts(await readReport(app, /^Calibration Certificate_.*\.pdf$/))
  expect(pages).toEqual([
    expect.stringMatching(/^CertificateofCalibration.*ModelNumber:NoxelMultiMode.*Ver/),
    expect.stringMatching(/^LABORATORY.*850nm-\d+\.\d\d1300nm-\d+\.\d\dTable2/),
  ])
  await app.byTestId('FinishedReport').waitFor()
})

/** No report goes to the disk until the answer is called. */
async function holdWriting(app: App): Promise<() => Promise<void>> {
  await app.ask(async ({ files }) => {
    const append = files.append.bind(files)
    const held = new Promise<void>(resolve => Object.assign(globalThis, { writeOn: resolve }))
    files.append = async (...part) => {
      await held
      return append(...part)
    }
  })
  return () => app.page.evaluate(() => (globalThis as unknown as { writeOn(): void }).writeOn())
}

test('a report shows how far it is, can be cancelled, and names what it could not read', async () => {
  const home = await openHome({ viewport: { width: 360, height: 720 } })
  const { app } = home
  const stored = await addStoredResults(app, { count: 60 })
  const damaged = stored.filter((_, index) => index % 40 === 7).map(({ ID }) => ID!)
  await app.ask(async ({ files }, names) => {
    const folder = 'Marvex/Projects/Local Default/MM Fiber Certification/TestResults'
    for (const { path } of await files.list(folder)) {
      const text = await files.readText(path)
      if (names.some(name => text.includes(name))) await files.write(path, text.slice(0, -9))
    }
  }, damaged)
  const projects = await home.openProjects()
  await projects.start('Report', 'Local Default')
  const progress = app.byTestId('progressBarLoading')
  const writeOn = await holdWriting(app)
  await app.byTestId('btnExportOK').click()
  await progress.getByText(/^[1-9]\d?%$/).waitFor()
  await app.byTestId('btnExportCancel').click()
  await writeOn()
  await progress.waitFor({ state: 'detached' })
  const find = () => app.ask(async ({ files }) => (await files.list('')).map(({ name }) => name))
  expect(await find()).toEqual(['Marvex'])

  await app.byTestId('btnExportOK').click()
  const missing = await app.byTestId('UnreadableResults').innerText()
  expect(missing.split('\n').slice(1)).toEqual(['A-0008', 'A-0048'])
  const pages = await readTexts(await readReport(app, /^Local Default_Report\.pdf$/))
  const labels = pages.flatMap(text => /CableID:(A-\d{4})/.exec(text)?.[1] ?? [])
  expect(new Set(labels).size).toBe(58)
})
