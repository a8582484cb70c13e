/*
 * Draws a ready wiremap model as a heading and several layers laid over one box. Lines and shapes
 * go into an SVG that is stretched to the box, the warning sign into one that keeps its
 * proportions, and letters into one without a view box, placed by percentages. The layers agree
 * because their coordinates all come from frameOf, which cuts off the strip of the heading. The
 * heading itself is ordinary HTML, so the model's own bar and heading texts are left out of the
 * drawing.
 */
import { type CSSProperties, memo } from 'react'
import { classNames } from '../ui/classNames'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import { RED } from './highVoltageModel'
import styles from './RenderSvgNative.module.css'
import type {
  Heading,
  Line,
  Path,
  PictureText,
  PinLabel,
  Polygon,
  WireMapModel,
} from './wiremapPicture'

const Stroke = ({ line, label }: { line: Line; label?: string }) => (
  <line
    x1={line.x1}
    y1={line.y1}
    x2={line.x2}
    y2={line.y2}
    stroke={line.color}
    strokeWidth={line.width}
    strokeDasharray={line.dash}
    aria-label={label}
  />
)

/**
 * The outline itself is the key, so two polygons or two paths in one call must not have the same
 * points.
 */
const Shapes = ({ polygons, paths }: { polygons: Polygon[]; paths: Path[] }) => (
  <>
    {polygons.map(({ points, fill, stroke, strokeWidth }) => (
      <polygon key={points} {...{ points, fill, stroke, strokeWidth }} />
    ))}
    {paths.map(({ d, fill, stroke, strokeWidth }) => (
      <path key={d} {...{ d, fill, stroke, strokeWidth }} />
    ))}
  </>
)

const isFixed = ({ renderLayer }: Polygon | Path): boolean => renderLayer === 'fixedAspect'
/**
 * A shape that names no layer is stretched with the wires.
 */
const isStretched = (shape: Polygon | Path): boolean => !isFixed(shape)

/** The part of the drawing beneath its heading, and places in it as shares of the picture. */
function frameOf({ width, height, heading }: WireMapModel) {
  // For the high voltage model at scale 1 the heading takes 44 of 240, so the box shows the 196
  // beneath it.
  const top = heading.height
  return {
    viewBox: `0 ${top} ${width} ${height - top}`,
    // Drops what belongs to the heading strip. The bar starts at 0 and its text stands at 31, both
    // above 44, while the first pair's row at 88 stays.
    isInside: ({ y }: { y: number }) => y >= top,
    across: (x: number) => `${(100 * x) / width}%`,
    // Measures from the lower edge of the heading: a row at 88 lands at 44 of 196, about 22.4%.
    down: (y: number) => `${(100 * (y - top)) / (height - top)}%`,
    // A length, unlike a place, has no heading to subtract: a sign 112 high takes 112 of 196,
    // about 57.1%.
    high: (length: number) => `${(100 * length) / (height - top)}%`,
  }
}
type Frame = ReturnType<typeof frameOf>

/** Stands where the stretched picture has it, but keeps its proportions. */
function WarningSign({ model, frame }: { model: WireMapModel; frame: Frame }) {
  if (!model.fixedAspectBounds) return null
  const { minX, maxX, minY, maxY } = model.fixedAspectBounds
  const box: CSSProperties = {
    left: frame.across(minX),
    top: frame.down(minY),
    width: frame.across(maxX - minX),
    height: frame.high(maxY - minY),
  }
  // Without preserveAspectRatio the browser fits this view box whole and centred into the box, so
  // the sign is scaled evenly where the layers around it are stretched.
  return (
    <svg
      aria-hidden="true"
      className={styles.sign}
      style={box}
      viewBox={`${minX} ${minY} ${maxX - minX} ${maxY - minY}`}
    >
      <Shapes polygons={model.polygons.filter(isFixed)} paths={model.paths.filter(isFixed)} />
    </svg>
  )
}

/** The red of reports is too pale for small letters on a screen. */
const screenColor = (color: string): string => (color === RED ? 'var(--fail-text)' : color)

interface TextProps {
  item: PictureText | PinLabel
  frame: Frame
  /** Of the drawing. */
  width: number
}

