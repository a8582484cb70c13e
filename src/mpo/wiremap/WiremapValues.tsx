/*
 * Draws a band for each row: a straight wire between two dots, with the losses of either end
 * beside its dot and length and delay in the middle. The layout function settles which values are
 * shown, where each band lies and how high the drawing is; the components here add just the
 * horizontal places and the colours. The same bands give the svg its label, so what is read aloud
 * follows what is seen.
 */
import { memo, useMemo } from 'react'
import type { MPOWireRow } from '../mpoRows'
import { ConnectorDot } from './ConnectorDot'
import type { WireColors } from './WiremapMap'
import { UNCONNECTED, type WiremapStyle, wavelengthColors } from './wiremapStyle'
import { type Band, layOutBands, type ValueLine, type WireDetailConfig } from './wireValues'

/** From the middle of a dot to the values beside it. */
const TEXT_INSET = 26

interface ColumnProps {
  lines: readonly ValueLine[]
  x: number
  /**
   * Upper edge of the first line, not its baseline.
   */
  top: number
  anchor: 'start' | 'middle' | 'end'
  style: WiremapStyle
}

/**
 * An svg places text by its baseline, so the font size is added once to the top: with a size of 10
 * and a line height of 12, the lines stand at top + 10 and top + 22.
 */
const Column = ({ lines, x, top, anchor, style }: ColumnProps) =>
  lines.map(({ text, wavelength }, index) => (
    <text
      key={index}
      x={x}
      y={top + style.detailTextFontSize + index * style.detailTextLineHeight}
      textAnchor={anchor}
      fontSize={style.detailTextFontSize}
      fontWeight={wavelength && 600}
      fill={wavelength ? wavelengthColors[wavelength] : style.detailTextColor}
    >
      {text}
    </text>
  ))

/**
 * A missing fiber reads as 0, just like one that does not arrive.
 */
const nameOf = ({ main_fiber = 0, remote_fiber = 0 }: MPOWireRow) =>
  `M${main_fiber}-R${remote_fiber}`

/**
 * A fiber without values gives its name alone, with no comma after it.
 */
const describe = ({ row, main, middle, remote }: Band): string =>
  [nameOf(row), ...[...main, ...middle, ...remote].map(({ text }) => text)].join(', ')

interface BandProps {
  band: Band
  width: number
  color: string
  style: WiremapStyle
}

function FiberBand({ band, width, color, style }: BandProps) {
  // The texts hang from top while the wire and its dots share wireY, so both have to come from the
  // same band.
  const { row, main, middle, remote, top, wireY } = band
  const { main_fiber: fiber = 0, remote_fiber = 0 } = row
  const { horizontalPadding, connectorRadius } = style
  const right = width - horizontalPadding
  // Shared by both dots. The number grows with the dot but not below 12: a radius of 10 would give
  // 11.5 and gets 12, a radius of 20 gets 23.
  const dot = {
    y: wireY,
    radius: connectorRadius,
    fill: color,
    fontSize: Math.max(12, 1.15 * connectorRadius),
  }
  return (
    <g>
      <Column
        lines={main}
        x={horizontalPadding + TEXT_INSET}
        anchor="start"
        top={top}
        style={style}
      />
      <Column lines={middle} x={width / 2} anchor="middle" top={top} style={style} />
      <Column lines={remote} x={right - TEXT_INSET} anchor="end" top={top} style={style} />
      <line
        x1={horizontalPadding}
        y1={wireY}
        x2={right}
        y2={wireY}
        stroke={color}
        strokeWidth={style.wireStrokeWidth}
      />
      <ConnectorDot {...dot} x={horizontalPadding} number={fiber} label={nameOf(row)} />
      <ConnectorDot {...dot} x={right} number={remote_fiber} label={`R${remote_fiber}`} />
    </g>
  )
}

interface WiremapValuesProps {
  width: number
  rows: readonly MPOWireRow[]
  config: Partial<WireDetailConfig>
  colors: WireColors
  wireColor?: string
  style: WiremapStyle
}

/** What was measured on each fiber, one below the other. */
export const WiremapValues = memo((props: WiremapValuesProps) => {
  const { width, rows, config, colors, wireColor, style } = props
  // Neither the width nor the colours are part of the layout, so a resized drawing reuses its
  // bands. It is worked out again when rows, config or style is another object.
  const { bands, height } = useMemo(() => layOutBands(rows, config, style), [rows, config, style])
  return (
    <svg
      role="img"
      aria-label={bands.map(describe).join('; ')}
      width={width}
      height={height}
      data-testid="WiremapValues"
    >
      {bands.map((band, index) => {
        const { main_fiber = 0, remote_fiber } = band.row
        // Both 0 and a missing remote fiber count as unconnected, and then even a colour given for
        // this fiber is passed over.
        const color = remote_fiber
          ? (colors[main_fiber] ?? wireColor ?? style.detailWireColor)
          : UNCONNECTED
        return <FiberBand key={index} band={band} width={width} color={color} style={style} />
      })}
    </svg>
  )
})
