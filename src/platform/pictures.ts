/** A canvas of at least one dot, to draw on and to read from. */
export function canvasOf(
  width: number,
  height: number,
): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(width))
  canvas.height = Math.max(1, Math.round(height))
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.imageSmoothingQuality = 'high'
  return [canvas, context]
}

export async function encodePicture(
  canvas: HTMLCanvasElement,
  type: 'image/jpeg' | 'image/png',
  quality?: number,
): Promise<Uint8Array> {
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, type, quality))
  if (!blob) throw new Error('A picture could not be written')
  return new Uint8Array(await blob.arrayBuffer())
}

export interface Picture {
  content: Uint8Array
  extension: 'jpg' | 'png'
}

/**
 * The picture in a file, whole, drawn anew with no side longer than so many dots. Nothing else of the file
 * is left: no place where a photo was taken, no script of a drawing. Rejects when the file is no picture.
 */
export async function redrawPicture(file: Blob, longestSide: number): Promise<Picture> {
  const image = new Image()
  const address = URL.createObjectURL(file)
  try {
    image.src = address
    await image.decode()
    const { naturalWidth, naturalHeight } = image
    const fit = longestSide / Math.max(naturalWidth, naturalHeight)
    // Drawings are sharp at any size.
    const scale = file.type.startsWith('image/svg') ? fit : Math.min(1, fit)
    const [canvas, context] = canvasOf(naturalWidth * scale, naturalHeight * scale)
    context.drawImage(image, 0, 0, canvas.width, canvas.height)
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
    const isClear = data.some((value, index) => index % 4 === 3 && value < 255)
    return isClear
      ? { content: await encodePicture(canvas, 'image/png'), extension: 'png' }
      : { content: await encodePicture(canvas, 'image/jpeg', 0.9), extension: 'jpg' }
  } finally {
    URL.revokeObjectURL(address)
  }
}
