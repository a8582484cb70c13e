/** Pictures of what the app shows. */
export interface ScreenPicture {
  /** A JPEG of all that the element holds, also of what has been scrolled out of view. */
  take(element: HTMLElement, quality: number): Promise<Blob>
}

/** What is longer would take more memory than phones give, or than a JPEG can hold. */
const LONGEST = 32_000

export const createScreenPicture = (): ScreenPicture => ({
  async take(element, quality) {
    const { domToBlob } = await import('modern-screenshot')
    return domToBlob(element, {
      type: 'image/jpeg',
      quality,
      // A phone draws its own text as sharp as this.
      scale: Math.min(2, LONGEST / element.scrollHeight),
      width: element.scrollWidth,
      height: element.scrollHeight,
      // What is scrolled would stay cut off, and a JPEG has no see-through parts.
      style: { overflow: 'visible', height: 'auto' },
      backgroundColor: '#fff',
    })
  },
})
