// Reads print, which would hold up the screen.
import lettersAddress from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url'
import { gunzipSync } from 'fflate'
import createCore, { type TessBaseAPI } from 'tesseract.js-core/tesseract-core-simd-lstm.js'
import coreAddress from 'tesseract.js-core/tesseract-core-simd-lstm.wasm?url'
import type { Grey } from './grey'
import { cutLines } from './textLines'
import { answerCalls } from './workerCalls'

export interface TextParts {
  reader: Reader
}

/** Latin ones as they stand on labels; marks that a label cannot have would be seen in its dirt. */
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_./ '
const ONE_LINE = '7'
const NEURAL = 1
/** Per cent. Below it there is dirt, not print. */
const LEAST_CONFIDENCE = 30

/** The recogniser talks of its doubts. */
const ignore = (): void => {}

async function fetchLetters(): Promise<Uint8Array> {
  const answer = await fetch(lettersAddress)
  if (!answer.ok) throw new Error('The letters cannot be loaded.')
  const bytes = new Uint8Array(await answer.arrayBuffer())
  // Some hosts have the browser unpack such files.
  const isPacked = bytes[0] === 0x1f && bytes[1] === 0x8b
  return isPacked ? gunzipSync(bytes) : bytes
}

const toPgm = ({ width, height, data }: Grey): Uint8Array => {
  const head = new TextEncoder().encode(`P5\n${width} ${height}\n255\n`)
  const file = new Uint8Array(head.length + data.length)
  file.set(head)
  file.set(data, head.length)
  return file
}

class Reader {
  private constructor(
    private readonly recogniser: TessBaseAPI,
    private readonly show: (picture: Uint8Array) => void,
  ) {}

  static async open(): Promise<Reader> {
    const [core, letters] = await Promise.all([
      createCore({ locateFile: () => coreAddress, print: ignore, printErr: ignore }),
      fetchLetters(),
    ])
    core.FS.writeFile('eng.traineddata', letters)
    const recogniser = new core.TessBaseAPI()
    if (recogniser.Init(null, 'eng', NEURAL) !== 0) throw new Error('The letters are not known.')
    recogniser.SetVariable('tessedit_pageseg_mode', ONE_LINE)
    recogniser.SetVariable('tessedit_char_whitelist', LETTERS)
    return new Reader(recogniser, picture => core.FS.writeFile('/input', picture))
  }

  /** The lines of print in a photo, the surest first. */
  read(photo: ImageData): string[] {
    const lines = cutLines(photo).map(line => {
      this.show(toPgm(line))
      this.recogniser.SetImageFile(1, 0)
      this.recogniser.Recognize(null)
      const text = this.recogniser.GetUTF8Text().trim()
      return { text, confidence: this.recogniser.MeanTextConf() }
    })
    return lines
      .filter(({ text, confidence }) => text && confidence >= LEAST_CONFIDENCE)
      .sort((a, b) => b.confidence - a.confidence)
      .map(({ text }) => text)
  }
}

const opening = Reader.open()
// Each call of the reader hears of a failure.
opening.catch(ignore)
answerCalls<TextParts>({ reader: () => opening })
