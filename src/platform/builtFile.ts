/** A file that the build put beside the app, such as a font; `address` as `?url` imports give it. */
export async function readBuiltFile(
  address: string,
  signal?: AbortSignal,
): Promise<Uint8Array<ArrayBuffer>> {
  const answer = await fetch(address, { signal })
  // A server may answer a missing file with the start page.
  if (!answer.ok || answer.headers.get('content-type')?.includes('html')) {
    throw new Error(`Not loaded: ${address}`)
  }
  return new Uint8Array(await answer.arrayBuffer())
}
