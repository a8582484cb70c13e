import { CustomFontSubsetEmbedder, type PDFContext, type PDFRef } from '@cantoo/pdf-lib'
import type { Face } from './fontFiles'

interface Letter {
  /** Its number in the embedded font. */
  hex: string
  /** Of a text one unit high. */
  width: number
}

/** A font of one PDF, which holds only the letters that were drawn. */
export class PdfFont {
  private readonly letters = new Map<number, Letter>()

  private constructor(
    readonly name: string,
    private readonly face: Face,
    private readonly embedder: CustomFontSubsetEmbedder,
  ) {}

  static async create(name: string, face: Face): Promise<PdfFont> {
    const embedder = await CustomFontSubsetEmbedder.for({ create: () => face.font }, face.bytes)
    return new PdfFont(name, face, embedder)
  }

  get isUsed(): boolean {
    return this.letters.size > 0
  }

  letter(code: number): Letter {
    const known = this.letters.get(code)
    if (known) return known
    const { font } = this.face
    const letter = {
      hex: this.embedder.encodeText(String.fromCodePoint(code)).asString(),
      width: font.glyphForCodePoint(code).advanceWidth / font.unitsPerEm,
    }
    this.letters.set(code, letter)
    return letter
  }

  embed(context: PDFContext): Promise<PDFRef> {
    return this.embedder.embedIntoContext(context)
  }
}
