import { Zip, ZipDeflate } from 'fflate'

/** An archive of a single file, in the pieces in which that grows: none of it stays in memory. */
export async function* zipOne(
  name: string,
  texts: AsyncIterable<string>,
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const pieces: Uint8Array<ArrayBuffer>[] = []
  const zip = new Zip((error, piece) => {
    if (error) throw error
    pieces.push(piece as Uint8Array<ArrayBuffer>)
  })
  const file = new ZipDeflate(name, { level: 3 })
  zip.add(file)
  const encoder = new TextEncoder()
  for await (const text of texts) {
    file.push(encoder.encode(text))
    yield* pieces.splice(0)
  }
  file.push(new Uint8Array(), true)
  zip.end()
  yield* pieces
}
