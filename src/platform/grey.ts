/** A picture of shades, row by row; 255 is white. */
export interface Grey {
  width: number
  height: number
  data: Float32Array
}

export function toGrey({
  width,
  height,
  data,
}: Pick<ImageData, 'width' | 'height' | 'data'>): Grey {
  const grey = new Float32Array(width * height)
  for (let i = 0; i < grey.length; i++) {
    grey[i] = 0.3 * data[4 * i]! + 0.59 * data[4 * i + 1]! + 0.11 * data[4 * i + 2]!
  }
  return { width, height, data: grey }
}
