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

answerCalls<SightParts>({
  sights: async () => ({
    inspect: async frame => inspect(await readPixels(new Blob([fromBase64(frame)]))),
  }),
})
