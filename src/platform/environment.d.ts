interface ImportMetaEnv {
  /** From package.json. */
  readonly APP_VERSION: string
  /** Chooses the edition that a browser shows; in the Android shell the installed package does. */
  readonly VITE_PACKAGE_ID?: string
  readonly VITE_BUILD_NUMBER?: string
}

declare module 'virtual:shipped-files' {
  /** Paths of all files in the asset folder, written by the build. */
  const paths: string[]
  export default paths
}

declare module 'tesseract.js-core/tesseract-core-simd-lstm.js' {
  export interface TessBaseAPI {
    /** Answers 0 when it knows the language. */
    Init(folder: null, language: string, engine: number): number
    SetVariable(name: string, value: string): void
    /** Takes the file "/input". */
    SetImageFile(orientation: number, angle: number): void
    Recognize(monitor: null): void
    GetUTF8Text(): string
    MeanTextConf(): number
  }
  export default function createCore(options: {
    locateFile: () => string
    print: () => void
    printErr: () => void
  }): Promise<{
    FS: { writeFile(path: string, content: Uint8Array): void }
    TessBaseAPI: new () => TessBaseAPI
  }>
}

declare module 'pdfjs-dist/image_decoders/pdf.image_decoders.mjs' {
  /** Reads JPEG files where there is no browser, in tests. */
  export class JpegImage {
    width: number
    height: number
    parse(file: Uint8Array): void
    getData(wanted: {
      width: number
      height: number
      forceRGBA: true
    }): Uint8ClampedArray<ArrayBuffer>
  }
}
