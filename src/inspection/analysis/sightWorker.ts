// Looks at end faces, which would hold up the screen.
import { fromBase64 } from '../../platform/base64'
import { readPixels } from '../../platform/pictures'
import { answerCalls } from '../../platform/workerCalls'
import { inspect, type Sight } from './sight'

export interface SightParts {
  sights: {
    /** Takes a JPEG file in Base64. */
    inspect(frame: string): Promise<Sight>
  }
}

/** Cameras for television have oblong pixels, and a round fiber looks oval in them. */
const squareSizes: Record<string, { width: number; height: number } | undefined> = {
  '720x576': { width: 768, height: 576 },
  '720x480': { width: 640, height: 480 },
}

answerCalls<SightParts>({
  sights: async () => ({
    async inspect(frame) {
      const file = new Blob([fromBase64(frame)])
      const sight = inspect(await readPixels(file))
      const size = squareSizes[`${sight.width}x${sight.height}`]
      return size && sight.trouble === 'NO_FACE' ? inspect(await readPixels(file, size)) : sight
    },
  }),
})
