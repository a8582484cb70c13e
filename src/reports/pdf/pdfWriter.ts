/*
 * Shows HTML documents in a page frame and turns what the browser has laid out into the pages of
 * one growing PDF. `open` makes the writer, `add` is called for one document after another,
 * `finish` ends the file and `close` gives up the frame. Fonts and opacity states are shared by
 * all documents. The pages refer to them by name, so they can be written at the very end.
 */
import type { PDFRef } from '@cantoo/pdf-lib'
import { breathe } from '../../core/pause'
import { Baselines } from './baselines'
import { Drawing } from './drawing'
import { FontSet } from './fonts'
import { PageFrame } from './frame'
import { Images } from './images'
import { short } from './numbers'
import { PageWalk } from './pageWalk'
import { PdfFile } from './pdfFile'
import { cutSheets, fixedParts, type Sheet } from './sheets'

/** In points. */
export interface Paper {
  width: number
  height: number
}

/** Pixels of a page on the screen for each point of paper. */
const PIXELS = 96 / 72

/** Writes HTML documents into one PDF, one after another. */
export class PdfWriter {
  private readonly file: PdfFile
  private readonly images: Images
  private readonly fonts: FontSet
  private readonly baselines: Baselines
  private readonly alphaStates = new Map<number, string>()

  private constructor(
    private readonly frame: PageFrame,
    private readonly paper: Paper,
    write: (bytes: Uint8Array<ArrayBuffer>) => void,
  ) {
    this.file = new PdfFile(write)
    this.images = new Images(this.file)
    this.fonts = new FontSet(frame.document)
    this.baselines = new Baselines(frame.document)
  }

  /** `write` gets the PDF in pieces, as it grows. */
  static async open(
    paper: Paper,
    write: (bytes: Uint8Array<ArrayBuffer>) => void,
  ): Promise<PdfWriter> {
    const frame = await PageFrame.open(paper.width * PIXELS, paper.height * PIXELS)
    return new PdfWriter(frame, paper, write)
  }

  /** Adds the pages of a complete HTML document: all of them, or none when it fails. */
  async add(html: string, signal?: AbortSignal): Promise<void> {
    await this.fonts.load(html)
    const body = await this.frame.show(html)
    const { width, height } = this.paper
    const fixed = fixedParts(body)
    // Pages are held back until the last sheet is drawn. When a sheet fails or the signal aborts,
    // none has reached the file, so the same document can be added again without doubled pages.
    const pages: string[] = []
    for (const sheet of cutSheets(body, height / width)) {
      const shown = [...fixed, ...sheet.elements]
      for (const image of body.ownerDocument.images) {
        if (shown.some(element => element.contains(image))) await this.images.add(image)
      }
      // Draw before the loop asks for the next sheet: `cutSheets` hides the elements of a page
      // again once it goes on.
      pages.push(this.draw(sheet, fixed))
      await breathe()
      signal?.throwIfAborted()
    }
    // An empty document is an empty page, as on any printer.
    if (pages.length === 0) pages.push('')
    for (const page of pages) this.file.addPage(page, width, height)
  }

  /** Writes the end of the file. Answers how many pages it has. */
  async finish(): Promise<number> {
    const fonts: Record<string, PDFRef> = {}
    // Embedding puts objects into the file's context, so it has to come before `file.finish`,
    // which writes out what is there.
    for (const font of await this.fonts.used()) {
      fonts[font.name] = await font.embed(this.file.context)
    }
    const states = [...this.alphaStates].map(([alpha, name]) => [name, { ca: alpha, CA: alpha }])
    this.file.finish({
      Font: fonts,
      XObject: this.images.resources,
      ExtGState: Object.fromEntries(states),
    })
    return this.file.pageCount
  }

  close(): void {
    this.frame.close()
  }

  private draw({ elements, box }: Sheet, fixed: readonly Element[]): string {
    const { paper, images, baselines } = this
    const paperBox = { left: 0, top: 0, right: box.right, bottom: box.bottom - box.top }
    // A sheet begins at 0, so its right edge is its width. A sheet 800 pixels wide on paper of 600
    // points gives 0.75, and a wider layout is shrunk to the paper.
    const scale = paper.width / box.right
    const drawing = new Drawing(this.fonts, paper.height, scale, this.alphaState)
    const tools = {
      drawing,
      baselines,
      imageName: (image: HTMLImageElement) => images.nameOf(image),
      drawLetters: (...letters: Parameters<Images['addLetters']>) =>
        drawing.image(images.addLetters(...letters), letters[1]),
    }
    const { document } = this.frame
    new PageWalk(document, tools, box).draw(elements)
    new PageWalk(document, tools, paperBox).draw(fixed)
    return drawing.toString()
  }

  private readonly alphaState = (alpha: number): string => {
    // Hundredths keep the number of states small: 0.499 and 0.501 both become 0.5 and share one
    // name. An arrow function, as it is handed to `Drawing` without its object.
    const rounded = Math.round(alpha * 100) / 100
    const name = this.alphaStates.get(rounded) ?? `A${short(rounded * 100)}`
    this.alphaStates.set(rounded, name)
    return name
  }
}
