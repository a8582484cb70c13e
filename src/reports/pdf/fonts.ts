// The fonts of reports. The browser lays a page out with the very files that the PDF then holds.
import { LanguageOptions } from '../../core/constants'
import { CurrentLanguage } from '../../i18n/strings'
import { loadFace } from './fontFiles'
import { PdfFont } from './pdfFonts'

/** Which letters a file is loaded for. */
const subsets = {
  latin: /./,
  'latin-ext': /[\u0100-\u024f]/,
  greek: /\p{Script=Greek}/u,
  cyrillic: /\p{Script=Cyrillic}/u,
  vietnamese: /[\u0102\u0103\u0110\u0111\u0128\u0129\u01a0-\u01b0\u1ea0-\u1ef9]/,
}

/** Their names in style sheets, with the package that has their letters. */
const families = {
  'Open Sans': {
    name: 'open-sans',
    subsets: ['latin', 'latin-ext', 'greek', 'cyrillic', 'vietnamese'],
  },
  Arial: { name: 'arimo', subsets: ['latin', 'latin-ext', 'greek', 'cyrillic', 'vietnamese'] },
  'Times New Roman': { name: 'tinos', subsets: ['latin'] },
} as const satisfies Record<string, { name: string; subsets: readonly (keyof typeof subsets)[] }>

type Family = keyof typeof families

const HAN = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]/u
const KANA = /[\p{Script=Hiragana}\p{Script=Katakana}]/u

/** The two languages write the same Han letters differently. */
const isJapanese = (source: string): boolean =>
  CurrentLanguage === LanguageOptions.JAPANESE ||
  (CurrentLanguage !== LanguageOptions.CHINESE && KANA.test(source))

/** Letters that change their form or place beside others, which only the browser can do. */
const JOINING =
  /\p{Mark}|[\u200b-\u200f\u202a-\u202e]|\p{Script=Arabic}|\p{Script=Hebrew}|\p{Script=Thai}|\p{Script=Devanagari}/u

/** They stand in for letters that a family lacks, in their one weight. */
const standIns = {
  'Report Symbols': 'dejavu-sans/files/dejavu-sans-latin',
  'Report Japanese': 'noto-sans-jp/files/noto-sans-jp-japanese',
  'Report Chinese': 'noto-sans-sc/files/noto-sans-sc-chinese-simplified',
} as const

type StandIn = keyof typeof standIns

/** What `sans-serif` means in a report. */
export const SANS_SERIF = ['Open Sans', ...Object.keys(standIns)]
  .map(name => `"${name}"`)
  .join(', ')

/** A face that a letter is drawn with. */
interface Found {
  font: PdfFont
  /** It has no bold letters of its own. */
  isThin: boolean
}

/** As `unicode-range` takes them. */
function toRanges(codes: readonly number[]): string {
  const ranges: [number, number][] = []
  for (const code of codes.toSorted((a, b) => a - b)) {
    const last = ranges.at(-1)
    if (last && code <= last[1] + 1) last[1] = code
    else ranges.push([code, code])
  }
  return ranges.map(([from, to]) => `U+${from.toString(16)}-${to.toString(16)}`).join(', ')
}

/** The fonts that the pages of one PDF are laid out with, and then drawn. */
export class FontSet {
  /** By family and weight, the font of each letter. */
  private readonly letters = new Map<string, Map<number, PdfFont>>()
  private readonly fonts = new Map<string, Promise<PdfFont>>()

  /** `frame` is where the pages are laid out. */
  constructor(private readonly frame: Document) {}

  /** Loads what a document needs; `source` is all of it, with its style sheet. */
  async load(source: string): Promise<void> {
    const names = (Object.keys(families) as Family[]).filter(
      name => name === 'Open Sans' || source.includes(name),
    )
    await Promise.all(
      names.flatMap(family =>
        families[family].subsets
          .filter(subset => subsets[subset].test(source))
          .flatMap(subset =>
            [400, 700].map(weight => {
              const { name } = families[family]
              return this.add(family, weight, `${name}/files/${name}-${subset}-${weight}`)
            }),
          ),
      ),
    )
    const used = new Set(source)
    const order: StandIn[] = isJapanese(source)
      ? ['Report Japanese', 'Report Chinese']
      : ['Report Chinese', 'Report Japanese']
    await this.standIn('Report Symbols', used, letter => !HAN.test(letter))
    for (const name of order) await this.standIn(name, used, letter => HAN.test(letter))
  }

  /** What the browser takes for a letter. */
  find(family: string, isBold: boolean, code: number): Found | undefined {
    const own = this.letters.get(`${family} ${isBold ? 700 : 400}`)?.get(code)
    if (own) return { font: own, isThin: false }
    for (const name of Object.keys(standIns)) {
      const font = this.letters.get(`${name} 400`)?.get(code)
      if (font) return { font, isThin: isBold }
    }
    return undefined
  }

  /** The fonts whose letters were drawn. */
  async used(): Promise<PdfFont[]> {
    return (await Promise.all(this.fonts.values())).filter(({ isUsed }) => isUsed)
  }

  private async standIn(
    name: StandIn,
    source: ReadonlySet<string>,
    isFor: (letter: string) => boolean,
  ): Promise<void> {
    const isMissing = [...source].some(
      letter => isFor(letter) && !this.find('Open Sans', false, letter.codePointAt(0)!),
    )
    if (isMissing) await this.add(name, 400, `${standIns[name]}-400`)
  }

  private async add(family: string, weight: number, file: string): Promise<void> {
    const isNew = !this.fonts.has(file)
    if (isNew) this.fonts.set(file, this.open(family, weight, file))
    try {
      await this.fonts.get(file)
    } catch (error) {
      this.fonts.delete(file)
      throw error
    }
  }

  private async open(family: string, weight: number, file: string): Promise<PdfFont> {
    const name = `F${this.fonts.size + 1}`
    const face = await loadFace(file)
    const font = await PdfFont.create(name, face)
    const key = `${family} ${weight}`
    const letters = this.letters.get(key) ?? new Map<number, PdfFont>()
    this.letters.set(key, letters)
    const codes = face.font.characterSet.filter(
      code => !letters.has(code) && !JOINING.test(String.fromCodePoint(code)),
    )
    for (const code of codes) letters.set(code, font)
    const { FontFace } = this.frame.defaultView!
    const browserFace = new FontFace(family, face.bytes, {
      // A stand-in is made bolder by the PDF: the browser would make it wider as well.
      weight: family in standIns ? '100 900' : String(weight),
      unicodeRange: toRanges(codes),
    })
    this.frame.fonts.add(await browserFace.load())
    return font
  }
}
