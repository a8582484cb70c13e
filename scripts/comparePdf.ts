import { chromium, type Page } from 'playwright-core'
import { findBrowser } from '../e2e/findBrowser'
import type { Stand } from '../e2e/pdfStand/stand'
import { serveStand } from './stand'

const PAGES = 100
const ROUNDS = 5
/** How much more time and room than the browser's print a report may take. */
const LIMIT = 2

interface Outcome {
  milliseconds: number
  bytes: number
}

const write = (page: Page, html: string): Promise<Outcome> =>
  page.evaluate(async text => {
    const { writePdfReport, files } = (globalThis as unknown as { stand: Stand }).stand
    const start = performance.now()
    const path = await writePdfReport([text], { name: 'Speed', pageSize: 'A4', count: 1 })
    const milliseconds = performance.now() - start
    return { milliseconds, bytes: (await files.readBytes(path!)).length }
  }, html)

async function print(page: Page, html: string): Promise<Outcome> {
  const start = performance.now()
  await page.setContent(html)
  const { length } = await page.pdf({ preferCSSPageSize: true, printBackground: true })
  return { milliseconds: performance.now() - start, bytes: length }
}

/** The middle of several runs, as a busy machine has slow ones. */
function middle(outcomes: readonly Outcome[]): Outcome {
  return outcomes.toSorted((a, b) => a.milliseconds - b.milliseconds)[Math.floor(ROUNDS / 2)]!
}

const perPage = ({ milliseconds, bytes }: Outcome): string =>
  `${(milliseconds / PAGES).toFixed(1)} ms, ${(bytes / PAGES / 1024).toFixed(1)} KB a page`

/** Prints the figures. Answers whether the engine is within its limit. */
export async function comparePdf(): Promise<boolean> {
  const stand = await serveStand('pdfStand')
  const browser = await chromium.launch({ executablePath: await findBrowser() })
  try {
    const [engine, printer] = [await browser.newPage(), await browser.newPage()]
    await engine.goto(stand.address)
    await engine.waitForFunction(() => 'stand' in globalThis)
    const html = await engine.evaluate(
      count => (globalThis as unknown as { stand: Stand }).stand.sampleDocument(count),
      PAGES,
    )
    const outcomes = { engine: [] as Outcome[], print: [] as Outcome[] }
    // By turns, so that both meet the same load of the machine.
    for (let round = 0; round < ROUNDS; round++) {
      await engine.bringToFront()
      outcomes.engine.push(await write(engine, html))
      await printer.bringToFront()
      outcomes.print.push(await print(printer, html))
    }
    const [ours, theirs] = [middle(outcomes.engine), middle(outcomes.print)]
    console.log(`Engine: ${perPage(ours)}\nPrint:  ${perPage(theirs)}`)
    const time = ours.milliseconds / theirs.milliseconds
    const size = ours.bytes / theirs.bytes
    console.log(`Time ${time.toFixed(2)}, size ${size.toFixed(2)} of the print's (limit ${LIMIT})`)
    return time <= LIMIT && size <= LIMIT
  } finally {
    await browser.close()
    await stand.close()
  }
}
