import type { InspectionCircle, InspectionRecord } from '../../storage/inspectionSets'
import { classNames } from '../../ui/classNames'
import styles from './InspectionImage.module.css'
import { toCssColor } from './records'

const DASH = 6

const Circle = (circle: InspectionCircle) => (
  <circle
    cx={circle.centerPx?.x}
    cy={circle.centerPx?.y}
    r={circle.radiusPx}
    fill="none"
    stroke={toCssColor(circle.color)}
    strokeWidth={circle.strokeWidthPx}
    strokeDasharray={
      circle.dashed ? `${circle.dashOnPx || DASH} ${circle.dashOffPx || DASH}` : undefined
    }
  />
)

interface InspectionImageProps {
  record: InspectionRecord
  /** Draws the zones on the picture, and what was found. */
  showOverlays: boolean
  /** A button nearby does the same. */
  onPress: () => void
  /** Takes the height that is left, in place of a square. */
  fillContainer?: boolean
}

/** The part of the probe's picture that shows the end face. */
export function InspectionImage({
  record,
  showOverlays,
  onPress,
  fillContainer = false,
}: InspectionImageProps) {
  const { crop } = record.display ?? {}
  const { data, format = 'jpeg', width, height } = record.images?.original ?? {}
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: as above
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div
      className={classNames(styles.box, fillContainer && styles.filling, !crop && styles.empty)}
      onClick={onPress}
      data-testid="InspectionImage"
    >
      {crop && (
        <svg viewBox={`${crop.left} ${crop.top} ${crop.width} ${crop.height}`} aria-hidden>
          <rect
            x={crop.left}
            y={crop.top}
            width={crop.width}
            height={crop.height}
            fill={toCssColor(crop.outsideFill) ?? '#000000'}
          />
          {data && (
            <image
              href={`data:image/${format};base64,${data}`}
              width={width}
              height={height}
              preserveAspectRatio="none"
            />
          )}
          {showOverlays &&
            record.overlays?.map((circle, index) => <Circle key={index} {...circle} />)}
        </svg>
      )}
    </div>
  )
}
