import { mkdir, writeFile } from 'node:fs/promises'
import type { Locator } from 'playwright-core'
import type { App } from '../../e2e/app'
import { untilStill } from '../../e2e/inspector'

export const pictureFolder = '.cache/manuals'

/** Between what a picture is of and its edge, in pixels of the phone. */
const EDGE = 10

interface View {
  /** Gets a ring: the reader is to press it. */
  press?: Locator
  /** The picture is as high as the dialog that is open. */
  isDialog?: boolean
  /** The picture begins above it, else at the top of the screen. */
  start?: Locator
  /** The picture ends beneath it, else at the end of the screen. */
  end?: Locator
}

/** Pictures of the app for its manuals. */
export class Camera {
  constructor(
    private readonly app: App,
    private readonly edition: string,
  ) {}

  async take(name: string, { press, isDialog, start, end }: View = {}): Promise<void> {
    const { page } = this.app
    await untilStill(this.app)
    const ring = press && (await press.boundingBox())
    if (ring) await page.evaluate(drawRing, ring)
    const { width, height } = page.viewportSize()!
    const card = isDialog ? page.locator('[role=dialog] > * > *').first() : undefined
    const [first, last] = [await (start ?? card)?.boundingBox(), await (end ?? card)?.boundingBox()]
    const y = first ? Math.max(0, first.y - EDGE) : 0
    const bottom = last ? Math.min(height, last.y + last.height + EDGE) : height
    const bytes = await page.screenshot({ clip: { x: 0, y, width, height: bottom - y } })
    await mkdir(`${pictureFolder}/${this.edition}`, { recursive: true })
    await writeFile(`${pictureFolder}/${this.edition}/${name}.png`, bytes)
    await page.evaluate(() => document.querySelector('#ring')?.remove())
  }
}

function drawRing({
  x,
  y,
  width,
  height,
}: NonNullable<Awaited<ReturnType<Locator['boundingBox']>>>) {
  const ring = document.createElement('div')
  ring.id = 'ring'
  Object.assign(ring.style, {
    position: 'fixed',
    zIndex: '9999',
    left: `${x - 5}px`,
    top: `${y - 5}px`,
    width: `${width + 10}px`,
    height: `${height + 10}px`,
    border: '4px solid #ff6a00',
    borderRadius: '12px',
    pointerEvents: 'none',
  })
  document.body.append(ring)
}
