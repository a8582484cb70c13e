/*
 * Tests the PDF engine in a real browser. One served page with the engine and one browser are
 * shared, while each test opens a page of its own. HTML goes into that page, the engine writes a
 * file into the memory there, and its bytes come back to be read by a separate PDF library. Texts
 * are compared without spaces, since the gaps in a PDF need not be those of the page.
 */
import type { Browser, Page } from 'playwright-core'
import { chromium } from 'playwright-core'
import { afterAll, beforeAll, expect, inject, onTestFinished, test } from 'vitest'
import { serveStand } from '../scripts/stand'
import type { Stand } from './pdfStand/stand'
import { readTexts, withoutSpaces } from './pdfTexts'

let stand: Awaited<ReturnType<typeof serveStand>>
let browser: Browser

beforeAll(async () => {
  stand = await serveStand('pdfStand')
  browser = await chromium.launch({ executablePath: inject('browserPath') })
})

afterAll(async () => {
  // Either may be unset if the setup has failed, and the other has to be closed all the same.
  await browser?.close()
  await stand?.close()
})

/** A page with the engine. The test fails on any error in it. */
async function open(): Promise<Page> {
  const page = await browser.newPage()
  const problems: string[] = []
  page.on('pageerror', error => problems.push(error.message))
  // Registered before the page loads, so it is closed even if loading fails. Errors are checked at
  // the very end and so include late ones.
  onTestFinished(async () => {
    await page.close()
    expect(problems).toEqual([])
  })
  await page.goto(stand.address)
  // The engine's page sets this as its last act, after it has loaded the modules of the app.
  await page.waitForFunction(() => 'stand' in globalThis)
  return page
}

/** Runs in the page, with the engine. */
const use = <T, A>(page: Page, work: (stand: Stand, argument: A) => Promise<T>, argument?: A) =>
  page.evaluate(
    ([text, value]) => {
      const { stand } = globalThis as unknown as { stand: Stand }
      // Only data can be passed into the page, so the function travels as text and is built again
      // there. It must not use anything from around it in this file: what it needs comes in as the
      // argument.
      return new Function(`return ${text}`)()(stand, value) as Promise<T>
    },
    [work.toString(), argument] as const,
  )

const write = async (page: Page, html: string): Promise<Uint8Array> =>
  Uint8Array.from(
    await use(
      page,
      async ({ writePdfReport, files }, html) => {
        const path = await writePdfReport([html], { name: 'A', pageSize: 'A4', count: 1 })
        // The bytes cross over as a plain array and become a Uint8Array again on this side.
        return [...(await files.readBytes(path!))]
      },
      html,
    ),
  )

test.each([
  { project: 'City Hospital', job: 'Riser 1 → ✔ ✖ ↑ ●', operator: 'A. Technician' },
  { project: 'Städtisches Krankenhaus', job: 'Größe Ω ≤ 5 €', operator: 'Jörg Weiß' },
  {
    project: 'Городская больница',
    job: 'Útlum trasy ř, tłumienność łącza',
    operator: 'Иван Ёлкин',
  },
  { project: '市立病院の配線', job: 'ケーブル試験 測试', operator: '山田 太郎' },
])('a PDF has the texts of its pages: $project', async texts => {
  const page = await open()
  const html = await use(page, async (stand, texts) => stand.sampleDocument(3, texts), texts)
  const pdf = await readTexts(await write(page, html))
  // The browser itself now shows the same HTML, as the measure for the PDF. It comes after the
  // writing because it replaces the document of the engine's page.
  await page.setContent(html)
  const shown = await page.locator('.page').allInnerTexts()
  // Makes sure that the given texts are on the page at all; otherwise two equal but wrong results
  // would pass.
  expect(shown[2]).toContain(texts.operator)
  expect(pdf).toEqual(shown.map(withoutSpaces))
})

test('a cable has the whole of a long label on its page', async () => {
  const page = await open()
  // Gives 'Room 0/Room 1/…/Room 17', 133 characters without a break other than its spaces and
  // slashes.
  const label = Array.from({ length: 18 }, (_, part) => `Room ${part}`).join('/')
  const html = await use(page, async (stand, label) => stand.sampleDocument(1, { label }), label)
  expect((await readTexts(await write(page, html)))[0]).toContain(withoutSpaces(label))
})

