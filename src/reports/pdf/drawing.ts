import type { Color } from './colors'
import type { FontSet } from './fonts'
import { short, shorts } from './numbers'
import type { PdfFont } from './pdfFonts'

/** From the units of a drawing to pixels of its page, as `DOMMatrix` has it. */
export type Matrix = Pick<DOMMatrixReadOnly, 'a' | 'b' | 'c' | 'd' | 'e' | 'f'>

export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

export interface TextStyle {
  family: string
  isBold: boolean
  /** In pixels. */
  size: number
  color: Color
  letterSpacing: number
}

export interface Line extends TextStyle {
  text: string
  x: number
  baseline: number
  /** As the browser has laid it out. */
  width: number
  /** Where the text is part of a drawing. */
  matrix?: Matrix
}

/** Letters that follow each other in one font. */
interface Run {
  font: PdfFont
  isThin: boolean
  letters: { hex: string; width: number; isSpace: boolean }[]
}

/** How much of its height a letter gains when it is made bold. */
const BOLDER = 0.03

const isUpright = ({ a, b, c, d }: Matrix): boolean =>
  Math.abs(b) < 0.001 && Math.abs(c) < 0.001 && a > 0 && Math.abs(a - d) < 0.001 * a

/**
 * The contents of one page, in pixels from its top left corner. Texts stand above everything else:
 * nothing on a report covers one.
 */
export class Drawing {
  private readonly shapes: string[] = []
  private readonly texts: string[] = []
  private readonly state = new Map<string, string>()
  /** Where the last line began; nothing after a text that was turned. */
  private start: { x: number; y: number } | undefined

  constructor(
    private readonly fonts: FontSet,
    /** Of the page in the PDF, in points. */
    private readonly height: number,
    /** Points for a pixel. */
    private readonly scale: number,
    private readonly alphaState: (alpha: number) => string,
  ) {}

  /** What goes into the PDF. */
  toString(): string {
    const { scale, height } = this
    const page = `${short(scale, 5)} 0 0 ${short(-scale, 5)} 0 ${short(height)} cm`
    const texts = this.texts.length > 0 ? ['BT', ...this.texts, 'ET'] : []
    return [page, ...this.shapes, ...texts].join('\n')
  }

  /** Adds operators as they are. They must leave the state as they found it. */
  add(...operators: string[]): void {
    this.shapes.push(...operators)
  }

  /** `path` holds the operators of an outline. */
  fill(path: string, color: Color, rule: 'f' | 'f*' = 'f'): void {
    this.paint(color, `${color.rgb} rg\n${path} ${rule}`)
  }

  stroke(path: string, color: Color, width: number, style = ''): void {
    const pen = `${color.rgb} RG ${short(width)} w ${style}`.trim()
    this.paint(color, `${pen}\n${path} S`, style !== '')
  }

  rectangle({ left, top, right, bottom }: Box, color: Color): void {
    if (right <= left || bottom <= top) return
    this.fill(`${shorts(left, top, right - left, bottom - top)} re`, color)
  }

  image(name: string, { left, top, right, bottom }: Box): void {
    // Pictures stand on their feet, and the page on its head.
    this.add(`q ${shorts(right - left, 0, 0, top - bottom, left, bottom)} cm /${name} Do Q`)
  }

  /** Whether one of our fonts has a letter. */
  knows(letter: string, { family, isBold }: Pick<TextStyle, 'family' | 'isBold'>): boolean {
    return this.fonts.find(family, isBold, letter.codePointAt(0)!) !== undefined
  }

  /** False when there are letters in it that no font of ours has. */
  text(line: Line): boolean {
    const runs = this.toRuns(line)
    if (!runs) return false
    const { matrix } = line
    const isTurned = matrix !== undefined && !isUpright(matrix)
    const zoom = matrix && !isTurned ? matrix.a : 1
    const letters = runs.flatMap(run => run.letters)
    const spacing = line.letterSpacing
    const natural =
      letters.reduce((sum, { width }) => sum + width, 0) * line.size + letters.length * spacing
    const spaces = letters.filter(({ isSpace }) => isSpace).length
    const rest = line.width - natural
    // What is too wide for its letters was justified; without a space it is another size than it says.
    const isJustified = rest > 0.3 && spaces > 0
    const fit = isJustified || Math.abs(rest) < 0.5 ? 1 : line.width / natural
    const size = line.size * fit * zoom
    this.place(line, isTurned)
    this.set('Tc', short(spacing * zoom))
    this.set('rg', line.color.rgb)
    for (const { font, isThin, letters } of runs) {
      this.set('Tf', `/${font.name} ${short(size)}`)
      this.set('Tr', isThin ? '2' : '0')
      if (isThin) this.texts.push(`${line.color.rgb} RG ${short(size * BOLDER)} w`)
      const gap = isJustified ? short((-1000 * rest) / spaces / line.size) : ''
      const hex = letters.map(letter => letter.hex + (gap && letter.isSpace ? `>${gap}<` : ''))
      this.texts.push(gap ? `[<${hex.join('')}>] TJ` : `<${hex.join('')}> Tj`)
    }
    return true
  }

  private place({ matrix, x, baseline }: Line, isTurned: boolean): void {
    if (matrix && isTurned) {
      const { a, b, c, d, e, f } = matrix
      const [left, top] = [a * x + c * baseline + e, b * x + d * baseline + f]
      this.texts.push(
        `${[a, b, -c, -d].map(part => short(part, 4)).join(' ')} ${shorts(left, top)} Tm`,
      )
      this.start = undefined
      return
    }
    const at = {
      x: Math.round((matrix ? matrix.a * x + matrix.e : x) * 10) / 10,
      y: Math.round((matrix ? matrix.d * baseline + matrix.f : baseline) * 10) / 10,
    }
    const { start } = this
    this.texts.push(
      start ? `${shorts(at.x - start.x, start.y - at.y)} Td` : `1 0 0 -1 ${shorts(at.x, at.y)} Tm`,
    )
    this.start = at
  }

  /** Writes what is not yet so. */
  private set(operator: string, value: string): void {
    const usual = operator === 'Tc' || operator === 'Tr' ? '0' : undefined
    if ((this.state.get(operator) ?? usual) === value) return
    this.state.set(operator, value)
    this.texts.push(`${value} ${operator}`)
  }

  private paint({ alpha }: Color, operators: string, isStyled = false): void {
    const isClear = alpha < 1
    if (isClear) this.add(`q /${this.alphaState(alpha)} gs`, operators, 'Q')
    else if (isStyled) this.add('q', operators, 'Q')
    else this.add(operators)
  }

  private toRuns({ text, family, isBold }: Line): Run[] | undefined {
    const runs: Run[] = []
    for (const character of text) {
      const code = character.codePointAt(0)!
      const found = this.fonts.find(family, isBold, code)
      if (!found) return undefined
      const { font, isThin } = found
      let run = runs.at(-1)
      if (run?.font !== font || run.isThin !== isThin) {
        run = { font, isThin, letters: [] }
        runs.push(run)
      }
      run.letters.push({ ...font.letter(code), isSpace: code === 0x20 })
    }
    return runs
  }
}
