// The PDF engine in a page of its own, for tests and for measuring its speed.

import { type Platform, setPlatform } from '../../src/platform/platform'
import { createMemoryFiles } from '../../src/platform/standIns/filesMemory'

const files = createMemoryFiles()

setPlatform({
  files,
  device: { packageId: 'app.marvex', locale: 'en-US' },
  keyValue: { get: async () => null, set: async () => {}, remove: async () => {} },
  lifecycle: { onForeground: () => {}, onBackground: () => {} },
} as unknown as Platform)

// The app's modules expect a platform to be there when they load.
const [{ writePdfReport, PdfConverter }, { sampleDocument, sampleMpoDocument }] = await Promise.all(
  [import('../../src/reports/pdf/writePdf'), import('../../src/reports/samplePages')],
)

const stand = { files, writePdfReport, PdfConverter, sampleDocument, sampleMpoDocument }
export type Stand = typeof stand

Object.assign(globalThis, { stand })