test('a PDF has the texts of MPO pages, also those of their charts', async () => {
  const page = await open()
  const html = await use(page, async stand => stand.sampleMpoDocument(48))
  const pdf = await readTexts(await write(page, html))
  await page.setContent(html)
  // Takes the text as it stands in the markup, not as it is laid out, unlike the test with the
  // sample texts.
  const written = await page.locator('.page').allTextContents()
  expect(written).toHaveLength(2)
  expect(written[0]).toContain('48.50 dB')
  expect(pdf).toEqual(written.map(withoutSpaces))
})

/**
 * 60 rows of at least 40 px make 2400 px, enough for more than two sheets. The dot on a second
 * line of each row shows a cut: it would land on another sheet than its row's name.
 */
const flowing = `<style>
  body { margin: 0; padding: 20px 20px 50px }
  footer { position: fixed; left: 0; bottom: 0 }
  td { height: 40px }
</style><footer>Foot</footer>
<table><thead><tr><th>Head</th></tr></thead>${Array.from(
  { length: 60 },
  (_, index) => `<tr><td>Row${index}<br>.</td></tr>`,
).join('')}</table>`

test('a long page flows over sheets: each has the head and the foot, and no row is cut', async () => {
  const sheets = await readTexts(await write(await open(), flowing))
  expect(sheets.length).toBeGreaterThan(2)
  for (const sheet of sheets) expect(sheet).toMatch(/^Head(Row\d+\.)+Foot$/)
  // The numbers of all sheets together have to be 0 to 59 in order, so no row is lost, repeated or
  // moved.
  expect(sheets.join('').match(/\d+/g)?.map(Number)).toEqual([...Array(60).keys()])
})

test('rows of a table that belong together stay on one sheet', async () => {
  // One cell spans five rows, the first with A and four with B, so a whole zone reads as
  // 'Zone0ABBBB'. There are nine zones, so that the number stays a single digit, as the patterns
  // below expect.
  const zone = (index: number) =>
    `<tbody style="break-inside: avoid"><tr><td rowspan="5">Zone${index}</td><td>A</td></tr>${'<tr><td>B</td></tr>'.repeat(4)}</tbody>`
  const zones = Array.from({ length: 9 }, (_, index) => zone(index)).join('')
  const html = `<style>body { margin: 0; padding: 20px } td { height: 50px }</style>
    <table><thead><tr><th colspan="2">Head</th></tr></thead>${zones}</table>`
  const sheets = await readTexts(await write(await open(), html))
  expect(sheets.length).toBeGreaterThan(2)
  for (const sheet of sheets) expect(sheet).toMatch(/^Head(Zone\dABBBB)+$/)
  expect(sheets.join('').match(/\d/g)?.map(Number)).toEqual([...Array(9).keys()])
})

test('a page that is too long for its sheet is drawn smaller, and a clipped text is cut', async () => {
  // 80 lines are to fit into a box of 900 px that hides what runs over.
  const lines = Array.from({ length: 80 }, (_, index) => `<div>Line${index}</div>`).join('')
  const html = `<style>
    body { margin: 0 }
    .body { height: 900px; overflow: hidden }
    .short { width: 100px; white-space: nowrap; overflow: hidden; text-overflow: ellipsis }
  </style><section>
  <div class="short">A name that has no room</div><div class="body"><div data-fit>${lines}</div></div></section>`
  const [sheet] = await readTexts(await write(await open(), html))
  // The name ends early with an ellipsis, as its box is too narrow. Line79 is still there, so the
  // long part was made smaller and not cut off.
  expect(sheet).toMatch(/^Aname.{0,8}…Line0.*Line79$/)
})

