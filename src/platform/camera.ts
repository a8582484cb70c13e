export interface OpenCamera {
  /** Once there is a picture. Fails when the user refuses, or the phone has no camera. */
  ready: Promise<void>
  /** What the frame, which lies over the view, shows just now. It is never stored. */
  takePhoto(frame: Element): ImageData
  close(): void
}

export interface Camera {
  /** Shows in the view what the back camera sees. */
  open(view: HTMLVideoElement): OpenCamera
}

const wanted: MediaStreamConstraints = {
  video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
}

/** The picture covers the view, and its middle stands in the middle. */
function takePhoto(view: HTMLVideoElement, frame: Element): ImageData {
  const { videoWidth, videoHeight } = view
  if (!videoWidth) throw new Error('The camera shows no picture yet.')
  const [seen, part] = [view.getBoundingClientRect(), frame.getBoundingClientRect()]
  const scale = Math.max(seen.width / videoWidth, seen.height / videoHeight)
  const left = (part.left - seen.left - seen.width / 2) / scale + videoWidth / 2
  const top = (part.top - seen.top - seen.height / 2) / scale + videoHeight / 2
  const [width, height] = [part.width / scale, part.height / scale]
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: Math.round(width), height: Math.round(height) })
  const context = canvas.getContext('2d')!
  context.drawImage(view, left, top, width, height, 0, 0, canvas.width, canvas.height)
  return context.getImageData(0, 0, canvas.width, canvas.height)
}

/** The phone's browser view asks the user for the camera like a browser does. */
export const createCamera = (): Camera => ({
  open(view) {
    // Browsers hide it from pages that did not come over a safe connection.
    const ask = async () => navigator.mediaDevices.getUserMedia(wanted)
    const opening = ask()
    const show = async () => {
      const hasPicture = new Promise(resolve => {
        view.onloadeddata = resolve
      })
      view.srcObject = await opening
      await hasPicture
    }
    const stop = (stream: MediaStream) => {
      for (const track of stream.getTracks()) track.stop()
    }
    return {
      ready: show(),
      takePhoto: frame => takePhoto(view, frame),
      // One that never opened needs no end.
      close: () => void opening.then(stop, () => {}),
    }
  },
})
