// "npm run manuals" takes the pictures of the manuals and writes their PDFs into the shipped files.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll, describe, expect, inject, test } from 'vitest'
import type { Stand } from '../../e2e/pdfStand/stand'
import { readTexts } from '../../e2e/pdfTexts'
import { serve } from '../../e2e/server'
import { buildSettings } from '../../src/core/buildSettings'
import { assetFolder } from '../../src/platform/assetFolder'
import { serveStand } from '../stand'
import { pictureFolder } from './camera'
import { bindManual, PAGE, printManual } from './pages'
import { pictureCopper, pictureFiber, pictureResults, pictureSettings } from './pictures'

const here = import.meta.dirname

/** The app as the partner ships it. */
async function servePartner() {
  const outDir = `${process.cwd()}/.cache/partnerApp`
  // Vite copies variables that begin with VITE_ into the code it builds, so the partner's id has
  // to be set before the build starts.
  process.env.VITE_PACKAGE_ID = buildSettings.packageIds.partnerAndroid
  await build({ logLevel: 'error', build: { outDir, emptyOutDir: true } })
  return serve(outDir)
}

// Vitest runs the two groups in the order of the file, and the documents read the picture files
// from the disk, so the pictures come first.
describe('pictures', () => {
  const main = { name: 'main' }
  test('fiber', () => pictureFiber(main))
  test('copper', () => pictureCopper(main))
  test('results', () => pictureResults(main))
  test('settings', () => pictureSettings(main))
  // The partner's build has to stay served until both walks through it are over.
  test('partner', async () => {
    const { address, stop } = await servePartner()
    const partner = { name: 'partner', address }
    await pictureFiber(partner)
    await pictureCopper(partner)
    await stop()
  })
})

describe('documents', () => {
  let stand: Awaited<ReturnType<typeof serveStand>>
  beforeAll(async () => {
    stand = await serveStand('pdfStand')
  })
  // If the stand could not be built, nothing was assigned and there is nothing to close.
  afterAll(() => stand?.close())

  /** By the report engine, on pages that a phone can show whole. */
  async function writePdf(html: string): Promise<Uint8Array> {
    const browser = await chromium.launch({ executablePath: inject('browserPath') })
    const page = await browser.newPage()
    await page.goto(stand.address)
    // The converter is reached through a global that the page sets itself, which may happen after
    // the page has loaded.
    await page.waitForFunction(() => 'stand' in globalThis)
    // The function runs inside the browser and sees nothing of this scope, so text and size go in
    // as arguments. The factor 0.75 turns CSS pixels into points: 560 by 793 pixels become 420 by
    // 594.75 points, about A5.
    const bytes = await page.evaluate(
      async ([text, width, height]) => {
        const { files, PdfConverter } = (globalThis as unknown as { stand: Stand }).stand
        const options = { html: text, fileName: 'Manual', width, height }
        const { filePath } = await PdfConverter.convert(options)
        // A plain array of numbers survives the way out of the browser; the caller makes bytes of
        // it again.
        return [...(await files.readBytes(filePath))]
      },
      [html, PAGE.width * 0.75, PAGE.height * 0.75] as const,
    )
    await browser.close()
    return Uint8Array.from(bytes)
  }

  test.each([
    { text: 'user', edition: 'main', fileName: 'Marvex_User_Manual_V2.1.pdf' },
    { text: 'noxel', edition: 'main', fileName: 'Noxel Quick Start Guide.pdf' },
    { text: 'tavik', edition: 'main', fileName: 'Tavik Quick Start Guide.pdf' },
    { text: 'partner', edition: 'partner', fileName: 'TarnelloQuickStartUserGuide.pdf' },
  ])('$fileName', async ({ text: name, edition, fileName }) => {
    const text = await readFile(`${here}/${name}.md`, 'utf8')
    const pictures = new Map<string, string>()
    // Finds images without a description: "![](hub)" in a text of the main edition reads
    // main/hub.png. A picture that was not taken makes the reading fail, and the test with it.
    for (const [, picture] of text.matchAll(/!\[\]\((.+?)\)/g)) {
      const bytes = await readFile(`${pictureFolder}/${edition}/${picture}.png`)
      // The HTML goes to the browser as one string, so each picture travels inside it as a data
      // URL.
      pictures.set(picture!, `data:image/png;base64,${bytes.toString('base64')}`)
    }
    const isPartner = edition === 'partner'
    const pages = printManual({ text, isPartner, picture: picture => pictures.get(picture)! })
    const pdf = await writePdf(bindManual(pages))
    await mkdir(`${assetFolder}Marvex/PDF`, { recursive: true })
    await writeFile(`${assetFolder}Marvex/PDF/${fileName}`, pdf)
    // What is too long for its page goes on over another.
    const lengths = (await readTexts(pdf)).length
    // The PDF is already written at this point, so one that fails here can be opened to find the
    // long page.
    expect(lengths, 'A page is too long').toBe(pages.length)
    expect(pdf.length).toBeLessThan(700_000)
  })
})
