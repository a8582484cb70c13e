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

/** The pixels of a picture file, stretched to a size if there is one. Works in a worker too. */
export async function readPixels(
  file: Blob,
  size?: { width: number; height: number },
): Promise<ImageData> {
  const bitmap = await createImageBitmap(file)
  const { width, height } = size ?? bitmap
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
  context.drawImage(bitmap, 0, 0, width, height)
  bitmap.close()
  return context.getImageData(0, 0, width, height)
}

export interface Picture {
  content: Uint8Array
  extension: 'jpg' | 'png'
}

/** A part of a picture: where its sides are, in shares of the width and height. */
export interface PicturePart {
  left: number
  top: number
  right: number
  bottom: number
}

export const wholePicture: PicturePart = { left: 0, top: 0, right: 1, bottom: 1 }

/** Rejects when the file is no picture. Its address lasts until `close`. */
export async function openPicture(
  file: Blob,
): Promise<{ image: HTMLImageElement; close: () => void }> {
  const image = new Image()
  const address = URL.createObjectURL(file)
  const close = () => URL.revokeObjectURL(address)
  try {
    image.src = address
    await image.decode()
    return { image, close }
  } catch (error) {
    close()
    throw error
  }
}

/**
 * A part of the picture in a file, drawn anew with no side longer than so many dots. Nothing else of the
 * file is left: no place where a photo was taken, no script of a drawing.
 */
export async function redrawPicture(
  file: Blob,
  longestSide: number,
  { left, top, right, bottom } = wholePicture,
): Promise<Picture> {
  const { image, close } = await openPicture(file)
  try {
    const width = image.naturalWidth * (right - left)
    const height = image.naturalHeight * (bottom - top)
    const fit = longestSide / Math.max(width, height)
    // Drawings are sharp at any size.
    const scale = file.type.startsWith('image/svg') ? fit : Math.min(1, fit)
    const [canvas, context] = canvasOf(width * scale, height * scale)
    context.drawImage(
      image,
      -left * image.naturalWidth * scale,
      -top * image.naturalHeight * scale,
      image.naturalWidth * scale,
      image.naturalHeight * scale,
    )
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
    const isClear = data.some((value, index) => index % 4 === 3 && value < 255)
    return isClear
      ? { content: await encodePicture(canvas, 'image/png'), extension: 'png' }
      : { content: await encodePicture(canvas, 'image/jpeg', 0.9), extension: 'jpg' }
  } finally {
    close()
  }
}
