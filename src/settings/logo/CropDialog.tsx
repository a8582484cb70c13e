import { type PointerEvent, useRef, useState } from 'react'
import { strings } from '../../i18n/strings'
import { type PicturePart, wholePicture } from '../../platform/pictures'
import { classNames } from '../../ui/classNames'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import styles from './CropDialog.module.css'
import { dragFrame, type Hold } from './cropFrame'

const corners: readonly Required<Hold>[] = [
  { x: 'left', y: 'top' },
  { x: 'right', y: 'top' },
  { x: 'left', y: 'bottom' },
  { x: 'right', y: 'bottom' },
]

const percent = (share: number): string => `${share * 100}%`

interface CropDialogProps {
  image: HTMLImageElement
  /** Without a part the user wants none of it. */
  answer: (part?: PicturePart) => void
}

/** Asks which part of a picture counts: at first all of it. */
export function CropDialog({ image, answer }: CropDialogProps) {
  const [frame, setFrame] = useState(wholePicture)
  const picture = useRef<HTMLDivElement>(null)
  const drag = useRef({ hold: {} as Hold, x: 0, y: 0, frame })
  const shape = image.naturalWidth / image.naturalHeight

  const take = (hold: Hold) => (event: PointerEvent) => {
    // A corner lies inside the frame.
    event.stopPropagation()
    event.currentTarget.setPointerCapture(event.pointerId)
    drag.current = { hold, x: event.clientX, y: event.clientY, frame }
  }
  const follow = (event: PointerEvent) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return
    const { hold, x, y, frame: start } = drag.current
    const { width, height } = picture.current!.getBoundingClientRect()
    setFrame(dragFrame(start, hold, (event.clientX - x) / width, (event.clientY - y) / height))
  }
  return (
    <PopupModalComponent
      labelName={strings.ProfileDetailsScreen.COMPANY_LOGO}
      descriptionView={
        <div
          ref={picture}
          className={styles.picture}
          style={{ aspectRatio: shape, width: `min(100%, ${50 * shape}cqh)` }}
        >
          <img src={image.src} alt="" draggable={false} />
          <div
            className={styles.frame}
            style={{
              left: percent(frame.left),
              top: percent(frame.top),
              right: percent(1 - frame.right),
              bottom: percent(1 - frame.bottom),
            }}
            onPointerDown={take({})}
            onPointerMove={follow}
            data-testid="CropFrame"
          >
            {corners.map(corner => (
              <span
                key={corner.x + corner.y}
                className={classNames(styles.corner, styles[corner.x], styles[corner.y])}
                onPointerDown={take(corner)}
                onPointerMove={follow}
                data-testid={`Crop-${corner.y}-${corner.x}`}
              />
            ))}
          </div>
        </div>
      }
      onpressOK={() => answer(frame)}
      onpressCancel={() => answer()}
    />
  )
}
