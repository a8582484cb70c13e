import { useMemo } from 'react'
import { WIREMAP_SIZE_PRESETS } from './wiremapStyle'

const TOP = 8
const BOTTOM = 16

const within = (least: number, value: number, most: number): number =>
  Math.min(most, Math.max(least, value))

interface WireMapLayout {
  leftX: number
  rightX: number
  dotRadius: number
  totalHeight: number
  /** The middle of a position, counted from 0. */
  getY: (index: number) => number
}

/** Where the positions of both ends stand in a map of the given width. */
export function useWireMapLayout(
  width: number,
  count: number,
  { connectorRadius, dotGap }: { connectorRadius: number; dotGap: number } = WIREMAP_SIZE_PRESETS.M,
): WireMapLayout {
  return useMemo(() => {
    const leftX = within(24, Math.round(0.09 * width), 48)
    const dotRadius = within(4, Math.round((connectorRadius * width) / 350), connectorRadius)
    return {
      leftX,
      rightX: width - leftX,
      dotRadius,
      totalHeight: count * dotGap + TOP + BOTTOM,
      getY: index => TOP + index * dotGap + dotRadius,
    }
  }, [width, count, connectorRadius, dotGap])
}
