import { useEffect, useRef } from 'react'
import { strings } from '../i18n/strings'
import styles from './FiberProbePreview.module.css'
import type { LiveVideo } from './liveVideo'

/** Draws the newest picture. Those that come while one is being unpacked are left out. */
function drawVideo(video: LiveVideo, canvas: HTMLCanvasElement): () => void {
  let drawn: Uint8Array | undefined
  let isBusy = false
  const draw = async () => {
    const { picture } = video.state.read()
    if (isBusy || !picture || picture === drawn) return
    isBusy = true
    drawn = picture
    try {
      const bitmap = await createImageBitmap(new Blob([picture]))
      canvas.width = bitmap.width
      canvas.height = bitmap.height
      canvas.getContext('2d')!.drawImage(bitmap, 0, 0)
      bitmap.close()
    } catch {
      // A damaged one; the next comes at once.
    }
    isBusy = false
    void draw()
  }
  void draw()
  return video.state.subscribe(draw)
}

/** What the probe sees. */
export function FiberProbePreview({ video }: { video: LiveVideo }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => drawVideo(video, canvas.current!), [video])
  return (
    <canvas
      ref={canvas}
      role="img"
      aria-label={strings.SummaryAutoTestScreen.INSPECTION_STATUS_LIVE}
      className={styles.picture}
      data-testid="ProbePicture"
    />
  )
}
