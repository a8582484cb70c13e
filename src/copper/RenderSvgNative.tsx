import type { CSSProperties } from 'react'
import styles from './RenderSvgNative.module.css'
import type { Line, Path, PictureText, PinLabel, Polygon, WireMapModel } from './wiremapPicture'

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
const isStretched = (shape: Polygon | Path): boolean => !isFixed(shape)

/** Stands where the stretched picture has it, but keeps its proportions. */
function WarningSign({ model }: { model: WireMapModel }) {
  if (!model.fixedAspectBounds) return null
  const { minX, maxX, minY, maxY } = model.fixedAspectBounds
  const box: CSSProperties = {
    left: `${(100 * minX) / model.width}%`,
    top: `${(100 * minY) / model.height}%`,
    width: `${(100 * (maxX - minX)) / model.width}%`,
    height: `${(100 * (maxY - minY)) / model.height}%`,
  }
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

function Text({ model, item }: { model: WireMapModel; item: PictureText | PinLabel }) {
  const { x, y, text, size, anchor = 'middle', weight } = item
  const isMiddle = 'baseline' in item && item.baseline === 'middle'
  return (
    <text
      x={`${(100 * x) / model.width}%`}
      y={`${(100 * y) / model.height}%`}
      dy={isMiddle ? '0.35em' : undefined}
      textAnchor={anchor}
      fill={'color' in item ? item.color : '#333'}
      style={{ fontSize: `${(100 * size) / model.width}cqw`, fontWeight: weight }}
    >
      {text}
    </text>
  )
}

/** Draws the picture over the whole of its parent. Lines are stretched, letters are not. */
export function RenderSvgNative({ model }: { model: WireMapModel }) {
  const view = {
    className: styles.layer,
    viewBox: `0 0 ${model.width} ${model.height}`,
    preserveAspectRatio: 'none',
  }
  const splits = model.texts.filter(({ lineConfig }) => lineConfig)
  const texts = model.texts.filter(({ text, lineConfig }) => text && !lineConfig)
  return (
    <div className={styles.box} data-testid="WiremapPicture">
      <svg {...view} role="img" aria-label={texts.map(({ text }) => text).join(', ')}>
        {model.rects.map((rect, index) => (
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
      <WarningSign model={model} />
      {splits.length > 0 && (
        <svg {...view} aria-hidden="true" className={styles.split}>
          {splits.map(({ y, lineConfig }) => (
            <Stroke key={y} line={lineConfig!} />
          ))}
        </svg>
      )}
      <svg className={styles.layer} aria-hidden="true">
        {model.labels.map((label, index) => (
          <Text key={index} model={model} item={label} />
        ))}
        {texts.map((text, index) => (
          <Text key={index} model={model} item={text} />
        ))}
      </svg>
    </div>
  )
}