function Text({ item, frame, width }: TextProps) {
  const { x, y, text, size, anchor = 'middle', weight } = item
  // Pin labels and texts differ in their fields, so the presence of baseline and color is tested
  // before they are read. The shift of 0.35em then brings the middle of the letters to the given
  // height.
  const isMiddle = 'baseline' in item && item.baseline === 'middle'
  // A size is a share of the drawing's width, so letters grow with the container: 14 in a drawing
  // of 392 is about 3.57cqw. The small text size is the lower limit.
  const fontSize = `max(var(--text-small), ${(100 * size) / width}cqw)`
  return (
    <text
      x={frame.across(x)}
      y={frame.down(y)}
      dy={isMiddle ? '0.35em' : undefined}
      textAnchor={anchor}
      fill={'color' in item ? screenColor(item.color) : '#333'}
      style={{ fontSize, fontWeight: weight }}
    >
      {text}
    </text>
  )
}

/**
 * Hidden from screen readers because the picture's label already holds these texts. Without a
 * verdict the line stays neutral and has no icon, so a remote ID can stand alone.
 */
const Verdict = ({ heading: { verdict, remote, isGood } }: { heading: Heading }) => (
  <p
    aria-hidden="true"
    className={classNames(styles.heading, verdict && (isGood ? styles.good : styles.bad))}
  >
    {verdict && (
      <Picture
        source={isGood ? IMAGE_CONSTANT.Check : IMAGE_CONSTANT.Cancel}
        size={20}
        tint="currentcolor"
      />
    )}
    <strong>{verdict}</strong>
    <span>{remote}</span>
  </p>
)

/**
 * The wiremap on the screen; reports have theirs from `renderSvgPdf`. It fills its parent with the
 * picture beneath its verdict. Lines are stretched, letters are not. A live cable reports itself
 * several times a second, mostly unchanged.
 */
export const RenderSvgNative = memo(({ model }: { model: WireMapModel }) => {
  // memo compares the model by identity. EthernetMapConverted hands over the same object while its
  // input values stay the same, and that is what lets an unchanged reading skip this work.
  const frame = frameOf(model)
  const { viewBox, isInside } = frame
  // Shared by the wires and the split marks, so that both are stretched alike and stay aligned.
  const view = { className: styles.layer, viewBox, preserveAspectRatio: 'none' }
  // Texts with a lineConfig mark split wires and are drawn as lines, in a layer of their own above
  // the others.
  const splits = model.texts.filter(({ lineConfig }) => lineConfig)
  // The heading's texts stay in this list because the picture's label is made from it. They are
  // filtered out later, where the letters are drawn.
  const texts = model.texts.filter(({ text, lineConfig }) => text && !lineConfig)
  const place = { frame, width: model.width }
  return (
    <div className={styles.card} data-testid="WiremapPicture">
      {(model.heading.verdict || model.heading.remote) && <Verdict heading={model.heading} />}
      <div className={styles.box}>
        <svg {...view} role="img" aria-label={texts.map(({ text }) => text).join(', ')}>
          {model.rects.filter(isInside).map((rect, index) => (
            <rect key={index} {...rect} />
          ))}
          <Shapes
            polygons={model.polygons.filter(isStretched)}
            paths={model.paths.filter(isStretched)}
          />
          {model.wires.map((wire, index) => (
            <Stroke key={index} line={wire} label={wire.accessibilityLabel} />
          ))}
          {model.connectors.map(connector => (
            <Stroke key={connector.id} line={connector} />
          ))}
          {model.shorts.map(({ x, lineStartY, lineEndY, circleYs }) => (
            <g key={x}>
              <line
                x1={x}
                y1={lineStartY}
                x2={x}
                y2={lineEndY}
                stroke="rgb(90, 90, 90)"
                strokeWidth={1.5}
              />
              {circleYs.map(y => (
                <circle key={y} cx={x} cy={y} r={3} />
              ))}
            </g>
          ))}
          {model.shieldLine && <Stroke line={model.shieldLine} label="Shield line" />}
        </svg>
        <WarningSign model={model} frame={frame} />
        {splits.length > 0 && (
          <svg {...view} aria-hidden="true" className={styles.split}>
            {splits.map(({ y, lineConfig }) => (
              <Stroke key={y} line={lineConfig!} />
            ))}
          </svg>
        )}
        <svg className={styles.layer} aria-hidden="true">
          {model.labels.map((label, index) => (
            <Text key={index} item={label} {...place} />
          ))}
          {texts.filter(isInside).map((text, index) => (
            <Text key={index} item={text} {...place} />
          ))}
        </svg>
      </div>
    </div>
  )
})
