/*
 * Finds the built address of a font file, reads it and parses it with fontkit. Each file has one
 * promise in a shared map, so callers that ask while it is still being read wait for the same
 * read. The bytes stay beside the parsed font, because the browser's `FontFace` is made from them.
 */
import { create, type Font, registerFormat } from 'fontkit/core'
import { WOFFFont } from 'fontkit/formats/WOFFFont'
import { readBuiltFile } from '../../platform/builtFile'

registerFormat(WOFFFont)

const addresses = import.meta.glob<string>(
  [
    '/node_modules/@fontsource/{open-sans,arimo}/files/*-{latin,latin-ext,greek,cyrillic,vietnamese}-{400,700}-normal.woff',
    '/node_modules/@fontsource/tinos/files/tinos-latin-{400,700}-normal.woff',
    '/node_modules/@fontsource/dejavu-sans/files/dejavu-sans-latin-400-normal.woff',
    '/node_modules/@fontsource/noto-sans-jp/files/noto-sans-jp-japanese-400-normal.woff',
    '/node_modules/@fontsource/noto-sans-sc/files/noto-sans-sc-chinese-simplified-400-normal.woff',
  ],
  { query: '?url', import: 'default', eager: true },
)

export interface Face {
  font: Font
  bytes: Uint8Array<ArrayBuffer>
}

const loaded = new Map<string, Promise<Face>>()

/** Reads a font by its place among the packages. It stays: the next report needs it again. */
export function loadFace(file: string): Promise<Face> {
  const known = loaded.get(file)
  if (known) return known
  const address = addresses[`/node_modules/@fontsource/${file}-normal.woff`]
  if (!address) throw new Error(`No font ${file}`)
  const face = readBuiltFile(address).then(bytes => ({ bytes, font: create(bytes) as Font }))
  loaded.set(file, face)
  // A failed read leaves the map, so that the next call tries again; callers still get the failure
  // from their own promise.
  face.catch(() => loaded.delete(file))
  return face
}
