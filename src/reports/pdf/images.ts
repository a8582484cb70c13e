/*
 * Redraws pictures on a canvas at the size that the page needs and stores them in the PDF as image
 * streams. Each stream gets a short name, which the page content uses and `resources` ties to its
 * object. Pictures of the document must have gone through `add` before `nameOf` can answer for
 * them, while `addLetters` makes its picture on demand and returns the name at once.
 */
import type { PDFRef } from '@cantoo/pdf-lib'
import { canvasOf, encodePicture } from '../../platform/pictures'
import type { Box, Line } from './drawing'
import type { PdfFile } from './pdfFile'

/** Dots of a picture for each pixel of the page: 288 to an inch. */
const SHARPNESS = 3

/**
 * Goes by how the data itself begins, not by the type that the address declares.
 */
const isPhoto = (address: string): boolean => /^data:[^,]*;base64,\/9j\//.test(address)
const isDrawing = (address: string): boolean => address.startsWith('data:image/svg')

/** The pictures of a PDF. One that is on many pages is in it once. */
export class Images {
  /**
   * From the address of a picture, or the key that `addLetters` builds, to its name in `refs`.
   */
  private readonly names = new Map<string, string>()
  private readonly refs: Record<string, PDFRef> = {}

  constructor(private readonly file: PdfFile) {}

  /** What the pages call by name. */
  get resources(): Readonly<Record<string, PDFRef>> {
    return this.refs
  }

  nameOf(image: HTMLImageElement): string | undefined {
    return this.names.get(image.src)
  }

  /** Takes a picture into the PDF, no larger than it is shown. */
  async add(image: HTMLImageElement): Promise<void> {
    const { src, naturalWidth, naturalHeight } = image
    if (this.names.has(src) || naturalWidth === 0) return
    const shown = image.getBoundingClientRect()
    // The larger ratio wins, so neither side gets too few dots: 1000 by 500 shown at 100 by 50
    // gives 0.3, a canvas of 300 by 150.
    const needed = SHARPNESS * Math.max(shown.width / naturalWidth, shown.height / naturalHeight)
    // Enlarging pixels adds no detail, but an SVG is drawn sharp at any size.
    const scale = isDrawing(src) ? needed : Math.min(1, needed)
    // A picture that is not displayed measures 0 and is left out; the negated test catches NaN
    // too.
    if (!(scale > 0)) return
    const [canvas, context] = canvasOf(naturalWidth * scale, naturalHeight * scale)
    context.drawImage(image, 0, 0, canvas.width, canvas.height)
    const ref = isPhoto(src)
      ? this.file.addStream(
          await encodePicture(canvas, 'image/jpeg', 0.85),
          this.describe(canvas),
          'DCTDecode',
        )
      : this.addPixels(canvas, context)
    this.names.set(src, this.register(ref))
  }

  /** A picture of letters that none of our fonts has, as the browser draws them. */
  addLetters({ text, isBold, size, color }: Line, box: Box): string {
    const key = `${text} ${isBold} ${size} ${color.rgb}`
    const known = this.names.get(key)
    if (known) return known
    const [width, height] = [box.right - box.left, box.bottom - box.top]
    const [canvas, context] = canvasOf(width * SHARPNESS, height * SHARPNESS)
    context.font = `${isBold ? 'bold ' : ''}${size * SHARPNESS}px sans-serif`
    // The PDF counts colors from 0 to 1, the canvas from 0 to 255: "1 0.2 0" becomes "255 51 0".
    context.fillStyle = `rgb(${color.rgb
      .split(' ')
      .map(part => Number(part) * 255)
      .join(' ')})`
    context.textBaseline = 'middle'
    // The last argument squeezes the text if the browser's letters would be wider than the canvas.
    context.fillText(text, 0, canvas.height / 2, canvas.width)
    const name = this.register(this.addPixels(canvas, context))
    this.names.set(key, name)
    return name
  }

  private register(ref: PDFRef): string {
    // Entries are never removed, so the count gives a name that is still free.
    const name = `I${Object.keys(this.refs).length + 1}`
    this.refs[name] = ref
    return name
  }

  private describe({ width, height }: HTMLCanvasElement, space = 'DeviceRGB') {
    return {
      Type: 'XObject',
      Subtype: 'Image',
      Width: width,
      Height: height,
      ColorSpace: space,
      BitsPerComponent: 8,
    }
  }

  /**
   * An RGB image in a PDF has no place for transparency, so the alpha values go into a gray image
   * of the same size, its soft mask. Pixel 2, for example, has its colors in bytes 8 to 10 and its
   * alpha in byte 11.
   */
  private addPixels(canvas: HTMLCanvasElement, context: CanvasRenderingContext2D): PDFRef {
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
    const count = data.length / 4
    const [colors, alphas] = [new Uint8Array(count * 3), new Uint8Array(count)]
    for (let pixel = 0; pixel < count; pixel++) {
      colors.set(data.subarray(pixel * 4, pixel * 4 + 3), pixel * 3)
      alphas[pixel] = data[pixel * 4 + 3]!
    }
    // Without a single translucent pixel the mask would change nothing, so it is left out.
    const isClear = alphas.some(alpha => alpha < 255)
    return this.file.addStream(colors, {
      ...this.describe(canvas),
      ...(isClear && { SMask: this.file.addStream(alphas, this.describe(canvas, 'DeviceGray')) }),
    })
  }
}