test('a picture that is on each page is in the file once', async () => {
  const page = await open()
  const countPictures = async (pages: number): Promise<number> => {
    const html = await use(page, async (stand, count) => stand.sampleDocument(count), pages)
    // In latin1 each byte becomes one character, so a binary file can be searched as text.
    // Splitting gives one part more than there are pictures.
    const text = Buffer.from(await write(page, html)).toString('latin1')
    return text.split('/Subtype /Image').length - 1
  }
  const once = await countPictures(1)
  // Without this, a file with no pictures at all would pass the comparison below.
  expect(once).toBeGreaterThan(0)
  expect(await countPictures(5)).toBe(once)
})

test('nothing in a page runs or asks the network', async () => {
  const page = await open()
  // Listening starts when the engine's page has loaded, so its own files are not in the list.
  const answered: string[] = []
  // The browser also tells of requests that the frame's policy has stopped.
  page.on('response', response => answered.push(response.url()))
  // Tries a script, a handler of a failed picture, a background and a nested frame. The query in
  // the addresses marks the requests that come from here.
  const html = `<p>Text</p><script>parent.hasRun = true</script>
    <img src="${stand.address}?picture" onerror="parent.hasRun = true">
    <p style="background: url(${stand.address}?background)">More</p>
    <iframe srcdoc="<script>top.hasRun = true</script>"></iframe>`
  expect(await readTexts(await write(page, html))).toEqual(['TextMore'])
  expect(await page.evaluate(() => 'hasRun' in globalThis)).toBe(false)
  expect(answered.filter(url => url.includes('?'))).toEqual([])
})

test('a report tells its progress and takes the place of an earlier one', async () => {
  const outcome = await use(await open(), async ({ writePdfReport, files }) => {
    await files.write('City.pdf', 'earlier')
    const progress: number[] = []
    // The three pages share what is left after the start: (1 - 0.1) / 3 = 0.3 each, hence 0.4 and
    // 0.7. The last page is told as 0.98, and 1 follows at the end.
    const path = await writePdfReport(['<p>1</p>', '<p>2</p>', '<p>3</p>'], {
      name: 'City',
      pageSize: 'Letter',
      count: 3,
      start: 0.1,
      onProgress: fraction => progress.push(Math.round(fraction * 100) / 100),
    })
    // The first five bytes are enough to tell a PDF from the text 'earlier'.
    const start = new TextDecoder().decode(await files.readBytes('City.pdf', 0, 5))
    return { path, progress, start }
  })
  expect(outcome).toEqual({ path: 'City.pdf', progress: [0.4, 0.7, 0.98, 1], start: '%PDF-' })
})

test('a report that fails, is cancelled or has no page leaves the earlier one and nothing else', async () => {
  const outcomes = await use(await open(), async ({ writePdfReport, files }) => {
    await files.write('City.pdf', 'earlier')
    // Shared by all three runs, and once aborted it stays so. The failing run therefore has to
    // come before the cancelled one, or it would not get to its own error.
    const cancelling = new AbortController()
    async function* failing() {
      yield '<p>1</p>'
      throw new Error('unreadable')
    }
    async function* cancelled() {
      yield '<p>1</p>'
      cancelling.abort(new Error('cancelled'))
      yield '<p>2</p>'
    }
    // Counts through all folders, so that a temporary file left anywhere would raise the number
    // above 1.
    const countFiles = async (folder: string): Promise<number> => {
      const counts = (await files.list(folder)).map(({ path, isFolder }) =>
        isFolder ? countFiles(path) : 1,
      )
      return (await Promise.all(counts)).reduce((sum, count) => sum + count, 0)
    }
    const left: unknown[] = []
    for (const documents of [failing(), cancelled(), []]) {
      const options = { name: 'City', pageSize: 'A4', count: 2, signal: cancelling.signal } as const
      const answer = await writePdfReport(documents, options).catch(error => error.message)
      left.push([answer, await files.readText('City.pdf'), await countFiles('')])
    }
    // The last value shows that no frame is left behind in the page either.
    return [...left, document.querySelectorAll('iframe').length]
  })
  expect(outcomes).toEqual([
    ['unreadable', 'earlier', 1],
    ['cancelled', 'earlier', 1],
    ['cancelled', 'earlier', 1],
    0,
  ])
})
